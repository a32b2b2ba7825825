/*
 * Draws the product card of the reports as a table of name, sold count and revenue, with a bar
 * behind each revenue. Rows keep the order in which the products are passed in, as nothing here
 * sorts them. TopList decides how many of them reach the render function, while the scale of the
 * bars comes from the full list. Face takes a picture address from the reports store and hands
 * along the initials on a coloured ground as the replacement. An empty list shows NoFigures
 * instead of a table.
 */
import { ChartPie } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useProductName } from '../../shop/products/useProductName.ts';
import { initials } from '../../ui/avatarLook.ts';
import { Card } from '../../ui/Card.tsx';
import { Picture } from '../../ui/Picture.tsx';
import { formatCHF, formatCount } from './figureTexts.ts';
import { NoFigures } from './NoFigures.tsx';
import { barWidth, productColour } from './reportFigures.ts';
import type { TopProduct } from './reportsSummary.ts';
import { pictureKey } from './reportsVisit.ts';
import { TopList } from './TopList.tsx';
import style from './Tops.module.css';
import { useReports } from './useReports.ts';

export function TopProducts({ products }: { products: TopProduct[] }) {
  const t = useLanguageStore((state) => state.t);
  const nameOf = useProductName();
  // Taken over all products and not just the shown ones, so the bars keep their widths when the
  // list is opened or folded. With a largest revenue of 20000 cents, one of 5000 gets a bar of
  // 25%. The leading 0 matters for an empty list, where Math.max alone would give -Infinity.
  const largestCents = Math.max(0, ...products.map(({ revenueCents }) => revenueCents));
  return (
    <Card title={t('reports_top_products')} icon={ChartPie}>
      {products.length ? (
        <TopList all={products} showAll="reports_show_all_products">
          {(shown) => (
            <table className={style.products}>
              <thead>
                <tr>
                  <th>{t('report_col_product')}</th>
                  <th>{t('reports_col_sold')}</th>
                  <th>{t('report_stat_revenue')}</th>
                </tr>
              </thead>
              <tbody>
                {shown.map(({ key, productName, quantity, revenueCents }, at) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: products may repeat, and are only shown
                  <tr key={at}>
                    <td>
                      <span className={style.product}>
                        <Face productName={productName} />
                        <strong>{nameOf(key, productName)}</strong>
                      </span>
                    </td>
                    <td>{formatCount(quantity)}</td>
                    <td>
                      <strong>{formatCHF(revenueCents)}</strong>
                      <span className={style.bar}>
                        <span style={{ width: `${barWidth(revenueCents, largestCents)}%` }} />
                      </span>
                    </td>
                  </tr>
                ))}
              </tbody>
            </table>
          )}
        </TopList>
      ) : (
        <NoFigures />
      )}
    </Card>
  );
}

/** As the menu shows it, else its initials. */
function Face({ productName }: { productName: string }) {
  // Looked up by the name in the report, not by the one nameOf puts in the table, so the language
  // of the screen does not change which picture is found. A product without an entry gives
  // undefined.
  const address = useReports(({ pictures }) => pictures.get(pictureKey(productName)));
  return (
    <Picture
      className={style.face}
      src={address}
      instead={
        <i className={style.face} style={{ backgroundColor: productColour(productName) }} aria-hidden>
          {initials(productName)}
        </i>
      }
    />
  );
}
