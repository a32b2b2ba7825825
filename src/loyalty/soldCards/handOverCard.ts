import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert } from '../../platform/notices.ts';
import { forgetSoldCards } from './soldCards.ts';

/** Tells staff something about a card that was paid. Once they have read it, the register need not remember the card. */
export function tellAboutCard(noted: string, title: string, text: string): void {
  showAlert(useLanguageStore.getState().t(title), text, [{ label: 'OK', onPress: () => forgetSoldCards([noted]) }]);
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
  if (!print) return tellAboutCard(noted, createdKey, codeText);
  try {
    await print();
    forgetSoldCards([noted]);
  } catch (error) {
    console.warn('[Gutschein] Bon nicht gedruckt:', messageOf(error));
    tellAboutCard(noted, 'error', `${useLanguageStore.getState().t('print_failed')} — ${codeText}`);
  }
}
