/*
 * Puts the editor of a new product through random series of failing saves against the demo shop,
 * and checks that one product is left, at the price typed last. fast-check makes up to five
 * presses, each with a price and one failure aimed at either the creating or the changing request.
 * A closing press, for which no failure is set, has to finish what is still open.
 */
import fc from 'fast-check';
import { beforeEach, expect } from 'vitest';
import { fail } from '../../../demo/requests/failures.ts';
import { signIn, startPayments } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { createProductEditor } from './products/productEditor.ts';

beforeEach(startPayments);

const aPress = fc.record({
  cents: fc.integer({ min: 0, max: 9999 }),
  trouble: fc.constantFrom(
    { kind: 'lost' } as const,
    { kind: 'fault' } as const,
    { kind: 'unreachable' } as const,
    { kind: 'refuse', status: 503 } as const,
    { kind: 'refuse', status: 500 } as const,
    { kind: 'refuse', status: 400 } as const,
    // Somebody else has signed in meanwhile: that says nothing of the owner's try.
    { kind: 'refuse', status: 403 } as const,
  ),
  /** Which of the requests that a press sends. */
  at: fc.constantFrom('POST /owner/products', 'PUT /owner/products/'),
});

test('however often somebody has to press, a new product is on the menu once, as it was typed last', async ({
  service: { shop },
}) => {
  await signIn(shop);
  shop.sessions.token = 'sandra';
  const bakery = shop.menu.find(({ id }) => id === 'backwaren');
  if (!bakery) throw new Error('no bakery');
  await fc.assert(
    fc.asyncProperty(fc.array(aPress, { maxLength: 5 }), async (presses) => {
      // All runs share one shop, so what the run before has left would otherwise count in the last
      // check.
      bakery.products = [];
      const created: string[] = [];
      const host = { onChanged: async () => {}, onStored: (id: string) => void created.push(id), onDeleted: () => {} };
      const editor = createProductEditor(null);
      editor.type({ name: 'Birnbrot', categoryId: 'backwaren' });
      let typed = 0;
      const press = async (cents: number) => {
        typed = cents;
        editor.type({ basePrice: (cents / 100).toFixed(2) });
        await editor.handleSave(null, host);
      };
      for (const { cents, trouble, at } of presses) {
        // What was done under this key is not refused later.
        if (trouble.kind === 'refuse' && trouble.status === 400 && bakery.products.length) continue;
        fail(shop, { ...trouble, path: at, times: 1 });
        // Once an id has been reported the other presses are dropped, and `typed` keeps the price
        // of the press that went through.
        if (!created.length) await press(cents);
      }
      fail(shop);
      // In the fixed example 3.00 is lost and 4.00 refused; with no id reported by then, this
      // types 47.11, and one product at 4711 cents is expected.
      if (!created.length) await press(4711);
      expect(bakery.products).toMatchObject([{ id: created[0], basePriceCents: typed }]);
      expect(useNoticeStore.getState().toasts.at(-1)?.text).toBe('Gespeichert');
    }),
    {
      numRuns: 40,
      examples: [
        [
          [
            { cents: 300, trouble: { kind: 'lost' }, at: 'POST /owner/products' },
            { cents: 400, trouble: { kind: 'refuse', status: 403 }, at: 'POST /owner/products' },
          ],
        ],
      ],
    },
  );
});
