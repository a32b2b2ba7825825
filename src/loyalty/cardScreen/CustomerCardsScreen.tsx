import { useCallback, useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { Tabs } from '../../ui/Tabs.tsx';
import { CardTabs } from './CardTabs.tsx';
import { CustomerCardBalancePanel } from './CustomerCardBalancePanel.tsx';
import style from './CustomerCardsScreen.module.css';
import { createCardScan } from './cardScan.ts';

interface Props {
  /** Opens another screen by its name. */
  onNavigate?: (screen: string) => void;
}

type Section = 'tab' | 'balance';

/** The cards of guests: some carry an open bill, others money. Whoever takes the register over begins anew. */
export function CustomerCardsScreen(props: Props) {
  const person = useAuthStore(({ user }) => user?.id);
  return <Visit key={person} {...props} />;
}

function Visit({ onNavigate }: Props) {
  const t = useLanguageStore((state) => state.t);
  const hasBalances = useFeaturesStore((state) => state.features.customerCardBalance);
  const [chosen, setChosen] = useState<Section>('tab');
  const [scan] = useState(createCardScan);
  const toCheckout = useCallback(() => onNavigate?.('POS'), [onNavigate]);
  useEffect(() => {
    void scan.probe();
    return scan.cancel;
  }, [scan]);

  const section = hasBalances ? chosen : 'tab';
  const items = [
    { key: 'tab' as const, label: t('ccb_section_tab') },
    { key: 'balance' as const, label: t('ccb_section_balance') },
  ];
  const sections = (
    <div className={style.sections}>{hasBalances && <Tabs items={items} value={section} onChange={setChosen} />}</div>
  );
  return (
    <div className={style.screen}>
      {section === 'tab' ? (
        <CardTabs scan={scan} sections={sections} toCheckout={toCheckout} />
      ) : (
        <CustomerCardBalancePanel scan={scan} sections={sections} onNavigate={onNavigate} />
      )}
    </div>
  );
}
