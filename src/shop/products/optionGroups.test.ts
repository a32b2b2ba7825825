/*
 * Prints the choices of an order line and reads them back as lines of paper. A cart line brings
 * its groups along, while a sold line has only a text, whose parts are matched with the groups of
 * the remembered menu. Names go through the layout into printer commands, which the demo printer
 * turns into the lines compared here. The menu and the switch for group names live in module
 * state, so they are set before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { readEscpos } from '../../../demo/printer/escpos.ts';
import { Paper } from '../../../demo/printer/paper.ts';
import type { HostFunctions } from '../../../host/functions.ts';
import { getRenderMarks } from '../../printing/escposBuilder.ts';
import { printOptionLines } from '../../printing/layouts/optionLines.ts';
import { PrintoutBuilder } from '../../printing/layouts/printoutBuilder.ts';
import type { MenuCategory } from './catalogue.ts';
import { setOptionGroupNamesEnabled } from './optionGroupNames.ts';
import { type LineWithOptions, parseOptionPart, rememberProductOptionGroups } from './optionGroups.ts';

/**
 * Options cost nothing in the menu, so a surcharge on one in the expected lines was taken from the
 * order line.
 */
const group = (id: string, name: string, ...options: string[]) => ({
  id,
  name,
  options: options.map((option) => ({ id: option, name: option, priceCents: 0 })),
});
/**
 * The second group is wrapped in optionGroup, as a menu may have it. Its "käse " differs from
 * "Käse" only in case and a blank, so both groups offer the same option.
 */
const menu = [
  {
    id: 'warm',
    name: 'Warm',
    products: [
      {
        id: 'toast',
        name: 'Toast',
        basePriceCents: 900,
        optionGroups: [group('a', 'Brot', 'Hell', 'Käse'), { optionGroup: group('b', 'Belag', 'käse ', 'Speck') }],
        addons: [{ id: 'x', name: 'Ei', priceCents: 200 }],
      },
      { id: 'torte', name: 'Torte', basePriceCents: 0, openPrice: true },
    ],
  },
] satisfies MenuCategory[];

/** The printed lines of a line's choices. */
function printed(line: LineWithOptions, { kitchen = false, extras = 'Extras' } = {}): string[] {
  const builder = new PrintoutBuilder();
  printOptionLines(builder, line, kitchen, extras);
  const paper = new Paper();
  // The paper gets all commands in turn, and the first result that is not empty is the sheet.
  const sheet = readEscpos(builder.cut().toBuffer())
    .map((command) => paper.print(command))
    .find(Boolean);
  return sheet?.lines ?? [];
}
/**
 * Prices end at column 42. "    Speck" has 9 characters, so "(+1.50)" is padded to 33, with 26
 * blanks before it.
 */
const price = (text: string, amount: string) => text + `(${amount})`.padStart(42 - text.length);

beforeEach(async () => {
  rememberProductOptionGroups(menu);
  // One test turns this off, and the value would stay in memory for those after it.
  await setOptionGroupNamesEnabled('receipt', true);
});

const cartLine = {
  variant: { id: 'v', name: 'Gross', priceCents: 0 },
  selectedOptions: [
    { groupId: 'a', groupName: 'Brot', optionName: 'Hell', priceCents: 0 },
    { groupId: 'b', groupName: 'Belag', optionName: 'Speck', priceCents: 150 },
  ],
  addons: [{ id: 'x', name: 'Ei', priceCents: 200 }],
};

test('a cart line prints its choices under their groups', async () => {
  const receipt = [
    '  Gross',
    '  Brot',
    '    Hell',
    '  Belag',
    price('    Speck', '+1.50'),
    '  Extras',
    price('    Ei', '+2.00'),
  ];
  expect(printed(cartLine)).toEqual(receipt);
  expect(printed(cartLine, { kitchen: true })).toEqual([
    '  Gross',
    '  Brot',
    '    Hell',
    '  Belag',
    '    Speck',
    '  Extras',
    '    Ei',
  ]);
  // Without a title for the extras an add-on stands alone and is marked with a plus.
  expect(printed(cartLine, { extras: '' }).at(-1)).toBe('  +Ei');
  await setOptionGroupNamesEnabled('receipt', false);
  // Without group names the choices move out to the margin of the variant, but the receipt keeps
  // its surcharges.
  expect(printed(cartLine)).toEqual(['  Gross', '  Hell', price('  Speck', '+1.50'), price('  Ei', '+2.00')]);
});

