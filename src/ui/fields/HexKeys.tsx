import { useLanguageStore } from '../../i18n/languageStore.ts';
import style from './Keypad.module.css';
import { DeleteKey, onTouch } from './KeypadKeys.tsx';

interface Props {
  /** 0 to 9, A to F. */
  onKey: (key: string) => void;
  onDelete: () => void;
  onClear: () => void;
}

/** The keys for the numbers of cards. Whoever types on a keyboard does not come by them. */
export function HexKeys({ onKey, onDelete, onClear }: Props) {
  const t = useLanguageStore((state) => state.t);
  const shared = { type: 'button', disabled: false, tabIndex: -1 } as const;
  return (
    <div className={`${style.keys} ${style.hex}`}>
      {[...'123AB456CD789EF0'].map((key) => (
        <button key={key} {...shared} {...onTouch(() => onKey(key))}>
          {key}
        </button>
      ))}
      <DeleteKey {...shared} label={t('delete')} onPress={onDelete} onLongPress={onClear} />
    </div>
  );
}
