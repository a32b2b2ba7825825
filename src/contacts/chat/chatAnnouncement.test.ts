/*
 * Runs one table of polls through chatAnnouncement and compares the whole result: the sum of
 * unread messages, whether that sum has risen, and the name on the latest unread chat.
 */
import { expect, test } from 'vitest';
import { chatAnnouncement } from './chatAnnouncement.ts';

const chat = (unreadCount: unknown, lastMessageAt?: unknown, name?: unknown) => ({
  unreadCount,
  lastMessageAt,
  customer: { name },
});

// A row holds its title, the total before, what the poll brought and the announcement. In 'the
// latest is named', 1 and '2' add up to 3, which is more than 1; the later date picks ' B ',
// trimmed to 'B'.
test.each([
  [
    'nothing is unread',
    0,
    [chat(0), chat(0.5), chat(-1), chat('viel')],
    { totalUnread: 0, isNew: false, senderName: null },
  ],
  [
    'the latest is named',
    1,
    [chat(1, '2026-03-07', 'A'), chat('2', '2026-03-08', ' B ')],
    { totalUnread: 3, isNew: true, senderName: 'B' },
  ],
  [
    'the latest has no name',
    0,
    [chat(1, '2026-03-07', 'A'), chat(1, '2026-03-08')],
    { totalUnread: 2, isNew: true, senderName: null },
  ],
  ['some were read', 3, [chat(2, undefined, 'A')], { totalUnread: 2, isNew: false, senderName: 'A' }],
  [
    'one cannot be read',
    Number.NaN,
    [null, chat(1, 5, 'A'), { unreadCount: 1, customer: 7 }],
    { totalUnread: 2, isNew: true, senderName: 'A' },
  ],
  ['no list', 'x', { error: 'x' }, { totalUnread: 0, isNew: false, senderName: null }],
])('%s', (_case, before, chats, announcement) => {
  expect(chatAnnouncement(before, chats)).toEqual(announcement);
});
