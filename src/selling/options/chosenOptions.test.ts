/*
 * Replays taps on a group built from a few fields, then checks what the held choices cost, which
 * texts stand beside them and whether the group still lacks any. Each tap works on the choices the
 * one before it left, so the order of the names matters. The last test starts from the stored
 * options of a line instead.
 */
import { expect, test } from 'vitest';
import type { OptionGroup } from '../../shop/products/catalogue.ts';
import {
  type ChosenGroup,
  choicePriceText,
  choicesOf,
  chosenOptionsOf,
  lackingGroups,
  pricedOptions,
  tapChoice,
} from './chosenOptions.ts';

/**
 * Out of price order, so that a result sorted by price differs from one in menu order.
 */
const offers = [
  ['Two', 200],
  ['One', 100],
  ['Three', 300],
  ['Free', 0],
] as const;

const group = (fields: Partial<OptionGroup> = {}): OptionGroup => ({
  id: 'g',
  name: 'G',
  selectionType: 'MULTI_SELECT',
  options: offers.map(([name, priceCents]) => ({ id: name, name, priceCents })),
  ...fields,
});
const single = { selectionType: 'SINGLE_SELECT' };

/** Taps the choices one after the other. */
const tap = (of: OptionGroup, ...names: string[]): ChosenGroup[] =>
  names.reduce<ChosenGroup[]>((chosen, name) => {
    const choice = choicesOf(of, chosen).find(({ optionName }) => optionName === name);
    return choice ? tapChoice(chosen, of, choice) : chosen;
  }, []);

// In the fourth row Free meets a group already full at 3; of 100, 200 and 300 the cheapest then
// drops to 0. In the fifth the 2 included choices are the limit, not the maximum of 4, so One is
// refused.
test.each<[string, Partial<OptionGroup>, string[], string[]]>([
  ['one choice replaces another and stays when it is tapped again', single, ['Two', 'One', 'One'], ['One 1.00']],
  ['a single choice may be included', { ...single, includedChoices: 1 }, ['Two'], ['Two 0.00']],
  ['a second tap takes a choice back', {}, ['Two', 'One', 'Two'], ['One 1.00']],
  [
    'the cheapest are included, whatever came first',
    { includedChoices: 1, allowExtra: true, maxChoices: 3 },
    ['Two', 'One', 'Three', 'Free'],
    ['One 0.00', 'Two 2.00', 'Three 3.00'],
  ],
  [
    'no more than the included ones where no extra is allowed',
    { includedChoices: 2, maxChoices: 4 },
    ['Three', 'Two', 'One'],
    ['Two 0.00', 'Three 0.00'],
  ],
  ['a maximum of 0 is none', { maxChoices: 0 }, ['Free', 'One', 'Two'], ['Free 0.00', 'One 1.00', 'Two 2.00']],
])('%s', (_, fields, taps, expected) => {
  const of = group(fields);
  const options = pricedOptions([of], tap(of, ...taps));
  expect(options.map(({ optionName, priceCents }) => `${optionName} ${(priceCents / 100).toFixed(2)}`)).toEqual(
    expected,
  );
});

// A choice not yet held counts as if it were added. With 2 included and One and Two held, Three
// would be the third and shows its surcharge; Free has none to show.
test.each<[Partial<OptionGroup>, string[], (string | undefined)[]]>([
  [{}, [], ['+CHF 2.00', '+CHF 1.00', '+CHF 3.00', undefined]],
  [{ includedChoices: 2 }, ['One'], ['inkl.', 'inkl.', 'inkl.', 'inkl.']],
  [{ includedChoices: 2 }, ['One', 'Two'], ['inkl.', 'inkl.', '+CHF 3.00', undefined]],
  [{ includedChoices: 1, allowExtra: true }, ['One', 'Two'], ['+CHF 2.00', '+CHF 1.00', '+CHF 3.00', undefined]],
  [{ ...single, includedChoices: 1 }, ['One'], ['inkl.', 'inkl.', 'inkl.', 'inkl.']],
])('a group with %j shows beside its choices, once %j are chosen: %j', (fields, taps, expected) => {
  const of = group(fields);
  const chosen = tap(of, ...taps);
  expect(choicesOf(of, chosen).map((choice) => choicePriceText(of, chosen, choice))).toEqual(expected);
});

// The number needed is capped by what the group takes and offers: a minimum of 2 with 1 included
// needs min(2, 1, 4) = 1, and an empty group needs 0.
test.each<[Partial<OptionGroup>, string[], boolean]>([
  [{ minChoices: 2 }, [], false],
  [{ isRequired: true }, [], true],
  [{ isRequired: true, minChoices: 2 }, ['One'], true],
  [{ isRequired: true, minChoices: 2 }, ['One', 'Two'], false],
  // Nobody could ever sell these.
  [{ isRequired: true, minChoices: 2, includedChoices: 1 }, ['One'], false],
  [{ isRequired: true, options: [] }, [], false],
])('a group with %j and %j lacks choices: %j', (fields, taps, lacks) => {
  const of = group(fields);
  expect(lackingGroups([of], tap(of, ...taps)).length > 0).toBe(lacks);
});

test('an edited line has its choices back at their full surcharge', () => {
  const stored = { groupId: 'g', groupName: 'G', priceCents: 0 };
  // Two regains 200 from the group, Gone keeps its stored 50, One finds its group by name because
  // its id is unknown, and Lost matches neither and is dropped.
  const options = [
    { ...stored, optionName: 'Two' },
    { ...stored, optionName: 'Gone', priceCents: 50 },
    { ...stored, groupId: 'other', optionName: 'One' },
    { ...stored, groupId: 'other', groupName: 'Other', optionName: 'Lost' },
  ];
  const of = group();
  const chosen = chosenOptionsOf(options, [of]);
  expect(chosen).toEqual([
    {
      groupId: 'g',
      choices: [
        { ...stored, optionName: 'Two', priceCents: 200 },
        { ...stored, optionName: 'Gone', priceCents: 50 },
        { ...stored, optionName: 'One', priceCents: 100 },
      ],
    },
  ]);
  // What the group no longer offers can still be taken out of the line.
  expect(choicesOf(of, chosen).map(({ optionName }) => optionName)).toContain('Gone');
});
