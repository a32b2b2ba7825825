import { useState } from 'react';
import { sellUnpaidGoods } from '../cart/loaded/unpaidGoods.ts';
import { SupportCallHost } from '../support/SupportCallHost.tsx';
import { BannerRoom } from '../ui/BannerRoom.tsx';
import { comesLater, useLaterView } from '../ui/laterViews.ts';
import { OpensByItself } from '../ui/OpensByItself.tsx';
import type { SellGoods } from '../unsent/FailedEntryCard.tsx';
import { FailedSyncBanner } from '../unsent/FailedSyncBanner.tsx';
import { PendingParksBanner } from '../unsent/PendingParksBanner.tsx';
import { DemoBanner } from './DemoBanner.tsx';
import { DiskBanner } from './DiskBanner.tsx';
import { RegisterLockOverlay } from './lock/LockOverlay.tsx';
import style from './MainApp.module.css';
import { ActiveScreen } from './shellScreens.tsx';
import { Sidebar } from './sidebar/Sidebar.tsx';
import { UpdateChecker } from './update/UpdateChecker.tsx';
import { WhatsNewModal } from './update/WhatsNewModal.tsx';

const shellStart = comesLater(async () => (await import('./ShellStart.tsx')).ShellStart);
const incomingPopups = comesLater(async () => (await import('./IncomingPopups.tsx')).IncomingPopups);

/** The register once somebody is signed in: the sidebar, the banners, the active screen, and what lies over them. */
export function MainApp() {
  const [screen, setScreen] = useState('POS');
  const ShellStart = useLaterView(shellStart);
  const IncomingPopups = useLaterView(incomingPopups);
  const sell: SellGoods = async (goods, tableNumber) => {
    const isInCart = await sellUnpaidGoods(goods, tableNumber);
    if (isInCart) setScreen('POS');
    return isInCart;
  };
  return (
    <div className={style.shell}>
      {ShellStart && <ShellStart />}
      <Sidebar active={screen} onNavigate={setScreen} />
      <div className={style.column}>
        <BannerRoom>
          <DemoBanner />
          <DiskBanner />
          <FailedSyncBanner onSell={sell} />
          <PendingParksBanner />
        </BannerRoom>
        <main className={style.screen}>
          {/* First, so that the screen can make room for it. */}
          <SupportCallHost screen={screen} />
          <ActiveScreen name={screen} onNavigate={setScreen} />
        </main>
      </div>
      {/* Dialogs that open at the same moment lie above each other in this order. */}
      {IncomingPopups && <IncomingPopups onNavigateToPOS={() => setScreen('POS')} />}
      <RegisterLockOverlay />
      <OpensByItself>
        <WhatsNewModal />
        <UpdateChecker />
      </OpensByItself>
    </div>
  );
}
