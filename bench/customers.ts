/*
 * Measures the customer screen in a slow browser with 5,000 companies and 5,000 contacts: a letter
 * typed into the company search, and the drawing of the contacts. `openCustomers` fills the
 * service before the page loads, signs in and leaves the cursor in the search field. `search` has
 * to run first, since `drawing` works on the page that it opened and closes it at the end.
 */
import { type Figure, ONE_FRAME } from './figure.ts';
import { openSlowPage, pressTime, typingTime } from './slowPage.ts';

const MANY = 5_000;

let slow: Awaited<ReturnType<typeof openSlowPage>>;

/** The first of these records, again and again under ids and names of their own. */
const multiply = <Item extends { id: string }>([model]: Item[], name: keyof Item): Item[] =>
  Array.from({ length: MANY }, (_, number) => ({
    ...(model as Item),
    id: `${number}`,
    [name]: `${model?.[name]} ${number}`,
  }));

async function openCustomers(): Promise<void> {
  slow = await openSlowPage();
  const { page, service } = slow;
  service.shop.businessCustomers = multiply(service.shop.businessCustomers, 'companyName');
  service.shop.contacts = multiply(service.shop.contacts, 'lastName');
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  for (const digit of '1111') await page.getByRole('button', { name: digit, exact: true }).click();
  await page.getByRole('button', { name: 'Kunden', exact: true }).click();
  await page.getByText('Hotel Krone Garni 0').waitFor();
  await page.getByRole('textbox', { name: 'Firma suchen' }).click();
}

let word = '';
export const search: Figure = {
  name: 'A letter typed above 5,000 companies, in a slow browser',
  prepare: openCustomers,
  run: () => {
    // Steps through the beginnings of the search word: "k", "kr" and so on up to "krone 49". At
    // its full 8 letters, 8 % 8 + 1 gives 1, and it starts again with "k".
    word = 'krone 49'.slice(0, (word.length % 8) + 1);
    return typingTime(slow.page, word);
  },
  runs: 30,
  limit: ONE_FRAME,
};

export const drawing: Figure = {
  name: 'The first drawing of 5,000 contacts, in a slow browser',
  prepare: async () => {
    // The first visit, with its wait for the contacts, stays out of the measured runs.
    await slow.page.getByRole('tab', { name: 'Privatkunden' }).click();
    await slow.page.getByText('Baumann 0').waitFor();
  },
  run: async () => {
    await slow.page.getByRole('tab', { name: 'Firmenkunden' }).click();
    // The companies are selected now, so the tab that is not selected is that of the contacts, and
    // the timed press draws their list.
    return pressTime(slow.page, '[role="tab"][aria-selected="false"]');
  },
  runs: 20,
  limit: ONE_FRAME,
  finish: () => slow.close(),
};
