import { lineGrossCents } from '../orders/lineGross.ts';
import { goodsOfKey, lineKey } from '../orders/lineUnits.ts';
import type { OrderLine } from '../orders/orderRecord.ts';
import { withoutPriceNotes } from '../orders/priceNotes.ts';

/*
 * Two registers change the same ticket. What each has made of a dish holds, whichever of them saves first: a dish that is gone
 * at one is gone, and one that was changed at both has what either changed on it. Where both changed the same thing, the later
 * save counts.
 */

type Lines = readonly OrderLine[];

/** One piece of a line, with its share of what that comes to. */
interface Piece extends Pick<OrderLine, 'note' | 'course'> {
  line: OrderLine;
  cents: number;
}

const unitsOf = ({ quantity }: OrderLine): number => Math.max(1, Math.round(quantity || 1));

function piecesOf(lines: Lines): Piece[] {
  return lines.flatMap((line) => {
    const { note, course } = line;
    const units = unitsOf(line);
    const shareOf = (pieces: number) => Math.round((lineGrossCents(line) * pieces) / units);
    return Array.from({ length: units }, (_, at) => ({ line, note, course, cents: shareOf(at + 1) - shareOf(at) }));
  });
}

/** The pieces as lines again, each with all that it has in a row. */
function linesOf(pieces: readonly Piece[]): OrderLine[] {
  const rows: Piece[][] = [];
  for (const piece of pieces) {
    const last = rows.at(-1)?.[0];
    // What nobody wishes is missing or null.
    const isAlike = (name: 'note' | 'course') => (last?.[name] || null) === (piece[name] || null);
    if (last?.line === piece.line && isAlike('note') && isAlike('course')) rows.at(-1)?.push(piece);
    else rows.push([piece]);
  }
  return rows.flatMap((row) => {
    const [first] = row;
    if (!first) return [];
    const { line, note, course } = first;
    const { id: _, itemDiscount, lineGrossCents: __, lineTaxCents: ___, lineNetCents: ____, ...sent } = line;
    const isWhole = row.length === unitsOf(line);
    // A discount on the whole line says nothing of a part: there it is in the price.
    const discount = isWhole && itemDiscount ? { itemDiscount } : {};
    const lineSubtotalCents = row.reduce((sum, { cents }) => sum + cents, 0);
    return [{ ...sent, ...discount, note, course, quantity: row.length, lineSubtotalCents }];
  });
}

/** The pieces of one list, each with its like in another, by the first of these keys under which there still is one. */
function paired(ones: readonly Piece[], others: readonly Piece[], keys: ((line: OrderLine) => string)[]) {
  const pairs = new Map<Piece, Piece>();
  const taken = new Set<Piece>();
  for (const keyOf of keys) {
    const free = new Map(others.map(({ line }): [string, Piece[]] => [keyOf(line), []]));
    for (const other of others) if (!taken.has(other)) free.get(keyOf(other.line))?.push(other);
    for (const one of ones) {
      const other = pairs.has(one) ? undefined : free.get(keyOf(one.line))?.shift();
      if (!other) continue;
      pairs.set(one, other);
      taken.add(other);
    }
  }
  return pairs;
}

/** The same dish, or else one of the same goods: then it is wanted otherwise by now. */
const AS_IT_BECAME = [lineKey, (line: OrderLine) => goodsOfKey(lineKey(line))];

/** What was chosen, and what it costs. */
const choiceOf = (line: OrderLine): string =>
  JSON.stringify([
    withoutPriceNotes(line.optionsText),
    line.measuredQty || null,
    lineGrossCents(line) / (line.quantity || 1),
  ]);

/** A dish with what was changed on it here and elsewhere. */
function mergedPiece(own: Piece, was: Piece, theirs: Piece): Piece {
  const isChosenElsewhere = choiceOf(own.line) === choiceOf(was.line) && choiceOf(theirs.line) !== choiceOf(was.line);
  const wish = <Name extends 'note' | 'course'>(name: Name) =>
    (own[name] || null) === (was[name] || null) ? theirs[name] : own[name];
  return { ...(isChosenElsewhere ? theirs : own), note: wish('note'), course: wish('course') };
}

/** What a save makes of a ticket as it is now. It began from the ticket as it was `before`. */
export function mergedLines(saved: Lines, before: Lines, now: Lines): OrderLine[] {
  const [own, was, theirs] = [saved, before, now].map(piecesOf) as [Piece[], Piece[], Piece[]];
  const [wasOf, theirsOf] = [paired(own, was, AS_IT_BECAME), paired(was, theirs, AS_IT_BECAME)];
  const known = new Set(theirsOf.values());
  const kept = own.flatMap((piece) => {
    const former = wasOf.get(piece);
    if (!former) return [piece];
    const present = theirsOf.get(former);
    return present ? [mergedPiece(piece, former, present)] : [];
  });
  return linesOf([...kept, ...theirs.filter((piece) => !known.has(piece))]);
}

/** The same for dishes that are wanted alike, at the same price. */
const asWanted = (line: OrderLine): string => lineKey(line) + choiceOf(line);

/** The dishes that a save has changed and that are again as they were `before` it; each as saved, and as it was. */
export function undoneDishes(saved: Lines, before: Lines, now: Lines): [saved: OrderLine[], before: OrderLine[]] {
  const [own, was, present] = [saved, before, now].map(piecesOf) as [Piece[], Piece[], Piece[]];
  const wasOf = paired(own, was, AS_IT_BECAME);
  const kept = paired(own, present, [asWanted]);
  const others = new Set(kept.values());
  const formers = own.flatMap((piece) => (kept.has(piece) ? [] : (wasOf.get(piece) ?? [])));
  const isBack = paired(
    formers,
    present.filter((piece) => !others.has(piece)),
    [asWanted],
  );
  const undone = own.flatMap((piece) => {
    const former = wasOf.get(piece);
    return former && isBack.has(former) ? [[piece, former] as const] : [];
  });
  return [linesOf(undone.map(([piece]) => piece)), linesOf(undone.map(([, former]) => former))];
}

/** What a save would have added to a ticket, and is not on it now that it was paid. */
export function unpaidLines(saved: Lines, before: Lines, paid: Lines): OrderLine[] {
  const addedIn = (lines: Lines) => {
    const pieces = piecesOf(lines);
    const known = paired(pieces, piecesOf(before), AS_IT_BECAME);
    return pieces.filter((piece) => !known.has(piece));
  };
  const added = addedIn(saved);
  const arrived = paired(added, addedIn(paid), [lineKey]);
  return linesOf(added.filter((piece) => !arrived.has(piece)));
}

/** What a save has taken off a ticket, and guests have paid all the same. */
export function paidThoughTakenOff(saved: Lines, before: Lines, paid: Lines): OrderLine[] {
  const [own, was, theirs] = [saved, before, paid].map(piecesOf) as [Piece[], Piece[], Piece[]];
  const kept = new Set(paired(own, was, AS_IT_BECAME).values());
  const present = paired(was, theirs, AS_IT_BECAME);
  return linesOf(was.flatMap((piece) => (kept.has(piece) ? [] : (present.get(piece) ?? []))));
}

/** By how much the dishes of a save were paid at a higher price than they have there. What was chosen anew costs what it costs. */
export function paidBeyondCents(saved: Lines, paid: Lines): number {
  const withoutWish = (line: OrderLine) => lineKey({ ...line, note: null, course: null });
  const pairs = paired(piecesOf(saved), piecesOf(paid), [lineKey, withoutWish]);
  return [...pairs].reduce((sum, [own, theirs]) => sum + theirs.cents - own.cents, 0);
}
