/*
 * Plays both ends of a support call: the till in one page, and the assistant's desk in a second
 * page of the same browser context. The test acts on one end and then looks at the other, through
 * ringing, answering, speaking and hanging up. In between it sells an espresso and opens the
 * reports, with the call still running. The desk is opened before the till, so it is already there
 * when the call comes in.
 */
import { expect as hastily, type Page } from '@playwright/test';
import type { OpenShop } from './openShop.ts';
import { test, typePin } from './shop.ts';

const expect = hastily.configure({ timeout: 20_000 });

const browser = JSON.parse(process.env.BROWSER ?? '{}');
/**
 * Chromium then supplies an artificial microphone and grants the request for it without a prompt
 * that nobody could answer here.
 */
const microphone = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'];
// args comes after the spread, so it replaces a list of args given in BROWSER and is not merged
// with it.
test.use({ withMakersModules: true, launchOptions: { ...browser, args: microphone } });

const picture = async (page: Page, name: string) => {
  const { SHOTS } = process.env;
  if (SHOTS) await page.screenshot({ path: `${SHOTS}/support-${name}-${page.viewportSize()?.width}.png` });
};

test('support is called while the register sells on, learns what is on the screen, and hears nobody at a locked one', async ({
  page,
  shop,
}) => {
  test.slow();
  const tuvo = await openAssistant(page, shop);
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  const head = page.getByRole('button', { name: 'Velnora POS 3' });
  await head.click();
  await page.getByRole('button', { name: 'Support anrufen' }).click();
  const card = page.getByRole('region', { name: 'Support anrufen – Tuvo' });
  await picture(page, 'idle');
  // The second click of a double click must not end or disturb the call that the first one began.
  await card.getByRole('button', { name: 'Anrufen' }).dblclick();
  await expect(card).toContainText('Verbindung wird aufgebaut …');
  await expect(tuvo.panel).toContainText('Es klingelt.');
  await tuvo.press('Abheben');
  await expect(card).toContainText('Tuvo hört zu – sprechen Sie einfach.');
  await tuvo.press('Spricht');
  await expect(card).toContainText('Tuvo spricht …');
  await picture(page, 'speaks');

  await card.getByRole('button', { name: 'Verkleinern' }).click();
  await picture(page, 'pill');
  await page.getByRole('button', { name: /^Espresso CHF/ }).click();
  await page.getByRole('button', { name: /^Kassieren CHF/ }).click();
  const payment = page.getByRole('dialog', { name: 'Kassieren' });
  await payment.getByRole('button', { name: 'Passend' }).click();
  await payment.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await page.getByRole('button', { name: 'Ohne Stempel weiter' }).click();
  await page.getByRole('complementary', { name: 'Kassenbon' }).getByRole('button', { name: 'Fertig' }).click();
  await page.getByRole('button', { name: 'Rapporte' }).click();
  await expect(tuvo.panel).toContainText('Anrufer: Sandra Keller (RESTAURANT_OWNER).');
  await expect(tuvo.panel).toContainText('Der Anrufer hat auf der Kasse jetzt den Bereich «Rapporte» geöffnet.');
  // The shrunken call is still counting after the sale, for example 0:42.
  await expect(card).toContainText(/0:\d\d/);

  // Changing the user locks the till. The call has to end at both ends: the desk reads that it was
  // hung up, and the card goes away.
  await page.getByRole('button', { name: 'Benutzer wechseln' }).click();
  await expect(tuvo.panel).toContainText('Aufgelegt.');
  await expect(card).toBeHidden();
});

/** The page on which somebody plays the assistant. */
async function openAssistant(page: Page, { service }: OpenShop) {
  const desk = await page.context().newPage();
  await desk.goto(`${service.url}/demo`);
  const panel = desk.locator('section', { hasText: 'Support (Tuvo)' });
  // The buttons are looked up inside the panel, so one of the same name elsewhere on the desk is
  // not pressed.
  return { panel, press: (name: string) => panel.getByRole('button', { name, exact: true }).click() };
}
