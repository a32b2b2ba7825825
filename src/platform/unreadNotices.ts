import { showOnce } from './notices.ts';
import { fieldsOf, filledText, textOf } from './outsideData.ts';
import { storedList } from './storedValues.ts';
import { surely } from './surely.ts';

/*
 * What the service says only once, above all that a guest gets money back: it stays on the device until somebody has read it,
 * and a register that ended before tells it again.
 */

interface Unread {
  /** It is told once, however often it is learned. */
  subject: string;
  title: string;
  text: string;
}

const unread = storedList('unread_notices_v1', (value): Unread | undefined => {
  const { subject, title, text } = fieldsOf(value);
  return filledText(subject) && filledText(text)
    ? { subject: textOf(subject), title: textOf(title), text: textOf(text) }
    : undefined;
});

const without = (notices: Unread[], subject: string) => notices.filter((each) => each.subject !== subject);

const readHere = new Set<string>();

function show({ subject, title, text }: Unread, ofOtherGuest = true): void {
  const read = () => {
    readHere.add(subject);
    void unread.change((notices) => without(notices, subject));
  };
  showOnce(subject, title, text, read, { ofOtherGuest });
}

/** Names in a title what the notice is about, for whoever has not just seen that. */
export const titleWith = (title: string, about: string): string => [title, about].filter(Boolean).join(' · ');

export interface NoticeOf {
  /** The guest before the cashier: it is told at once. What is said of another one waits until he is served. */
  guestHere?: boolean;
  /** Names it after a restart, when nobody sees any more what it is about. */
  about?: string;
}

/**
 * Tells what was learned `from` a write or the like. The answer says whether it is on disk: before that, what it was learned
 * from must not leave there.
 */
export function tellUntilRead(
  from: string,
  title: string,
  text: string,
  { guestHere = false, about = '' }: NoticeOf = {},
): Promise<boolean> {
  const notice = { subject: `${from} ${text}`, title, text };
  if (readHere.has(notice.subject)) return Promise.resolve(true);
  const isKept = unread.change((notices) => [
    ...without(notices, notice.subject),
    { ...notice, title: titleWith(title, about) },
  ]);
  show(notice, !guestHere);
  return isKept;
}

/** Tells what nobody has read before the register ended. */
export async function tellUnread(): Promise<void> {
  for (const notice of await surely(unread.read)) show(notice);
}
