import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { ErrorText } from '../../ui/ErrorText.tsx';
import { NumericPad } from '../../ui/fields/Keypad.tsx';
import { inPairs } from './HandoverCodeView.tsx';
import { HANDOVER_CODE_LENGTH, type HandoverRun } from './handoverRun.ts';
import style from './TableHandoverModal.module.css';

/** Takes a colleague's tables over with the code that he shows. */
export function HandoverClaim({ run }: { run: HandoverRun }) {
  const t = useLanguageStore((state) => state.t);
  const { claimCode, busy, error } = useStore(run.store);
  return (
    <div className={style.entry}>
      <p>{t('handover_enter_code_hint')}</p>
      <strong role="img" className={style.digits} aria-label={`${t('handover_menu_code_enter')} ${claimCode}`}>
        {inPairs(claimCode.padEnd(HANDOVER_CODE_LENGTH, '•'))}
      </strong>
      <div className={style.state}>{error && <ErrorText text={t(error)} />}</div>
      <div className={style.keys}>
        <NumericPad value={claimCode} onChange={run.typeCode} integerOnly disabled={busy} />
      </div>
    </div>
  );
}
