/*
 * Covers the ways into a register: PIN, password with a second code, and a phone that confirms a
 * login code, along with the lock that keeps others out. Many tests steer the service through its
 * failures list or read its records directly, to hit moments that the screen alone doesn't show.
 * Requests that are slow, refused or repeated must leave the PIN pad and the lock in a clear
 * state.
 */
import { expect, type Page } from '@playwright/test';
import { test, typePin } from './shop.ts';

/**
 * The button for changing the user stands for a signed-in register here. The assertion is returned
 * as a promise, so callers have to await it.
 */
const signedIn = (page: Page) => expect(page.getByRole('button', { name: 'Benutzer wechseln' })).toBeVisible();

test('staff sign in by PIN, and a wrong one clears the dots', { tag: '@sizes' }, async ({ page, shop }) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Aylin Demir' }).click();
  await typePin(page, '0000');
  await expect(page.getByText('PIN ungültig')).toBeVisible();
  // The picture's label counts the digits typed. It must be back at 0, or the next PIN would be
  // added to the rest of the wrong one.
  await expect(page.getByRole('img', { name: '0 / 4' })).toBeVisible();
  await typePin(page, '3333');
  await signedIn(page);
  await expect.poll(() => shop.service.shop.shifts).toHaveLength(1); // a reload would cut its start off

  await page.reload();
  await signedIn(page);
  await page.getByRole('button', { name: 'Benutzer wechseln' }).click();
  await page.getByRole('button', { name: 'Abmelden' }).click();
  await page.getByRole('button', { name: 'Später' }).click(); // her guests still sit at their tables
  await page.getByRole('button', { name: /^Nur abmelden/ }).click();
  await expect(page.getByRole('button', { name: 'Aylin Demir' })).toBeVisible();
});

test('a sign-in that was cancelled does not open the register later', async ({ page, shop }) => {
  await page.goto('/');
  // Holds back one login answer for a second, which leaves time to cancel while it is under way.
  shop.service.shop.failures = [{ kind: 'slow', path: '/pos/pin/login', ms: 1000, times: 1 }];
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  // Listening starts before the PIN is typed and is awaited later; otherwise the answer could pass
  // unnoticed.
  const answer = page.waitForResponse('**/pos/pin/login');
  await typePin(page, '1111');
  // The entry leaves the list once it is used up, so an empty list proves that the login has
  // reached the service before it is cancelled.
  await expect.poll(() => shop.service.shop.failures).toEqual([]);
  await page.getByRole('button', { name: 'Anderer Benutzer' }).click();
  await answer;
  await page.getByRole('button', { name: 'Aylin Demir' }).click();
  // The late answer has come in by now, and the register still asks for a PIN.
  await expect(page.getByRole('img', { name: '0 / 4' })).toBeVisible();
});

test('a locked register stays locked, whichever window asks for it, by whatever name, also after the host began anew', async ({
  page,
  context,
  browser,
  shop,
}) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Aylin Demir' }).click();
  await typePin(page, '3333');
  await page.getByRole('button', { name: 'Benutzer wechseln' }).click();
  await expect(page.getByText('Mitarbeiter wählen, um die Kasse zu übernehmen')).toBeVisible();
  await shop.restartHost();

  const isLocked = async (other: Page) => {
    await expect(other.getByRole('dialog', { name: 'Kasse ist gesperrt' })).toBeVisible();
    // Whichever name was used to open it, the page must end up at the same address, because
    // browsers keep separate storage for localhost and 127.0.0.1.
    expect(new URL(other.url()).hostname).toBe('127.0.0.1');
  };
  // A new context shares no cookies or storage with the first window, so it can learn of the lock
  // only from the host.
  const privately = await browser.newContext();
  const hidden = await privately.newPage();
  await hidden.goto(shop.url);
  await isLocked(hidden);
  await hidden.goto(shop.url.replace('127.0.0.1', 'localhost'));
  await isLocked(hidden);
  await privately.close();

  const tab = await context.newPage();
  await tab.goto('/');
  await tab.getByRole('dialog', { name: 'Kasse ist gesperrt' }).getByRole('button', { name: 'Noah Favre' }).click();
  // Choosing a name opens nothing yet; the lock falls with the right PIN.
  expect(shop.service.shop.lock.locked).toBe(true);
  await typePin(tab, '4444');
  await expect(tab.getByRole('dialog')).toBeHidden();
  await tab.reload();
  await expect(tab.getByRole('button', { name: 'Benutzer wechseln' })).toBeVisible();
  await expect(tab.getByRole('dialog')).toBeHidden();
});

