/*
 * Registers the HTTP routes through which products, option groups and categories are read and
 * changed. serveMenuOffice adds one role check and then hands the app and the shop to three
 * registrars, whose handlers all work on the same in-memory shop. A handler looks up its target,
 * turns the request body into checked fields with its local read, and then writes to the shop; bad
 * input leaves by a thrown Refusal with a status and an error code. Products refer to option
 * groups by id and take isDrink from their category, so changes to groups and categories also
 * touch products.
 */
import type { FastifyInstance } from 'fastify';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import { wholeNumber } from './prices.ts';
import { type Category, type OptionGroup, type Product, product, type Schedule } from './product.ts';

/**
 * Everything is optional because a request body may lack anything; read in serveProducts decides
 * what is required. Null and a missing price both mean no such price.
 */
interface WrittenProduct {
  name?: string;
  basePriceCents?: number;
  posPriceCents?: number | null;
  salePriceCents?: number | null;
  categoryId?: string;
  taxRateId?: string | null;
}

interface WrittenGroup extends Partial<Pick<OptionGroup, 'name' | 'isRequired' | 'includedChoices' | 'allowExtra'>> {
  type?: string;
  /** In francs. */
  options?: { name?: string; price?: number }[];
}

type ById = { Params: { id: string } };

const HOUR = 3_600_000;
/**
 * Lengths in milliseconds, to be added to shop.now(): '1d' is 86,400,000. 'permanent' has no entry
 * and is handled where the table is read.
 */
const PAUSES: Record<string, number> = { '1h': HOUR, '1d': 24 * HOUR, '1w': 7 * 24 * HOUR };

/**
 * Turns a failed lookup into a 404 and narrows the type, so callers can chain on the result. Only
 * undefined counts as missing, which is what Array.find returns.
 */
function found<Item>(item: Item | undefined, error: string): Item {
  if (item === undefined) throw new Refusal(404, error);
  return item;
}

/**
 * A name of nothing but spaces is refused like a missing one.
 */
function readName(name: string | undefined): string {
  if (!name?.trim()) throw new Refusal(400, 'name_required');
  return name.trim();
}

/**
 * No schedule gives null, which clears the stored one. Times are strict 24-hour HH:MM, so '9:00'
 * and '24:00' fail. A rule has both times or neither; 22:00 to 02:00 passes, because only equal
 * times are refused.
 */
function readSchedule(schedule: Schedule | null | undefined): Schedule | null {
  if (!schedule) return null;
  const isTime = (time?: string) => /^([01]\d|2[0-3]):[0-5]\d$/.test(time ?? '');
  const isSound = schedule.rules?.every(
    ({ day, from, to }) =>
      [0, 1, 2, 3, 4, 5, 6].includes(day) &&
      ((from === undefined && to === undefined) || (isTime(from) && isTime(to) && from !== to)),
  );
  // every() is true for an empty list, hence the separate length check. It comes second because
  // isSound is undefined when rules is missing, and the refusal is then thrown before .length is
  // read.
  if (!isSound || !schedule.rules.length) throw new Refusal(400, 'invalid_schedule');
  return schedule;
}

/** Where the owner changes the catalogue. */
export function serveMenuOffice(app: FastifyInstance, shop: Shop): void {
  // The hook also runs for other routes of this app, so it selects by method and URL. Reading
  // stays open to other roles. request.staff has to be set before this stage.
  app.addHook('preHandler', async ({ method, url, staff }) => {
    if (method !== 'GET' && /^\/owner\/(products|option-groups|categories)\b/.test(url))
      if (staff.role !== 'RESTAURANT_OWNER') throw new Refusal(403, 'forbidden');
  });
  serveProducts(app, shop);
  serveOptionGroups(app, shop);
  serveCategories(app, shop);
}

