import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { type AlertButton, showAlert, useNoticeStore } from '../../platform/notices.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import { ageToConfirm } from '../../shop/products/productEntry.ts';

type Entry = [product: MenuProduct, goOn: () => void];

/** The buttons of the question that was asked last. */
let asked: AlertButton[] = [];
/** What was scanned since: six bottles of beer are one question. */
let waiting: Entry[] = [];

const isAsking = (): boolean => useNoticeStore.getState().alerts.some(({ buttons }) => buttons === asked);
const ageFor = (product: MenuProduct): number => ageToConfirm(product, useCartStore.getState().ageConfirmed);

function takeWaiting(): Entry[] {
  const entries = waiting;
  waiting = [];
  return entries;
}

function enter(entries: Entry[]): void {
  for (const entry of entries) withAgeCheck(...entry);
}

/** Goes on once the buyer's age is confirmed, or at once when nobody needs to be asked. */
export function withAgeCheck(...entry: Entry): void {
  const [product, goOn] = entry;
  const age = ageFor(product);
  if (!age) {
    goOn();
    return;
  }
  if (isAsking()) {
    waiting.push(entry);
    return;
  }
  const { t } = useLanguageStore.getState();
  const refuse = () => enter(takeWaiting().filter(([other]) => ageFor(other) < age));
  const confirm = () => {
    useCartStore.getState().setAgeConfirmed(age);
    enter([entry, ...takeWaiting()]);
  };
  asked = [
    { label: t('cancel'), kind: 'cancel', onPress: refuse },
    { label: t('age_check_confirm'), onPress: confirm },
  ];
  // A quick hand taps the next product already: that is no answer, and would lose both.
  showAlert(t('age_check_title'), t('age_check_msg', { age }), asked, false);
}
