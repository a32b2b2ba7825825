/*
 * Shows one tab per card provider that the location allows, and below it the provider's activation
 * and its own fields. Looking at a tab and using a provider are separate: providerTab says what is
 * on view, activeCardProvider what is in use. The lock from the shop filters the tabs, and the
 * table of blocks supplies both their order and their content.
 */
import type { ReactNode } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { CardPreference } from '../../payment/cards/cardTerminals.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { filterVisibleProviders } from '../../shop/cardProviderLock.ts';
import { selectCardProviderLock, useCardProviderLockStore } from '../../shop/cardProviderLockStore.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Button } from '../../ui/Button.tsx';
import { Hint } from '../../ui/Hint.tsx';
import { Tabs } from '../../ui/Tabs.tsx';
import { useSettings } from '../settingsStore.ts';
import style from './Connections.module.css';
import { preferenceName } from './cardProvider.ts';
import { NexiBlock } from './NexiBlock.tsx';
import { PostfinanceBlock } from './PostfinanceBlock.tsx';
import { SumUpBlock } from './SumUpBlock.tsx';
import { WorldlineBlock } from './WorldlineBlock.tsx';

const AskBlock = () => <Hint text={useLanguageStore((state) => state.t)('card_provider_ask_hint')} />;

/** What each provider needs, in the order in which they are shown. */
const blocks: Record<CardPreference, () => ReactNode> = {
  WORLDLINE: WorldlineBlock,
  SUMUP: SumUpBlock,
  ASK: AskBlock,
  NEXI: NexiBlock,
  POSTFINANCE: PostfinanceBlock,
};

/** Which terminals the location lets a register use. */
function useVisibleProviders(): CardPreference[] {
  const locationId = useAuthStore((state) => state.posLocationId);
  const lock = useCardProviderLockStore((state) => selectCardProviderLock(state, locationId));
  // Object.keys returns these names in the order they are written in blocks, so moving an entry
  // there moves its place in the list handed to the filter.
  return filterVisibleProviders(lock, Object.keys(blocks) as CardPreference[]);
}

/** The chosen provider holds at once; what it needs is saved with everything else of the tab. */
export function CardProviderFields() {
  const t = useLanguageStore((state) => state.t);
  const active = useSettings((state) => state.activeCardProvider);
  const tab = useSettings((state) => state.providerTab);
  const setProviderTab = useSettings((state) => state.setProviderTab);
  const visible = useVisibleProviders();
  // The remembered tab may be one the lock hides, in which case the Nexi fields are shown; the
  // store's providerTab is left unchanged.
  const shown = visible.includes(tab) ? tab : 'NEXI';
  // Rendered as a component rather than called, because the blocks use different hooks and a
  // change of tab would otherwise alter the order of hooks in this one.
  const Block = blocks[shown];
  return (
    <>
      <Tabs
        inside
        items={visible.map((key) => ({
          key,
          label: preferenceName(key),
          mark: key === active ? t('card_provider_active_badge') : undefined,
        }))}
        value={shown}
        onChange={setProviderTab}
      />
      <Activation provider={shown} />
      <Block />
    </>
  );
}

/**
 * Gives nothing, a badge or a button, depending on whether the provider can be used and is in use.
 */
function Activation({ provider }: { provider: CardPreference }) {
  const t = useLanguageStore((state) => state.t);
  const isActive = useSettings(({ activeCardProvider }) => activeCardProvider === provider);
  // Only Postfinance can be unusable here, as it is configured elsewhere; the other providers can
  // be activated before their fields are filled in.
  const isUsable = useSettings(({ postFinanceConfigured }) => provider !== 'POSTFINANCE' || postFinanceConfigured);
  const activate = useSettings((state) => state.activateCardProvider);
  if (!isUsable) return null;
  if (isActive)
    return (
      <div className={style.inUse}>
        <span role="img" aria-label={`${preferenceName(provider)} — ${t('card_provider_active_badge')}`}>
          <Badge tone="success" text={`✓ ${t('card_provider_active_badge')}`} />
        </span>
        <span>{t('card_provider_active_hint')}</span>
      </div>
    );
  // The visible text is the same on every tab, so the spoken label adds the provider's name.
  const label = t('card_provider_activate');
  return (
    <div className={style.inUse}>
      <Button label={`${label}: ${preferenceName(provider)}`} onPress={() => activate(provider)}>
        {label}
      </Button>
    </div>
  );
}
