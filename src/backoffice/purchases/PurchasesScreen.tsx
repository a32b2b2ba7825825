import { Coins, Plus, RefreshCw, Search } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { WhenLoaded } from '../../contacts/WhenLoaded.tsx';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { Button } from '../../ui/Button.tsx';
import { Chips } from '../../ui/fields/Chips.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { usePulling } from '../../ui/lists/usePulling.ts';
import { ScreenHead } from '../../ui/ScreenHead.tsx';
import { RecordList, RecordsBody, Tools } from '../RecordsBody.tsx';
import { CancelDialog } from './CancelDialog.tsx';
import { NewPurchaseDialog } from './form/NewPurchaseDialog.tsx';
import { MetalPricesDialog } from './MetalPricesDialog.tsx';
import { MetalRates } from './MetalRates.tsx';
import { PurchaseDialog } from './PurchaseDialog.tsx';
import { PurchaseRow } from './PurchaseRow.tsx';
import style from './PurchasesScreen.module.css';
import { printPurchase } from './printPurchase.ts';
import { createPurchasesVisit, currencyOf, type PurchaseFilter, type PurchasesVisit } from './purchasesVisit.ts';

const FILTERS: readonly { key: PurchaseFilter; labelKey: string }[] = [
  { key: '', labelKey: 'purchase_filter_all' },
  { key: 'PAID', labelKey: 'purchase_status_paid' },
  { key: 'CANCELLED', labelKey: 'purchase_status_cancelled' },
];

/** What a jeweller has bought over the counter. Who may buy depends on the person: whoever takes over begins anew. */
export function PurchasesScreen() {
  const person = useAuthStore(({ user }) => user?.id);
  return <Visit key={person} />;
}

function Visit() {
  const t = useLanguageStore((state) => state.t);
  const { isJewelry } = useBusinessMode();
  const [visit] = useState(createPurchasesVisit);
  const { knowsNoPrices, knowsNoPurchases } = useStore(visit.store);
  // A shop that becomes a jeweller's gets other answers.
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked again when that changes
  useEffect(() => void visit.load(), [visit, isJewelry]);
  if (!isJewelry) return <EmptyState icon={Coins} title={t('purchase_err_jewelry_only')} />;
  if (knowsNoPrices || knowsNoPurchases) return <EmptyState icon={Coins} title={t('server_update_required')} />;
  return (
    <div className={style.screen}>
      <Head visit={visit} />
      <Purchases visit={visit} />
      <Dialogs visit={visit} />
    </div>
  );
}

function Head({ visit }: { visit: PurchasesVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { search, metalPrices } = useStore(visit.store);
  return (
    <ScreenHead
      title={t('purchase_title')}
      search={
        <TextInput
          value={search}
          onChange={visit.type}
          placeholder={t('purchase_search_placeholder')}
          label={t('purchase_search_placeholder')}
          keyboard="search"
          icon={Search}
          codes
          awaitsKeys
        />
      }
      tools={
        <>
          {metalPrices?.canSetPrice && <Button onPress={visit.openPriceModal}>{t('purchase_prices')}</Button>}
          {metalPrices?.canPurchase && (
            <Button kind="primary" icon={Plus} onPress={visit.resetDraft}>
              {t('purchase_new')}
            </Button>
          )}
        </>
      }
    />
  );
}

function Purchases({ visit }: { visit: PurchasesVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { filter, refreshing, metalPrices } = useStore(visit.store);
  const loaded = useStore(visit.list);
  const refresh = () => void visit.refresh();
  const pulling = usePulling(refresh);
  const currency = currencyOf({ metalPrices });
  return (
    <RecordsBody
      tools={
        <Tools>
          <Chips
            items={FILTERS.map(({ key, labelKey }) => ({ key, label: t(labelKey) }))}
            value={filter}
            onChange={visit.chooseFilter}
          />
          <MetalRates metalPrices={metalPrices} />
          <IconButton icon={RefreshCw} label={t('refresh')} quiet disabled={refreshing} onPress={refresh} />
        </Tools>
      }
    >
      <WhenLoaded loaded={loaded} icon={Coins} onRetry={() => void visit.loadPurchases()}>
        {(purchases) =>
          purchases.length ? (
            <RecordList busy={refreshing} pulling={pulling}>
              {purchases.map((purchase) => (
                <PurchaseRow
                  key={purchase.id}
                  purchase={purchase}
                  currency={currency}
                  onPress={() => visit.show(purchase)}
                />
              ))}
            </RecordList>
          ) : (
            <EmptyState icon={Coins} title={t('purchase_empty')} />
          )
        }
      </WhenLoaded>
    </RecordsBody>
  );
}

function Dialogs({ visit }: { visit: PurchasesVisit }) {
  const { shown, cancellation, priceForm, draft, metalPrices } = useStore(visit.store);
  const currency = currencyOf({ metalPrices });
  return (
    <>
      {shown && (
        <PurchaseDialog
          key={shown.id}
          purchase={shown}
          currency={currency}
          onPrint={() => printPurchase(shown, metalPrices)}
          onCancel={() => visit.beginCancelling(shown)}
          onClose={() => visit.show(null)}
        />
      )}
      {cancellation && <CancelDialog cancellation={cancellation} currency={currency} onClose={visit.endCancelling} />}
      {priceForm && <MetalPricesDialog form={priceForm} currency={currency} onClose={visit.closePriceModal} />}
      {draft && <NewPurchaseDialog draft={draft} metalPrices={metalPrices} onClose={visit.closeDraft} />}
    </>
  );
}
