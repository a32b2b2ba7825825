import { filledText, recordsOf, textOf } from '../../../platform/outsideData.ts';
import { api } from '../../../service/api.ts';
import { deleteRecord, newRecord } from '../../../service/newRecord.ts';
import { isSince } from '../../../service/openChoices.ts';

const PATH = '/pos/promotions';

export const pathOfPromotion = (id: string): string => `${PATH}/${encodeURIComponent(id)}`;

/**
 * Creates the promotion of one form, once, however often it is sent. A promotion cannot be changed: one that was carried
 * out as it stood in the form before makes way for the new one.
 */
export function newPromotion() {
  const added = newRecord<{ name?: string }>(PATH, async ({ name }, wish) =>
    recordsOf((await api.get(PATH)).data).find((each) => each.name === name && isSince(textOf(each.createdAt), wish)),
  );
  let outdated: string | undefined;
  return async function create(body: object): Promise<void> {
    if (outdated) await deleteRecord(outdated);
    outdated = undefined;
    const { stored, isAsAsked } = await added.create(body);
    const id = filledText(stored.id);
    if (isAsAsked || !id) return;
    outdated = pathOfPromotion(id);
    await create(body);
  };
}
