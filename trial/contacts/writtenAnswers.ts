/*
 * Plays staff who write chat answers and enter companies at the same time on one register. Both
 * loops trust what the loaded lists show before they send, and repeat until each item is found or
 * its sending is confirmed. The flags isSent and isThere carry that progress from round to round,
 * while check ignores them and counts what the shop really holds.
 */
import { several } from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

/** By now everything that was sent has arrived, or is lost. */
const ALL_HAS_ARRIVED_MS = 65_000;

/**
 * Staff answer customers and take in companies, with restless fingers. Whoever starts anew looks first what is there.
 * Each answer and each company is there once, and no answer in another's chat.
 */
export function writtenAnswers(world: World): Story {
  // The position makes each text unique even within one chat, for example "Antwort 0 an chat-2"
  // and "Antwort 1 an chat-2", so check can tell them apart.
  const answers = several(world, 1, 4, () => ({ chat: `chat-${world.between(0, 2)}` })).map(({ chat }, at) => ({
    chat,
    text: `Antwort ${at} an ${chat}`,
    isSent: false,
  }));
  const companies = several(world, 1, 3, () => ({})).map((_, at) => ({ name: `Firma ${at} AG`, isThere: false }));

  async function answer({ register, signedIn, pause }: Till): Promise<void> {
    const visit = register.createChatVisit();
    const leave = visit.open();
    for (let open = answers; open.length; open = answers.filter(({ isSent }) => !isSent)) {
      await signedIn();
      await pause(1000, 20_000);
      const next = open[world.between(0, open.length - 1)];
      const room = visit.rooms.getState().items?.find(({ id }) => id === next?.chat);
      // Until the rooms are loaded and contain this chat, another load is started and the round
      // begins again.
      if (!next || !room) {
        void visit.load();
        continue;
      }
      visit.select(room);
      await pause(1000, 5000);
      const talk = visit.store.getState().selected?.talk;
      const said = talk?.messages.getState().items;
      if (!talk || !said) continue;
      // An earlier try may have arrived without anyone hearing of it, so the messages are searched
      // before the text is sent again.
      next.isSent = said.some(({ message }) => message === next.text);
      if (next.isSent) continue;
      // What is typed already waits for another try, and is sent before anything else.
      const { typed } = talk.writing.getState();
      // If "Antwort 2 an chat-1" is still typed while "Antwort 0 an chat-1" is next, number 2 goes
      // out now and number 0 stays open for a later round.
      const sent = answers.find(({ text }) => text === typed) ?? next;
      talk.type(sent.text);
      const sending = talk.send();
      if (world.chance(0.5)) void talk.send();
      // Leaves without waiting for the outcome; isSent stays false, and a later round settles it
      // from the messages.
      if (world.chance(0.3)) continue;
      await sending;
      // An emptied field counts as sent; text that is still there keeps the answer open.
      sent.isSent = talk.writing.getState().typed === '';
    }
    leave();
  }

  async function takeIn({ register, signedIn, pause }: Till): Promise<void> {
    const visit = register.createCompaniesVisit();
    for (const company of companies)
      while (!company.isThere) {
        await signedIn();
        await visit.loadBusinessCustomers();
        const listed = visit.list.getState().items;
        company.isThere = listed?.some(({ companyName }) => companyName === company.name) ?? false;
        // A list that failed to load proves nothing, so no form is opened on its account.
        if (!listed || company.isThere) {
          await pause(1000, 20_000);
          continue;
        }
        visit.edit();
        visit.store.getState().form?.type('companyName', company.name);
        // Saving is repeated until the form is gone, whether by a successful save or by the cancel
        // below.
        while (visit.store.getState().form) {
          await signedIn();
          const saving = visit.saveBc();
          if (world.chance(0.5)) void visit.saveBc();
          if (world.chance(0.3)) visit.store.getState().form?.type('city', 'Seuzach');
          await saving;
          await pause(0, 5000);
          if (world.chance(0.1)) visit.cancelForm();
        }
        // A save may still be on its way after a cancel. Looking at the list too early would miss
        // it, and the company would be entered twice.
        await pause(ALL_HAS_ARRIVED_MS, 2 * ALL_HAS_ARRIVED_MS);
      }
  }

  return {
    async live(till) {
      // Sendings from before a restart must show in the lists before the first look, or they would
      // be repeated.
      await till.pause(ALL_HAS_ARRIVED_MS, 2 * ALL_HAS_ARRIVED_MS);
      await Promise.all([answer(till), takeIn(till)]);
      till.register.useNoticeStore.setState({ alerts: [] });
    },

    check({ shop }) {
      for (const { chat, text } of answers) {
        // Yields one chat id for each occurrence: a text standing twice in chat-1 gives
        // "chat-1,chat-1", which fails just like a wrong chat or none.
        const places = shop.chats.flatMap(({ id, messages }) =>
          messages.filter(({ message }) => message === text).map(() => id),
        );
        if (places.join() !== chat) throw new Error(`"${text}" stands in: ${places}.`);
      }
      for (const { name } of companies) {
        const entered = shop.businessCustomers.filter(({ companyName }) => companyName === name).length;
        if (entered !== 1) throw new Error(`${name} is there ${entered} times.`);
      }
    },
  };
}
