/*
 * Keeps which card provider takes payments, and apart from it which provider's fields are on show.
 * Loading fills both from the device, a tap on a tab moves the view alone, and activating goes
 * through a question before the choice is set and stored. Two flags outside the store's state keep
 * a slow load from undoing what was tapped meanwhile.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { type CardPreference, keepCardPreference, storedCardPreference } from '../../payment/cards/cardTerminals.ts';
import { showAlert } from '../../platform/notices.ts';
import { providerName } from '../../terminals/cardProviders.ts';
import { loadPostfinanceTerminal } from '../../terminals/postfinance/postfinance.ts';
import type { Slice } from '../slice.ts';

export interface ProviderChoice {
  activeCardProvider: CardPreference;
  /** Whose fields are shown; that alone changes nothing. */
  providerTab: CardPreference;
  postFinanceConfigured: boolean;
  postFinanceTerminalId: string;
  loadCardProvider: () => void;
  setProviderTab: (provider: CardPreference) => void;
  /** Holds at once, and does not wait for the save. */
  persistCardProvider: (provider: CardPreference) => void;
  /** Asks first where one provider takes the place of another. */
  activateCardProvider: (provider: CardPreference) => void;
}

/**
 * 'ASK' is a preference without a provider behind it, so its name comes from the translations.
 */
export const preferenceName = (preference: CardPreference): string =>
  preference === 'ASK' ? useLanguageStore.getState().t('card_provider_ask_tab') : providerName(preference);

export const cardProvider: Slice<ProviderChoice> = (set, get) => {
  let isChosen = false;
  let isTabChosen = false;
  return {
    activeCardProvider: 'ASK',
    providerTab: 'WORLDLINE',
    postFinanceConfigured: false,
    postFinanceTerminalId: '',

    loadCardProvider: () => {
      storedCardPreference().then(
        (stored) => {
          // The read may end after a tap. With NEXI stored and another tab already opened, NEXI
          // becomes active and the tab stays; once a provider was chosen, the stored one is
          // dropped altogether. Nothing stored leaves the defaults.
          if (stored && !isChosen) set({ activeCardProvider: stored, ...(!isTabChosen && { providerTab: stored }) });
        },
        () => {},
      );
      void loadPostfinanceTerminal().then(({ configured, terminalId }) =>
        set({ postFinanceConfigured: configured, postFinanceTerminalId: terminalId }),
      );
    },
    setProviderTab: (providerTab) => {
      isTabChosen = true;
      set({ providerTab });
    },
    persistCardProvider: (provider) => {
      // Set before the state changes, so that a load still under way cannot bring the old provider
      // back.
      isChosen = true;
      set({ activeCardProvider: provider });
      keepCardPreference(provider).catch(() => {});
    },
    activateCardProvider: (provider) => {
      const { activeCardProvider, persistCardProvider } = get();
      // From 'ASK' no provider is displaced, so the choice holds without a question.
      if (activeCardProvider === 'ASK') return persistCardProvider(provider);
      const { t } = useLanguageStore.getState();
      const names = { from: preferenceName(activeCardProvider), to: preferenceName(provider) };
      showAlert(t('card_provider_switch_title'), t('card_provider_switch_message', names), [
        { label: t('cancel'), kind: 'cancel' },
        { label: t('card_provider_switch_confirm'), onPress: () => persistCardProvider(provider) },
      ]);
    },
  };
};
