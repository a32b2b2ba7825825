import type { CartLine } from '../../src/cart/lines/cartLine.ts';
import { calculateItemPrice } from '../../src/cart/lines/linePrices.ts';
import { lackingGroups, tapChoice } from '../../src/selling/options/chosenOptions.ts';
import { changeDraft, composeLine, type LineDraft, startDraft } from '../../src/selling/options/lineDraft.ts';
import { optionGroupsOf } from '../../src/shop/products/catalogue.ts';
import { serviceFieldsOf } from '../../src/shop/products/productEntry.ts';
import type { Till } from '../till.ts';

/* What staff do with the cart, and what must hold at each step. */

/** Reads whatever the register says, and agrees to what it asks. */
export function readNotices({ register, world }: Till): void {
  for (const { id, text, buttons } of register.useNoticeStore.getState().alerts) {
    world.note(`"${text.slice(0, 120)}"`);
    register.pressAlertButton(id, buttons.at(-1));
  }
}

export const pickOf = <Thing>({ world }: Pick<Till, 'world'>, things: readonly Thing[]): Thing | undefined =>
  things[world.between(0, things.length - 1)];

/** What the lines cost that an entry has touched, less what they cost before. */
function chargedFor(before: readonly CartLine[], now: readonly CartLine[], edited?: CartLine): number {
  let cents = 0;
  for (const line of now) {
    const former = before.find(({ key }) => key === line.key);
    const isEdited = former && former.key === edited?.key;
    if (former && former.quantity === line.quantity && !isEdited) continue;
    cents += calculateItemPrice(line) - (former && !isEdited ? calculateItemPrice(former) : 0);
  }
  return cents;
}

/** Composes the line in the options dialog. What its key says is what the cart charges. */
function compose(till: Till): void {
  const { register, world } = till;
  const { chance, between } = world;
  const target = register.useSellingStore.getState().optionsTarget;
  if (!target) return;
  const { product, edited, note, variant } = target;
  const source = { product, editItem: edited, discountAllowed: true };
  const groups = optionGroupsOf(product);
  let draft = startDraft(source, note, variant);
  const change = (changes: Partial<LineDraft>) => {
    draft = changeDraft(source, draft, changes);
  };
  for (let taps = 0; taps < 50 && (lackingGroups(groups, draft.options).length || chance(0.3)); taps += 1) {
    const group = pickOf(till, lackingGroups(groups, draft.options)) ?? pickOf(till, groups);
    const option = group && pickOf(till, group.options ?? []);
    if (option) change({ options: tapChoice(draft.options, group, { ...option, optionName: option.name ?? '' }) });
  }
  if (chance(0.3)) change({ variant: pickOf(till, product.variants ?? []) ?? draft.variant });
  if (chance(0.3)) change({ addons: (product.addons ?? []).filter(() => chance(0.5)) });
  // What a ticket has kept at its price stays as many as it was, as staff are told.
  if (chance(0.5) && !edited?.storedDeduction) change({ quantity: between(1, 8) });
  if (chance(0.15)) change({ discountType: 'PERCENTAGE', discountText: String(between(1, 30)) });
  if (chance(0.1)) change({ note: 'ohne' });
  if (product.requiresSerial) change({ serialNumber: `SN${between(1, 1e6)}` });
  change({ serviceValues: Object.fromEntries(serviceFieldsOf(product).map(({ key }) => [key, 'x'])) });

  const line = composeLine(source, draft);
  const shownCents = register.composedPriceCents(product, line, edited);
  const before = register.useCartStore.getState().items;
  world.note(`${edited ? 'edits' : 'composes'} ${line.quantity} ${product.id}, shown at ${shownCents}`);
  register.handleAddFromOptions(product, line);
  readNotices(till);
  const cents = chargedFor(before, register.useCartStore.getState().items, edited);
  if (cents !== shownCents)
    throw new Error(`The dialog shows ${shownCents} for ${product.id}, the cart charges ${cents}.`);
}

/** Puts a product of the menu into the cart, by way of whatever dialogs it needs. */
export function enterProduct(till: Till): void {
  const { register, world } = till;
  const product = pickOf(
    till,
    register.useMenuStore.getState().categories.flatMap(({ products }) => products ?? []),
  );
  if (!product) return;
  world.note(`taps ${product.id}`);
  register.handleProductSelect(product);
  readNotices(till);
  const dialogs = register.useSellingStore.getState;
  if (dialogs().openPriceTarget) register.handleOpenPriceConfirm(world.between(1, 400) * 5);
  readNotices(till);
  if (dialogs().measuredTarget) register.handleMeasuredQtyConfirm(world.between(50, 2500) / 1000);
  compose(till);
}

type Step = [name: string, step: () => void, undo?: () => void];

/** The changes of which staff take one. What is taken back at once leaves the sale at what it cost. */
export function changeCart(till: Till): void {
  const { register, world } = till;
  const { between } = world;
  const cart = register.useCartStore.getState;
  const line = pickOf(till, cart().items);
  if (!line) return;
  const index = cart().items.indexOf(line);
  const { quantity, itemDiscount, promotionId } = line;
  const { discount } = cart();
  const typed = between(1, 12);
  const percent = { type: 'PERCENTAGE', value: between(1, 40) } as const;
  const setPieces = (pieces: number) => () => register.setLineQuantity(index, pieces);
  const isWeighed = !!line.measuredQty;
  // With its last piece a whole ticket goes, which is a question of its own.
  const isLastOfTicket = !!cart().loadedTicketId && cart().items.length === 1 && quantity === 1;
  const steps: Step[] = [
    ['notes a wish', () => cart().updateItemNote(index, `Wunsch ${typed}`)],
    [
      'edits',
      () => {
        register.openDialogs({ optionsTarget: { product: line.product, edited: line } });
        compose(till);
      },
    ],
  ];
  if (!isLastOfTicket)
    steps.push(['takes away one', setPieces(quantity - 1), quantity > 1 ? setPieces(quantity) : undefined]);
  if (!isWeighed)
    steps.push(
      ['adds one', setPieces(quantity + 1), setPieces(quantity)],
      ['types pieces', setPieces(typed), setPieces(quantity)],
    );
  if (!itemDiscount || promotionId)
    steps.push([
      'gives a discount',
      () => cart().setItemDiscount(index, percent),
      () => cart().setItemDiscount(index, null),
    ]);
  if (!discount)
    steps.push([
      'gives a discount on all',
      () => cart().setDiscount({ ...percent, amountCents: 0 }),
      () => cart().setDiscount(null),
    ]);
  const [name, step, undo] = pickOf(till, steps) ?? [];
  if (!name || !step) return;
  world.note(`${name}: ${quantity} ${line.product.id}`);
  const beforeCents = cart().getTotalCents();
  const offCents = cart().getDiscountCents();
  const isWaiting = cart().businessDiscountHeld;
  step();
  readNotices(till);
  const isFewer = name === 'takes away one';
  if (isFewer && cart().discount === discount && cart().getDiscountCents() > offCents)
    throw new Error(`With fewer goods the discount grows from ${offCents} to ${cart().getDiscountCents()}.`);
  // A company's discount waits until no promotion is left, and then keeps those away that come back.
  if (!undo || isWaiting || world.chance(0.5)) return;
  undo();
  readNotices(till);
  const cents = cart().getTotalCents();
  if (cents !== beforeCents) throw new Error(`"${name}" and back makes ${cents} of ${beforeCents}.`);
}