test('names come as soon as the service is in reach, and a double tap on one types no digit', async ({
  page,
  shop,
}) => {
  // Must come before the page loads, so that its timers run on the test's clock and ten seconds of
  // retrying pass at once.
  await page.clock.install();
  shop.service.shop.failures = [{ kind: 'unreachable' }];
  await page.goto('/');
  await expect(page.getByText('Lade Benutzer...')).toBeVisible();
  shop.service.shop.failures = [];
  await page.clock.runFor(10_000);
  // The second tap lands where the name was a moment ago and the digits may be now.
  await page.getByRole('button', { name: 'Aylin Demir' }).dblclick();
  await expect(page.getByRole('img', { name: '0 / 4' })).toBeVisible();
});

test.describe('a new register', () => {
  test.use({ isNew: true });

  test('is signed in by password and code', async ({ page, shop }) => {
    await page.goto('/');
    await expect(page.getByText('Diese Kasse kennt Ihr Geschäft noch nicht.')).toBeVisible();
    await page.getByRole('button', { name: 'Anmelden', exact: true }).click();
    await expect(page.getByText('Bitte E-Mail und Passwort eingeben')).toBeVisible();
    // The spaces around the address stay in the field for both attempts, and the second one
    // succeeds, so they do no harm. A space after the password does make it wrong.
    await page.getByLabel('E-Mail').fill(' luca@sonnegg.example ');
    await page.getByLabel('Passwort', { exact: true }).fill('gipfeli ');
    await page.keyboard.press('Enter');
    await expect(page.getByText('E-Mail oder Passwort ist falsch.')).toBeVisible();
    await page.getByLabel('Passwort', { exact: true }).fill('gipfeli');
    await page.keyboard.press('Enter');

    const code = page.getByLabel('2FA Code');
    await expect(code).toBeFocused();
    // Read from the service's own records, where the pending code is kept.
    await code.fill(Object.values(shop.service.shop.secondFactors)[0]?.code ?? '');
    await page.getByRole('button', { name: 'Bestätigen' }).click();
    await signedIn(page);
  });

  test('has no code for phones before it knows its location', async ({ page }) => {
    await page.goto('/');
    await page.getByRole('button', { name: 'QR-Login' }).click();
    await expect(page.getByText('Kein Standort gekoppelt')).toBeVisible();
  });
});

test('a phone lets the register in, by the newest code', async ({ page, shop, request }) => {
  const codes = shop.service.shop.loginSessions;
  // Plays the phone by posting to the service directly, with no page involved.
  const letIn = (code = '') => request.post(`${shop.service.url}/login/${code}/noah`);
  await page.goto('/');
  await page.getByRole('button', { name: 'QR-Login' }).click();
  await expect(page.getByText('300s')).toBeVisible();
  await page.getByRole('button', { name: 'Code erneuern' }).click();
  await expect.poll(() => Object.keys(codes)).toHaveLength(2);
  // Keys come in the order they were added, as long as they don't look like whole numbers, so the
  // renewed code is second.
  const [old, newest] = Object.keys(codes);
  await letIn(old);
  // A countdown between 290 and 299 means that the register is still waiting: the replaced code
  // has let nobody in.
  await expect(page.getByText(/^29\ds$/)).toBeVisible();
  await letIn(newest);
  await signedIn(page);
});