function serveProducts(app: FastifyInstance, shop: Shop): void {
  const categoryOf = ({ categoryId }: Pick<Product, 'categoryId'>) =>
    found(
      shop.menu.find(({ id }) => id === categoryId),
      'category_not_found',
    );
  // Searches the current menu only, so a product moved to formerProducts answers 404.
  const find = (wanted: string): Product =>
    found(
      shop.menu.flatMap(({ products }) => products).find(({ id }) => id === wanted),
      'product_not_found',
    );
  // The loose comparison catches null and undefined but lets 0 through as a real price.
  const priceOrNone = (cents: number | null | undefined, field: string) =>
    cents == null ? null : wholeNumber(cents, field);
  const read = (written: WrittenProduct) => ({
    name: readName(written.name),
    basePriceCents: wholeNumber(written.basePriceCents, 'basePriceCents'),
    posPriceCents: priceOrNone(written.posPriceCents, 'posPriceCents'),
    salePriceCents: priceOrNone(written.salePriceCents, 'salePriceCents'),
    taxRate: written.taxRateId
      ? found(
          shop.taxRates.find(({ id }) => id === written.taxRateId),
          'tax_rate_not_found',
        )
      : null,
  });

  app.get('/owner/menu', () =>
    shop.menu.map(({ products, ...category }) => ({
      ...category,
      products: products.map(({ groupIds, ...each }) => ({
        ...each,
        optionGroups: groupIds.map((optionGroupId) => ({ optionGroupId })),
      })),
    })),
  );
  app.post<{ Body: WrittenProduct }>('/owner/products', ({ body }) => {
    const { name, basePriceCents, ...fields } = read(body);
    // A missing categoryId becomes the text 'undefined', matches no category and ends as a 404.
    const category = categoryOf({ categoryId: String(body.categoryId) });
    // The fields after the spread override what product() returned. The new product goes last:
    // with three products present it gets sortOrder 3.
    const created: Product = {
      ...product(shop.id(), name, basePriceCents, { ...fields, isDrink: category.isDrink }),
      imageUrl: undefined,
      categoryId: category.id,
      sortOrder: category.products.length,
    };
    category.products.push(created);
    return created;
  });
  app.put<ById & { Body: WrittenProduct }>('/owner/products/:id', ({ params, body }) => {
    const changed = find(params.id);
    // The body replaces the whole set of fields: an omitted sale price or tax rate becomes null
    // and does not keep its old value.
    const fields = read(body);
    const { basePriceCents, posPriceCents, salePriceCents, variants } = changed;
    // Taken before Object.assign below overwrites the prices. variants is kept by reference, so
    // this record stays true only while that array is replaced and not edited in place.
    const before = { basePriceCents, posPriceCents, salePriceCents, variants };
    shop.formerPrices[changed.id] = [...(shop.formerPrices[changed.id] ?? []), before];
    // Has to be looked up before the assignment, which changes the categoryId it depends on.
    const from = categoryOf(changed);
    const to = body.categoryId ? categoryOf({ categoryId: body.categoryId }) : from;
    Object.assign(changed, fields, { categoryId: to.id, isDrink: to.isDrink });
    if (from !== to) {
      from.products = from.products.filter((each) => each !== changed);
      to.products.push(changed);
    }
    return changed;
  });
  app.delete<ById>('/owner/products/:id', ({ params }) => {
    const gone = find(params.id);
    const category = categoryOf(gone);
    category.products = category.products.filter((each) => each !== gone);
    shop.formerProducts.push(gone);
    return { success: true };
  });

  app.put<ById & { Body: { schedule?: Schedule | null } }>(
    '/owner/products/:id/availability-schedule',
    ({ params, body }) => Object.assign(find(params.id), { availabilitySchedule: readSchedule(body?.schedule) }),
  );
  app.put<ById & { Body: { duration?: string } }>('/owner/products/:id/disable', ({ params, body }) => {
    const { duration = '' } = body ?? {};
    const length = PAUSES[duration];
    if (!length && duration !== 'permanent') throw new Refusal(400, 'invalid_duration');
    // A null end together with isTemporarilyDisabled means switched off until someone enables it.
    const disabledUntil = length ? new Date(shop.now() + length).toISOString() : null;
    return Object.assign(find(params.id), { isTemporarilyDisabled: true, disabledUntil });
  });
  app.put<ById>('/owner/products/:id/enable', ({ params }) =>
    Object.assign(find(params.id), { isTemporarilyDisabled: false, disabledUntil: null }),
  );

  app.post<ById & { Body: { optionGroupId?: string } }>('/owner/products/:id/option-groups', ({ params, body }) => {
    const { groupIds } = find(params.id);
    const { id } = found(
      shop.optionGroups.find((group) => group.id === body?.optionGroupId),
      'option_group_not_found',
    );
    if (groupIds.includes(id)) throw new Refusal(409, 'already_assigned');
    groupIds.push(id);
    return { success: true };
  });
  app.delete<{ Params: { id: string; groupId: string } }>('/owner/products/:id/option-groups/:groupId', (request) => {
    const { groupIds } = find(request.params.id);
    const at = groupIds.indexOf(request.params.groupId);
    if (at < 0) throw new Refusal(404, 'not_assigned');
    groupIds.splice(at, 1);
    return { success: true };
  });
}

