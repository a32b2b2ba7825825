import { type ComponentType, useEffect, useState } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { useAuthStore } from '../session/authStore.ts';
import { canSeeRevenue } from '../session/signedInUser.ts';
import { CashRecyclerScreen } from '../terminals/recycler/CashRecyclerScreen.tsx';
import { isUsableRecycler, resolveCashRecyclerConfig } from '../terminals/recycler/recyclerConfig.ts';
import { ScreenHead } from '../ui/ScreenHead.tsx';
import { Tabs } from '../ui/Tabs.tsx';
import { DayCloseScreen } from './dayClose/DayCloseScreen.tsx';
import { HeadToolsSlot } from './HeadTools.tsx';
import style from './RapporteScreen.module.css';
import { ReportsScreen } from './reports/ReportsScreen.tsx';
import { ShiftStaleBanner } from './ShiftStaleBanner.tsx';
import { useShiftStore } from './shiftStore.ts';

type Tab = 'dayclose' | 'reports' | 'cashrecycler';

/** The content follows the chosen tab alone; who may open which, the tabs say. */
const screens: Readonly<Record<Tab, ComponentType>> = {
  dayclose: DayCloseScreen,
  reports: ReportsScreen,
  cashrecycler: CashRecyclerScreen,
};

/** Whether the register works with a cash recycler; no while nobody can say. */
async function hasRecycler(): Promise<boolean> {
  return isUsableRecycler(await resolveCashRecyclerConfig().catch(() => null));
}

/** The work of the register day: its close and its figures. */
export function RapporteScreen() {
  const t = useLanguageStore((state) => state.t);
  const seesRevenue = useAuthStore(({ user }) => canSeeRevenue(user));
  const [tab, setTab] = useState<Tab>('dayclose');
  const [seesRecycler, setSeesRecycler] = useState(false);
  const [toolsSlot, setToolsSlot] = useState<HTMLElement | null>(null);
  useEffect(() => {
    void hasRecycler().then(setSeesRecycler);
    void useShiftStore.getState().loadCurrent();
  }, []);
  const tabs: { key: Tab; label: string }[] = [
    { key: 'dayclose', label: t('rapporte_dayclose') },
    ...(seesRevenue ? [{ key: 'reports' as const, label: t('rapporte_reports') }] : []),
    ...(seesRecycler ? [{ key: 'cashrecycler' as const, label: t('cashrecycler_settings_title') }] : []),
  ];
  const Screen = screens[tab];
  return (
    <div className={style.screen}>
      <ScreenHead title={t('nav_rapporte')} tools={<div className={style.tools} ref={setToolsSlot} />}>
        <Tabs items={tabs} value={tab} onChange={setTab} />
      </ScreenHead>
      <ShiftStaleBanner onGoToDayClose={() => setTab('dayclose')} />
      <div className={style.content}>
        <HeadToolsSlot value={toolsSlot}>
          <Screen />
        </HeadToolsSlot>
      </div>
    </div>
  );
}