// In the first case Brot takes one Käse and Belag takes KÄSE, spelled as it was sold. The third
// finds no group free and stands first. In the second, Ei prints no price although the menu has
// 200 cents for it, because the sold text names none.
test.each([
  [
    'a doubled option fills one group after the other',
    'Käse, KÄSE, Käse',
    ['  Käse', '  Brot', '    Käse', '  Belag', '    KÄSE'],
  ],
  [
    'add-ons are known by their plus or their name',
    'Ei, +Speck (+CHF 1.00)',
    ['  Extras', '    Ei', price('    Speck', '+1.00')],
  ],
  ['what no group offers stands first', 'Hell, Rabatt -10%', ['  Rabatt (-10%)', '  Brot', '    Hell']],
  ['a surcharge of nothing prints no price', 'Hell (+CHF 0.00)', ['  Brot', '    Hell']],
])('a sold line: %s', (_name, optionsText, lines) => {
  expect(printed({ productId: 'toast', optionsText })).toEqual(lines);
});

test('a sold line of an unknown product prints as it was booked', () => {
  // With no groups to match, the receipt leaves even the price inside the text as it was.
  expect(printed({ productId: 'x', optionsText: 'Käse (+CHF 1.50), +Ei' })).toEqual(['  Käse (+CHF 1.50)', '  +Ei']);
});

// Discounts and surcharges are left out for the kitchen. A typed price does print, 8500 cents as
// CHF 85.00, but only for torte, which has openPrice.
test.each<[string, LineWithOptions, string[]]>([
  ['what was chosen', { productId: 'x', optionsText: 'Käse (+CHF 1.50), +Ei, Rabatt -10%' }, ['  Käse', '  +Ei']],
  ['no discount', { productId: 'toast', optionsText: 'Rabatt -CHF 2.50, Gratis (Aktion Apéro)' }, []],
  ['the price that was typed in', { productId: 'torte', unitBasePriceCents: 8500 }, ['  CHF 85.00']],
  ['no other price', { productId: 'toast', unitBasePriceCents: 900 }, []],
])('the kitchen reads %s', (_name, line, lines) => {
  expect(printed(line, { kitchen: true })).toEqual(lines);
});

test('choices print also where the stored names make no sense', async () => {
  // The imports have to follow this, so that they get new modules with nothing remembered. What
  // beforeEach has set stays with the old ones.
  vi.resetModules(); // the page has opened anew
  const { useHostFunctions } = await import('../../platform/host.ts');
  const { loadOptionGroupsCache, optionGroupsForPrint } = await import('./optionGroups.ts');
  const sauce = { name: 'Sauce', options: ['Scharf', { name: 'Mild' }] };
  const stored = {
    none: { groups: null, addons: null },
    half: { groups: [null, { name: 'Brot' }, sauce], addons: [3] },
  };
  const read = async (key: string) => (key.startsWith('product_option_groups') ? JSON.stringify(stored) : null);
  useHostFunctions({ read } as HostFunctions);
  await loadOptionGroupsCache();
  const names = (productId: string) =>
    optionGroupsForPrint({ productId, optionsText: 'Hell, Scharf' }, 'Extras').map(({ name }) => name);
  // Null stands for choices without a group. Brot has no options and can't take Hell, while Scharf
  // is found in Sauce, where it is a bare text instead of an object.
  expect([names('none'), names('half')]).toEqual([[null], [null, 'Sauce']]);
});

test('drawing printers learn what each row is', () => {
  const builder = new PrintoutBuilder();
  printOptionLines(builder, cartLine, true, 'Extras');
  // The variant is marked as a note, not as an option. Prices are empty for the kitchen, even for
  // Speck at 150 cents.
  expect(getRenderMarks(builder.toBuffer()).map(({ payload }) => payload)).toEqual([
    { k: 'note', text: 'Gross', kitchen: true },
    { k: 'grp', text: 'Brot', kitchen: true },
    { k: 'opt', text: 'Hell', price: '', kitchen: true },
    { k: 'grp', text: 'Belag', kitchen: true },
    { k: 'opt', text: 'Speck', price: '', kitchen: true },
    { k: 'grp', text: 'Extras', kitchen: true },
    { k: 'opt', text: 'Ei', price: '', kitchen: true },
  ]);
});

// A comma works as a decimal point, and "2,5" gives 250 cents. Three decimals are no price, so
// "(+1.555)" stays in the name. Null means that no price was told, which is not the same as 0.
test.each([
  ['Käse (+CHF 1.50)', { name: 'Käse', priceCents: 150, addon: false }],
  [' +Speck (+ 2,5) ', { name: 'Speck', priceCents: 250, addon: true }],
  ['Gross', { name: 'Gross', priceCents: null, addon: false }],
  ['Saft (+1.555)', { name: 'Saft (+1.555)', priceCents: null, addon: false }],
])('%j is read', (part, read) => {
  expect(parseOptionPart(part)).toEqual(read);
});
