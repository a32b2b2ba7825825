/*
 * Lets somebody pick a range of days by chip, or type two days after choosing "custom". The parent
 * owns the range: each change goes up as a partial one and comes back through the props. Typed
 * text is not checked here, but by the parent once OK is pressed.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Chips } from '../../ui/fields/Chips.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { MOVEMENT_RANGES, type RangeChoice } from './dayRange.ts';
import style from './RangeChips.module.css';

interface Props {
  range: RangeChoice;
  /**
   * Gets only the field that changed, { key } from a chip or { fromText } from an input. Both
   * visits load on a change with a key and merely store a typed text, so typing sends no requests.
   */
  onChange: (change: Partial<RangeChoice>) => void;
  /** The typed days are meant now. */
  onConfirm: () => void;
}

/** Which days a list shows: up to today, or typed ones. */
export function RangeChips({ range, onChange, onConfirm }: Props) {
  const t = useLanguageStore((state) => state.t);
  const format = t('range_custom_format');
  return (
    <div className={style.range}>
      <Chips
        items={[...MOVEMENT_RANGES, 'custom' as const].map((key) => ({ key, label: t(`range_${key}`) }))}
        value={range.key}
        onChange={(key) => onChange({ key })}
      />
      {range.key === 'custom' && (
        <div className={style.days}>
          <TextInput
            value={range.fromText}
            onChange={(fromText) => onChange({ fromText })}
            placeholder={`${t('range_custom_from')} ${format}`}
            label={`${t('range_custom_from')} ${format}`}
            keyboard="date"
          />
          <TextInput
            value={range.toText}
            onChange={(toText) => onChange({ toText })}
            placeholder={`${t('range_custom_to')} ${format}`}
            label={`${t('range_custom_to')} ${format}`}
            keyboard="date"
          />
          <Button onPress={onConfirm}>OK</Button>
        </div>
      )}
    </div>
  );
}
