import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { askAboutMoney } from '../../platform/notices.ts';
import { forgetPendingGiftCard } from './soldCards.ts';

/**
 * Tells staff something about cards that were paid. Once they have read it, the register need not remember the cards. A
 * code is as good as money: no tap beside it makes it vanish, and nobody reads it at a locked register.
 */
export function tellAboutCards(
  noted: readonly string[],
  title: string,
  text: string,
  printAgain?: () => Promise<void>,
): void {
  const { t } = useLanguageStore.getState();
  const buttons = [{ label: 'OK', onPress: () => void forgetPendingGiftCard(...noted) }];
  if (printAgain) buttons.push({ label: t('print_retry'), onPress: () => void printAgain() });
  askAboutMoney(t(title), text, buttons);
}

interface NewCard {
  /** The code under which it is noted here. */
  noted: string;
  /** "Gutschein-Code: GS-…" */
  codeText: string;
  /** The title under which the code shows where nothing prints. */
  createdKey: string;
  /** Absent without a printer. */
  print?: (() => Promise<void>) | null;
}

/** The guest gets the card on paper; without one staff write its code down, or print it once there is paper. */
export async function handOverCard(card: NewCard): Promise<void> {
  const { noted, codeText, createdKey, print } = card;
  if (!print) return tellAboutCards([noted], createdKey, codeText);
  try {
    await print();
    void forgetPendingGiftCard(noted);
  } catch (error) {
    console.warn('[Gutschein] Bon nicht gedruckt:', messageOf(error));
    const text = `${useLanguageStore.getState().t('print_failed')} — ${codeText}`;
    tellAboutCards([noted], 'error', text, () => handOverCard(card));
  }
}
