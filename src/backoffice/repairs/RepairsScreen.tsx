/*
 * Holds repairs and special orders side by side, with a banner for linking an order. One visit
 * object carries the state of both sections and of the link, and it lives above the tabs, so
 * switching sections unmounts a tab but not its visit. Mounting opens the three parts and loads
 * the repairs; unmounting stops them.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { Tabs } from '../../ui/Tabs.tsx';
import { OrderLinkBanner } from '../orderLink/OrderLinkBanner.tsx';
import { createOrderLinkVisit } from '../orderLink/orderLinkVisit.ts';
import { SpecialOrdersTab } from '../specialOrders/SpecialOrdersTab.tsx';
import { createSpecialOrdersVisit } from '../specialOrders/specialOrdersVisit.ts';
import style from './RepairsScreen.module.css';
import { RepairsTab } from './RepairsTab.tsx';
import { createRepairsVisit } from './repairsVisit.ts';

interface Props {
  /** Opens another screen by its name. */
  onNavigate?: (screen: string) => void;
}

/** What customers have left or ordered. Whoever takes the register over begins anew. */
export function RepairsScreen(props: Props) {
  const person = useAuthStore(({ user }) => user?.id);
  // A changed user id changes the key, so React drops the old Visit with its state and builds a
  // new one.
  return <Visit key={person} {...props} />;
}

type Section = 'repairs' | 'special';

function createVisit(toSelling: () => void) {
  const repairs = createRepairsVisit(toSelling);
  const specialOrders = createSpecialOrdersVisit();
  // The link works on the same two objects that the tabs draw from, so both must exist first.
  const link = createOrderLinkVisit(repairs.jobs, specialOrders);
  return {
    repairs,
    specialOrders,
    link,
    open: () => {
      // Each open() gives back its stop. The effect in Visit returns the function below as its
      // cleanup, which calls all three.
      const stops = [repairs.jobs.open(), specialOrders.open(), link.open()];
      void repairs.jobs.load();
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}

function Visit({ onNavigate }: Props) {
  const t = useLanguageStore((state) => state.t);
  const toSelling = () => onNavigate?.('POS');
  // The function form makes the visit once, at mounting, and not at each render.
  const [visit] = useState(() => createVisit(toSelling));
  const [section, setSection] = useState<Section>('repairs');
  // While an offer stands, adding something new steps back behind linking: adds becomes 'later'
  // instead of 'next'.
  const hasOffer = useStore(visit.link.store, ({ offer }) => offer !== null);
  useEffect(() => visit.open(), [visit]);
  const frame = {
    tabs: (
      <Tabs<Section>
        items={[
          { key: 'repairs', label: t('repairs_title') },
          { key: 'special', label: t('special_orders_title') },
        ]}
        value={section}
        onChange={setSection}
      />
    ),
    banner: <OrderLinkBanner visit={visit.link} />,
    adds: hasOffer ? ('later' as const) : ('next' as const),
  };
  return (
    <div className={style.screen}>
      {section === 'repairs' ? (
        <RepairsTab visit={visit.repairs} {...frame} />
      ) : (
        <SpecialOrdersTab visit={visit.specialOrders} toSelling={toSelling} {...frame} />
      )}
    </div>
  );
}
