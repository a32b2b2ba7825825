import { several } from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

/** After this time whatever was still on its way has arrived. */
const SURELY_ARRIVED_MS = 60_000;

interface Wanted {
  cents: number;
  /** The register has said so. */
  isSaved: boolean;
}

/**
 * The owner puts products on the menu, changes her mind about their prices and moves a category to the top while answers
 * get lost. Each product is there once, at the price that was saved last, and nothing else has changed.
 */
export function ownerMenu(world: World): Story {
  const wanted = several(world, 1, 3, (): Wanted => ({ cents: 0, isSaved: false }));
  const nameOf = (product: Wanted) => `Birnbrot ${wanted.indexOf(product)}`;
  let others: string | undefined;
  const othersOf = ({ shop }: Till) =>
    JSON.stringify(
      shop.menu
        .map(({ id, products }) => ({ id, products: products.filter(({ name }) => !name.startsWith('Birnbrot')) }))
        .toSorted((one, other) => one.id.localeCompare(other.id)),
    );
  const orderOf = ({ shop }: Till) => shop.menu.map(({ id }) => id);
  let wantedOrder: string[] | undefined;
  let isInOrder = false;

  /** Somebody else may have signed in meanwhile. */
  const isOwner = ({ register }: Till) => register.useAuthStore.getState().user?.role === 'RESTAURANT_OWNER';

  /** Moves the third category up, step by step. */
  async function moveToTop(till: Till): Promise<void> {
    const { register, pause } = till;
    const menu = register.useMenuData.getState;
    const { move } = register.useCategoryOrder.getState();
    const id = wantedOrder?.[0] ?? '';
    while (isOwner(till)) {
      await menu().loadMenuData(true);
      const { categories, loadFailed } = menu();
      isInOrder = !loadFailed && categories[0]?.id === id;
      if (isInOrder) return;
      const press = () => move(categories, id, -1, () => menu().loadMenuData(false));
      if (!loadFailed) await Promise.all([press(), press()]);
      await pause(SURELY_ARRIVED_MS, 2 * SURELY_ARRIVED_MS);
    }
  }

  async function enter(product: Wanted, till: Till): Promise<void> {
    const { register, pause } = till;
    const menu = register.useMenuData.getState;
    await menu().loadMenuData(true);
    if (menu().loadFailed) return;
    const [category] = menu().categories;
    const known = category?.products.find(({ name }) => name === nameOf(product)) ?? null;
    const editor = register.createProductEditor(known);
    editor.type({ name: nameOf(product), categoryId: category?.id ?? '' });
    const host = { onChanged: () => menu().loadMenuData(false), onStored: () => {}, onDeleted: () => {} };
    while (!product.isSaved && isOwner(till)) {
      product.cents = world.between(1, 99) * 10;
      editor.type({ basePrice: (product.cents / 100).toFixed(2) });
      register.useNoticeStore.setState({ alerts: [], toasts: [] });
      await Promise.all([editor.handleSave(known, host), editor.handleSave(known, host)]);
      product.isSaved = register.useNoticeStore.getState().toasts.some(({ text }) => text === 'Gespeichert');
      await pause(SURELY_ARRIVED_MS, 2 * SURELY_ARRIVED_MS);
    }
  }

  return {
    async live(till) {
      const { useAuthStore } = till.register;
      others ??= othersOf(till);
      const [first = '', second = '', third = '', ...more] = orderOf(till);
      wantedOrder ??= [third, first, second, ...more];
      const asOwner = async (work: () => Promise<void>) => {
        await till.pause(SURELY_ARRIVED_MS, 2 * SURELY_ARRIVED_MS);
        await till.signedIn();
        if (isOwner(till)) await work();
        else await useAuthStore.getState().logout();
      };
      for (const product of wanted) while (!product.isSaved) await asOwner(() => enter(product, till));
      while (!isInOrder) await asOwner(() => moveToTop(till));
    },

    check(till) {
      const products = till.shop.menu.flatMap((category) => category.products);
      for (const product of wanted) {
        const prices = products.filter(({ name }) => name === nameOf(product)).map((each) => each.basePriceCents);
        if (prices.join() !== `${product.cents}`)
          throw new Error(`${nameOf(product)} is on the menu at ${prices}, not once at ${product.cents}.`);
      }
      if (orderOf(till).join() !== wantedOrder?.join()) throw new Error('The categories stand in another order.');
      if (othersOf(till) !== others) throw new Error('Something has changed that nobody touched.');
    },
  };
}