function serveOptionGroups(app: FastifyInstance, shop: Shop): void {
  const find = (wanted: string): OptionGroup =>
    found(
      shop.optionGroups.find(({ id }) => id === wanted),
      'option_group_not_found',
    );
  /** An option that keeps its name keeps its id. */
  const read = ({ type, options = [], ...rules }: WrittenGroup, before: OptionGroup['options'] = []) => {
    // The body's type becomes selectionType, and only these two values are accepted.
    if (type !== 'SINGLE_SELECT' && type !== 'MULTI_SELECT') throw new Refusal(400, 'invalid_type');
    if (!options.length) throw new Refusal(400, 'options_required');
    // Missing flags fall to opposite sides: isRequired becomes false, allowExtra true. Prices
    // arrive in francs and are rounded because 1.15 * 100 gives 114.99999999999999 in floating
    // point, which must become 115.
    return {
      name: readName(rules.name),
      selectionType: type as OptionGroup['selectionType'],
      isRequired: rules.isRequired === true,
      includedChoices: wholeNumber(rules.includedChoices ?? 0, 'includedChoices'),
      allowExtra: rules.allowExtra !== false,
      options: options.map(({ name, price = 0 }) => ({
        id: before.find((option) => option.name === name)?.id ?? shop.id(),
        name: readName(name),
        priceCents: Math.round(price * 100),
      })),
    };
  };

  app.get('/owner/option-groups', () => shop.optionGroups);
  app.post<{ Body: WrittenGroup }>('/owner/option-groups', ({ body }) => {
    // read() returns neither minChoices nor maxChoices, so they start at 0 here and an update
    // leaves them as they are.
    const created = { id: shop.id(), minChoices: 0, maxChoices: 0, ...read(body) };
    shop.optionGroups.push(created);
    return created;
  });
  app.put<ById & { Body: WrittenGroup }>('/owner/option-groups/:id', ({ params, body }) => {
    const changed = find(params.id);
    return Object.assign(changed, read(body, changed.options));
  });
  app.delete<ById>('/owner/option-groups/:id', ({ params }) => {
    const gone = find(params.id);
    shop.optionGroups = shop.optionGroups.filter((group) => group !== gone);
    // Products hold only group ids; without this loop they would keep one that no longer leads to
    // a group.
    for (const each of shop.menu.flatMap(({ products }) => products))
      each.groupIds = each.groupIds.filter((id) => id !== gone.id);
    return { success: true };
  });
}

function serveCategories(app: FastifyInstance, shop: Shop): void {
  type Written = Partial<Pick<Category, 'name' | 'isDrink'>>;
  const find = (wanted: string): Category =>
    found(
      shop.menu.find(({ id }) => id === wanted),
      'category_not_found',
    );
  const read = ({ name, isDrink }: Written) => ({ name: readName(name), isDrink: isDrink === true });

  app.post<{ Body: Written }>('/owner/categories', ({ body }) => {
    const created: Category = {
      id: shop.id(),
      locationId: shop.menu[0]?.locationId ?? '',
      sortOrder: shop.menu.length,
      isActive: true,
      products: [],
      ...read(body),
    };
    shop.menu.push(created);
    return created;
  });
  app.put<{ Body: { orderedIds?: string[] } }>('/owner/categories/reorder', ({ body }) => {
    const ids = body?.orderedIds ?? [];
    // Equal length and no duplicates, together with find() refusing unknown ids, prove that the
    // list names each category exactly once. With eight categories, seven ids or a repeated one
    // give 400.
    if (ids.length !== shop.menu.length || new Set(ids).size !== ids.length) throw new Refusal(400, 'invalid_order');
    shop.menu = ids.map((id, sortOrder) => Object.assign(find(id), { sortOrder }));
    return { success: true };
  });
  app.put<ById & { Body: Written }>('/owner/categories/:id', ({ params, body }) => {
    const changed = Object.assign(find(params.id), read(body));
    // Products carry their own copy of isDrink, which would otherwise go stale. A body without
    // isDrink counts as false, for the products too.
    for (const each of changed.products) each.isDrink = changed.isDrink;
    return changed;
  });
  app.delete<ById>('/owner/categories/:id', ({ params }) => {
    const gone = find(params.id);
    shop.menu = shop.menu.filter((category) => category !== gone);
    // The products leave the menu with their category but are kept among the former ones.
    shop.formerProducts.push(...gone.products);
    return { success: true };
  });
}
