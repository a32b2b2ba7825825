/*
 * Shows the SumUp settings in two halves. The left one edits the key and the merchant code as
 * typed text in the settings store, and writes them to the device when the save button is pressed.
 * The right one appears where SumUp is available and acts at once on the reader's account, without
 * that button.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { isSumUpAvailable } from '../../terminals/sumup/sumUp.ts';
import { Button } from '../../ui/Button.tsx';
import { Hint } from '../../ui/Hint.tsx';
import { useSettings } from '../settingsStore.ts';
import style from './Connections.module.css';
import { SaveTerminals } from './SaveTerminals.tsx';
import { TerminalField } from './TerminalField.tsx';
import { TerminalState } from './TerminalState.tsx';

export function SumUpBlock() {
  const t = useLanguageStore((state) => state.t);
  return (
    <div className={style.halves}>
      <div className={style.fields}>
        <TerminalField label={t('card_provider_sumup_key')} name="sumUpApiKey" placeholder="sup_afk_..." secret />
        <TerminalField
          label={t('card_provider_sumup_merchant')}
          name="sumUpMerchantCode"
          placeholder="MK..."
          keyboard="url"
        />
        <SaveTerminals />
        <Hint text={t('card_provider_local_hint')} />
      </div>
      {isSumUpAvailable() && <SumUpReader />}
    </div>
  );
}

function SumUpReader() {
  const t = useLanguageStore((state) => state.t);
  // Chooses the buttons: signed in, there are reader settings and sign-out; signed out, there is
  // the sign-in alone.
  const isSignedIn = useSettings((state) => state.sumUpLoggedIn);
  // Goes to the sign-in button alone, as the sign-in is the step that sets it.
  const sumUpBusy = useSettings((state) => state.sumUpBusy);
  const { handleSumUpLogin, handleSumUpLogout, handleSumUpCardReader } = useSettings((state) => state);
  return (
    <div className={style.fields}>
      <TerminalState
        label={t('sumup_status')}
        isGood={isSignedIn}
        text={t(isSignedIn ? 'sumup_connected' : 'sumup_disconnected')}
      />
      {isSignedIn ? (
        <>
          <Button onPress={() => void handleSumUpCardReader()}>{t('sumup_manage_reader')}</Button>
          <Button kind="remove" onPress={() => void handleSumUpLogout()}>
            {t('sumup_logout_btn')}
          </Button>
        </>
      ) : (
        <Button busy={sumUpBusy} onPress={() => void handleSumUpLogin()}>
          {t('sumup_login_btn')}
        </Button>
      )}
    </div>
  );
}
