import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import style from './MetalRates.module.css';
import { METALS, type MetalPrices, metalKey } from './purchase.ts';

/** What a gram of each fine metal brings today: people ask for it. */
export function MetalRates({ metalPrices }: { metalPrices: MetalPrices | null }) {
  const t = useLanguageStore((state) => state.t);
  return (
    <dl className={style.rates}>
      {METALS.map((metal) => {
        const price = metalPrices?.prices[metal];
        return (
          <div key={metal}>
            <dt>{t(metalKey(metal))}</dt>
            <dd>
              {price ? (
                <>
                  {formatFrancs(price.pricePerGramCents)} <small>{metalPrices.currency}/g</small>
                </>
              ) : (
                '—'
              )}
            </dd>
          </div>
        );
      })}
    </dl>
  );
}
