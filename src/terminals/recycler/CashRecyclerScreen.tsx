import { RefreshCw } from 'lucide-react';
import { useEffect } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { every } from '../../platform/clock.ts';
import { Button } from '../../ui/Button.tsx';
import { Notice } from '../../ui/Notice.tsx';
import style from './CashRecyclerScreen.module.css';
import { MovementCard } from './MovementCard.tsx';
import { RecyclerLinks } from './RecyclerLinks.tsx';
import { RecyclerStock } from './RecyclerStock.tsx';
import { isUsableRecycler, resolveCashRecyclerConfig } from './recyclerConfig.ts';
import { finishOpenMovement, setRecyclerScreenOpen } from './recyclerMovement.ts';
import { readRecyclerLevel, useRecyclerScreenStore } from './recyclerScreenStore.ts';

const READ_AGAIN_MS = 300_000;

function useOpenScreen(): void {
  const config = useRecyclerScreenStore((state) => state.config);
  const language = useLanguageStore((state) => state.language);
  useEffect(() => {
    setRecyclerScreenOpen(true);
    useRecyclerScreenStore.setState({ movementMessage: null, errorKey: '' });
    resolveCashRecyclerConfig().then(
      (found) => useRecyclerScreenStore.setState({ config: isUsableRecycler(found) ? found : null }),
      () => useRecyclerScreenStore.setState({ config: null }),
    );
    return () => setRecyclerScreenOpen(false);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another language reads the machine anew
  useEffect(() => {
    if (!config) return undefined;
    void finishOpenMovement().then(() => readRecyclerLevel(false));
    return every(READ_AGAIN_MS, () => void readRecyclerLevel(true));
  }, [config, language]);
}

/** What the cash recycler holds, and cash that is taken out or put in by hand. */
export function CashRecyclerScreen() {
  const t = useLanguageStore((state) => state.t);
  const { config, level, levelTime, reading, errorKey, lowChange } = useRecyclerScreenStore();
  useOpenScreen();
  if (!config) return <p className={style.none}>{t('cashrecycler_not_configured')}</p>;
  const figures = [
    ['cashrecycler_stock_total', level?.totalCents],
    ['cashrecycler_stock_notes', level?.noteTotalCents],
    ['cashrecycler_stock_coins', level?.coinTotalCents],
  ] as const;
  return (
    <div className={style.screen}>
      <header className={style.head}>
        <div>
          <h2>{t('cashrecycler_stock_title')}</h2>
          <p>{levelTime ? `${t('cashrecycler_stock_updated')}: ${levelTime}` : t('cashrecycler_stock_none')}</p>
        </div>
        <Button kind="primary" icon={RefreshCw} busy={reading} onPress={() => readRecyclerLevel(false)}>
          {t('cashrecycler_stock_read_now')}
        </Button>
      </header>
      {errorKey && (
        <div className={style.error}>
          <Notice text={t(errorKey)} />
        </div>
      )}
      <div className={style.body}>
        <MovementCard />
        <div className={style.stock}>
          {lowChange && <Notice text={t('cashrecycler_stock_low_change')} />}
          <dl className={style.figures}>
            {figures.map(([key, cents]) => (
              <div key={key}>
                <dt>{t(key)}</dt>
                <dd>{cents === undefined ? '—' : formatChf(cents)}</dd>
              </div>
            ))}
          </dl>
          {level && <RecyclerStock level={level} />}
          <div className={style.links}>
            <RecyclerLinks config={config} />
          </div>
        </div>
      </div>
    </div>
  );
}
