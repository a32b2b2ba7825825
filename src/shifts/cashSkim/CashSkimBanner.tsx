import { Banknote } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { isDayCloseLock, useRegisterStatusStore } from '../../session/registerStatusStore.ts';
import { userHasPermission } from '../../session/signedInUser.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { Banner } from '../../ui/Banner.tsx';
import { CashSkimDialog } from './CashSkimDialog.tsx';
import { useCashStatusStore } from './cashStatusStore.ts';

/** Asks to take money out of a full drawer. */
export function CashSkimBanner() {
  const t = useLanguageStore((state) => state.t);
  const thresholdCents = useFeaturesStore(({ features }) => features.cashSkimThresholdCents) ?? 0;
  const { status, refresh } = useCashStatusStore();
  const maySkim = useAuthStore(({ user }) => userHasPermission(user, 'pos.cash_skim'));
  // Another day begins with other cash.
  const isDayClosed = useRegisterStatusStore(isDayCloseLock);
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    if (thresholdCents > 0 && !isDayClosed) void refresh();
  }, [thresholdCents, isDayClosed, refresh]);
  if (thresholdCents <= 0 || !status) return null;
  const amount = formatChf(status.currentCashCents);
  const open = () => {
    setOpen(true);
    // Another register may have taken money out since.
    void refresh();
  };
  return (
    <>
      {status.currentCashCents >= thresholdCents && (
        <Banner
          tone="warning"
          icon={Banknote}
          text={t('cash_skim_banner', { amount })}
          action={t(maySkim ? 'cash_skim_action' : 'cash_skim_no_permission')}
          {...(maySkim && { onPress: open })}
        />
      )}
      {isOpen && <CashSkimDialog amount={amount} onClose={() => setOpen(false)} />}
    </>
  );
}
