import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useRegisterStatusStore } from '../../session/registerStatusStore.ts';
import { dayClosedReopenMessage, reopenAllowedAtPending } from '../../session/reopenMessage.ts';
import { Button } from '../../ui/Button.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { useRunningWork } from '../runningWork.ts';
import style from './ReopenSection.module.css';
import { handleOpenRegister } from './registerActions.ts';
import { useDayClose, useDayCloseVisit } from './useDayClose.ts';

/** The register is closed: the next day begins with its opening cash. */
export function ReopenSection() {
  const { t, language } = useLanguageStore();
  const visit = useDayCloseVisit();
  const text = useDayClose(({ openingInput }) => openingInput);
  const setOpeningInput = useDayClose((state) => state.setOpeningInput);
  const isOpening = useRunningWork(({ opening }) => opening);
  const opensAt = reopenAllowedAtPending(useRegisterStatusStore(({ reopenAllowedAt }) => reopenAllowedAt));
  return (
    <section className={style.reopen}>
      <h3>{t('register_closed')}</h3>
      <p>{t('register_open_hint')}</p>
      {opensAt && <p className={style.later}>{dayClosedReopenMessage(t, opensAt, language)}</p>}
      <div className={style.form}>
        <TextInput
          value={text}
          onChange={setOpeningInput}
          placeholder={t('dayclose_opening_placeholder')}
          label={t('register_opening_placeholder')}
          keyboard="decimal"
        />
        <Button kind="go" main busy={isOpening} onPress={() => void handleOpenRegister(visit)}>
          {t('register_reopen')}
        </Button>
      </div>
    </section>
  );
}
