import { amountOf, formatChf } from '../../money.ts';
import type { OptionGroup, SelectedOption } from '../../shop/products/catalogue.ts';

/*
 * The choices made in a product's option groups. While they are being made each keeps its full surcharge; which of them
 * are included shows only once all are known.
 */

/** The choices made in one group, in the order in which they were made. */
export interface ChosenGroup {
  groupId: string;
  choices: SelectedOption[];
}

type Choice = Pick<SelectedOption, 'optionName' | 'priceCents'>;
/** Older menus name a group's list and its entries differently. */
type StoredChoice = { name?: string; optionName?: string; priceCents?: number | null };

export const isMultipleChoice = ({ selectionType }: OptionGroup): boolean => selectionType === 'MULTI_SELECT';

const includedIn = ({ includedChoices }: OptionGroup): number => Math.max(0, amountOf(includedChoices));

function offeredIn(group: OptionGroup & { choices?: StoredChoice[] }): Choice[] {
  const list: StoredChoice[] = group.options ?? group.choices ?? [];
  return list.map(({ name, optionName, priceCents }) => ({
    optionName: name ?? optionName ?? '',
    priceCents: amountOf(priceCents),
  }));
}

export const chosenIn = (group: OptionGroup, chosen: readonly ChosenGroup[]): SelectedOption[] =>
  chosen.find(({ groupId }) => groupId === group.id)?.choices ?? [];

const isAmong = (choices: readonly Choice[], { optionName }: Choice): boolean =>
  choices.some((choice) => choice.optionName === optionName);

/** What a group shows: what it offers, and what the line has from a time when the group still offered it. */
export function choicesOf(group: OptionGroup, chosen: readonly ChosenGroup[]): Choice[] {
  const offered = offeredIn(group);
  return [...offered, ...chosenIn(group, chosen).filter((choice) => !isAmong(offered, choice))];
}

/** How many choices a group takes; 0 is any number. */
export function mostChoices(group: OptionGroup): number {
  if (!isMultipleChoice(group)) return 1;
  const included = includedIn(group);
  return included > 0 && group.allowExtra !== true ? included : Math.max(0, amountOf(group.maxChoices));
}

export const isFull = (group: OptionGroup, chosen: readonly ChosenGroup[]): boolean =>
  isMultipleChoice(group) && mostChoices(group) > 0 && chosenIn(group, chosen).length >= mostChoices(group);

/** The choices after a tap on one. A single choice can be changed but not taken back. */
export function tapChoice(chosen: readonly ChosenGroup[], group: OptionGroup, tapped: Choice): ChosenGroup[] {
  const held = chosenIn(group, chosen);
  const choice: SelectedOption = { groupId: group.id, groupName: group.name, ...tapped };
  if (!isMultipleChoice(group)) return withChoices(chosen, group.id, [choice]);
  if (isAmong(held, tapped))
    return withChoices(
      chosen,
      group.id,
      held.filter(({ optionName }) => optionName !== tapped.optionName),
    );
  return isFull(group, chosen) ? [...chosen] : withChoices(chosen, group.id, [...held, choice]);
}

function withChoices(chosen: readonly ChosenGroup[], groupId: string, choices: SelectedOption[]): ChosenGroup[] {
  const index = chosen.findIndex((entry) => entry.groupId === groupId);
  const changed = index < 0 ? [...chosen, { groupId, choices }] : chosen.with(index, { groupId, choices });
  return changed.filter((entry) => entry.choices.length);
}

/** "inkl." for a choice that costs nothing extra as things stand, else its surcharge. */
export function choicePriceText(
  group: OptionGroup,
  chosen: readonly ChosenGroup[],
  choice: Choice,
): string | undefined {
  const included = includedIn(group);
  const held = chosenIn(group, chosen);
  const isIncluded = isMultipleChoice(group)
    ? held.length + (isAmong(held, choice) ? 0 : 1) <= included
    : included >= 1;
  if (isIncluded) return 'inkl.';
  return choice.priceCents > 0 ? `+${formatChf(choice.priceCents)}` : undefined;
}

/** The choices at what they really cost: of each group the cheapest are included. */
export function pricedOptions(groups: readonly OptionGroup[], chosen: readonly ChosenGroup[]): SelectedOption[] {
  return chosen.flatMap(({ groupId, choices }) => {
    const group = groups.find(({ id }) => id === groupId);
    const included = group ? includedIn(group) : 0;
    return choices
      .toSorted((a, b) => a.priceCents - b.priceCents)
      .map((choice, index) => (index < included ? { ...choice, priceCents: 0 } : choice));
  });
}

/** The required groups that still lack choices. None asks for more than it takes or offers. */
export const lackingGroups = (groups: readonly OptionGroup[], chosen: readonly ChosenGroup[]): OptionGroup[] =>
  groups.filter((group) => {
    const least = Math.min(
      Math.max(1, amountOf(group.minChoices)),
      mostChoices(group) || Number.POSITIVE_INFINITY,
      offeredIn(group).length,
    );
    return group.isRequired && chosenIn(group, chosen).length < least;
  });

/** The choices of a line that is edited, at their full surcharge again. */
export function chosenOptionsOf(
  selectedOptions: readonly SelectedOption[],
  groups: readonly OptionGroup[],
): ChosenGroup[] {
  let chosen: ChosenGroup[] = [];
  for (const option of selectedOptions) {
    const group =
      groups.find(({ id }) => id === option.groupId) ?? groups.find(({ name }) => name === option.groupName);
    if (!group) continue;
    const { optionName } = option;
    const priceCents = offeredIn(group).find((choice) => choice.optionName === optionName)?.priceCents;
    const choice = {
      groupId: group.id,
      groupName: group.name,
      optionName,
      priceCents: priceCents ?? amountOf(option.priceCents),
    };
    const held = isMultipleChoice(group) ? chosenIn(group, chosen) : [];
    chosen = withChoices(chosen, group.id, [...held, choice]);
  }
  return chosen;
}
