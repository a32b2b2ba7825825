import { expect, test } from 'vitest';
import { ApiFailure } from '../../service/apiFailure.ts';
import { issueSoldGiftCardCode } from './giftCardCode.ts';
import type { CardCode } from './soldCards.ts';

const refused = (status: number, error: string) =>
  new ApiFailure(error, { response: { status, statusText: '', headers: {}, data: { error } } });
const taken = refused(409, 'code_exists');
const unsold = refused(409, 'giftcard_requires_paid_sale');
const silence = new ApiFailure('', { code: 'ERR_NETWORK' });
const made = { voucher: { code: 'made' } };

test.each<[name: string, answers: unknown[], seen: object, before?: CardCode]>([
  ['a new code at once for one that is taken', [taken, made], { codes: 'A B', waits: [], created: 'made' }],
  ['a lost answer: the code was made', [silence, taken], { codes: 'A A', waits: [700], created: 'A' }],
  ['an answer without voucher', [{}, {}, made], { codes: 'A A A', waits: [700, 1400], created: 'made' }],
  ['no answer at all', [silence, silence, silence], { waits: [700, 1400], code: 'A', sent: true }],
  ['three taken codes', [taken, taken, taken], { codes: 'A B C', waits: [], code: 'D', sent: false }],
  ['a refused sale is no taken code', [unsold], { codes: 'A', waits: [], code: 'A', sent: true }],
  ['sent by an earlier run', [taken], { codes: 'X', created: 'X' }, { code: 'X', sent: true }],
  ['never sent by it', [taken, made], { codes: 'X A', created: 'made' }, { code: 'X', sent: false }],
])('%s', async (_, answers, seen, before) => {
  const letters = ['A', 'B', 'C', 'D'];
  const codes: string[] = [];
  const waits: number[] = [];
  const kept = new Map<string, boolean>();
  const roll = () => letters.shift() ?? '';
  const { created, code, sent } = await issueSoldGiftCardCode(
    {
      roll,
      sleep: async (ms) => waits.push(ms),
      keep: async (_old, card) => !!kept.set(card.code, card.sent),
      post: async (body) => {
        const sentCode = String((body as { code: string }).code);
        // It was noted before the service hears of it.
        if (!before?.sent) expect(kept.get(sentCode)).toBe(true);
        codes.push(sentCode);
        const answer = answers.shift();
        if (answer instanceof Error) throw answer;
        return answer;
      },
    },
    { value: 5000, description: 'Verkauft' },
    before ?? { code: roll(), sent: false },
  );
  expect({ codes: codes.join(' '), waits, created: created?.code, code, sent }).toMatchObject(seen);
});
