import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { askAboutMoney } from '../../platform/notices.ts';
import { forgetSoldCards } from './soldCards.ts';

/**
 * Tells staff something about cards that were paid. Once they have read it, the register need not remember the cards. A
 * code is as good as money: no tap beside it makes it vanish, and nobody reads it at a locked register.
 */
export function tellAboutCards(noted: readonly string[], title: string, text: string): void {
  const buttons = [{ label: 'OK', onPress: () => forgetSoldCards(noted) }];
  askAboutMoney(useLanguageStore.getState().t(title), text, buttons);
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

/** The guest gets the card on paper; without one staff write its code down. */
export async function handOverCard({ noted, codeText, createdKey, print }: NewCard): Promise<void> {
  if (!print) return tellAboutCards([noted], createdKey, codeText);
  try {
    await print();
    forgetSoldCards([noted]);
  } catch (error) {
    console.warn('[Gutschein] Bon nicht gedruckt:', messageOf(error));
    tellAboutCards([noted], 'error', `${useLanguageStore.getState().t('print_failed')} — ${codeText}`);
  }
}
