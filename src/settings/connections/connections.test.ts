/*
 * Drives the settings store as the tab does, against demo terminals and a demo shop service, and
 * checks what ends up in storage, in the alerts and in the state. Most tests make a fresh store,
 * put values on the device first, then edit, save or run a service. Storage, credentials, alerts
 * and the Nexi listener are shared by the whole module, so what a test changes there has to be put
 * back.
 */
import { afterEach, expect } from 'vitest';
import { signIn as signedIn } from '../../../demo/terminals/cashRecycler.ts';
import { NEXI_ADDRESS } from '../../../demo/terminals/nexiSockets.ts';
import { alert, press, signIn, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { credentials } from '../../platform/credentials.ts';
import { sumUpKit } from '../../platform/modules/sumUp.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { storage } from '../../platform/storage.ts';
import { loadNexiConfig, saveNexiConfig } from '../../terminals/nexi/nexiConfig.ts';
import { getNexiListenerStatus, stopNexiListener } from '../../terminals/nexi/nexiListener.ts';
import { clearNexiLog, nexiLog } from '../../terminals/nexi/nexiLog.ts';
import { nexiPurchase } from '../../terminals/nexi/nexiTerminal.ts';
import { loadCashRecyclerConfig } from '../../terminals/recycler/recyclerConfig.ts';
import { acquireTerminalLock } from '../../terminals/terminalLock.ts';
import { createSettingsStore } from '../settingsStore.ts';
import { nexiLogText } from './nexiLogTools.ts';
import { testCashRecycler } from './recyclerTest.ts';

// Listener, reader kit and alerts live outside the stores the tests make, and would otherwise
// reach into the next test.
afterEach(() => {
  stopNexiListener();
  sumUpKit.register(undefined);
  useNoticeStore.setState({ alerts: [] });
});

const onDevice = (...keys: string[]) => Promise.all(keys.map((key) => storage.get(key)));

test('a save writes what was typed, and nothing over what nobody touched', async ({ service: _ }) => {
  await storage.change({ wordline_terminal_ip: '10.0.0.7', cashrecycler_ip: '10.0.0.9', cashrecycler_enabled: 'true' });
  // The blanks belong to the password: it is expected back unchanged, while the typed user ' kasse
  // ' is expected trimmed.
  await credentials.set('cashrecycler_pass', ' geheim ');
  const settings = createSettingsStore().getState;
  settings().loadTerminals();
  // Typed right after the load was started, without waiting for it, so the save has to bring typed
  // and stored values together. The Worldline address is left alone and must survive.
  settings().editTerminals({ terminalIp: ` ${NEXI_ADDRESS} `, listenPort: '0', worldlinePort: '' });
  settings().editRecycler({ user: ' kasse ' });
  expect(await settings().saveLocalTerminals(true)).toBe(true);
  expect(settings().terminalsDirty).toBe(false);
  const keys = ['wordline_terminal_ip', 'wordline_terminal_port', 'nexi_terminal_ip', 'nexi_listen_port'];
  // The emptied Worldline port comes back as its default 7784, the address loses its blanks, and
  // the listen port is stored as the typed '0'.
  expect(await onDevice(...keys)).toEqual(['10.0.0.7', '7784', NEXI_ADDRESS, '0']);
  const recycler = { enabled: true, host: '10.0.0.9', port: '8080', user: 'kasse', pass: ' geheim ', device: '' };
  expect(await loadCashRecyclerConfig()).toEqual(recycler);
  // A listen port of '0' is stored as it is, but the listener runs on 4102.
  expect(getNexiListenerStatus().port).toBe(4102);

  // Without an address there is no Nexi terminal: the save also stops the listener, and the
  // configuration loads as null.
  settings().editTerminals({ terminalIp: '' });
  await settings().saveLocalTerminals(true);
  expect([getNexiListenerStatus().status, await loadNexiConfig()]).toEqual(['off', null]);
});

test('two new registers never have the same name at a Nexi terminal', async ({ service: _ }) => {
  const { terminals } = createSettingsStore().getState();
  expect(terminals.workstationId).toMatch(/^Velnora-POS-[0-9A-Z]{4}$/);
  // An empty name in storage is filled on loading with the same name a new store shows, so the
  // register does not change its name between the two.
  await saveNexiConfig({ ...terminals, terminalIp: NEXI_ADDRESS, workstationId: '' });
  expect((await loadNexiConfig())?.workstationId).toBe(terminals.workstationId);
});

test('what cannot be read is not written over, and a running payment keeps its terminal', async ({ service: _ }) => {
  await storage.set('wordline_terminal_ip', '10.0.0.7');
  const read = credentials.get;
  // Makes every read of a credential fail, as a locked key store might. The save must then refuse
  // as a whole, as it cannot know what it would replace.
  credentials.get = async () => Promise.reject(new Error('busy'));
  const settings = createSettingsStore().getState;
  settings().loadTerminals();
  settings().editTerminals({ worldlineIp: '10.0.0.8' });
  try {
    expect([await settings().saveLocalTerminals(true), alert()?.text]).toEqual([false, 'Speichern fehlgeschlagen']);
  } finally {
    // Put back even when the expectation fails, or later reads would go on failing.
    credentials.get = read;
  }
  useNoticeStore.setState({ alerts: [] });
  const free = acquireTerminalLock('nexi');
  expect([await settings().saveLocalTerminals(), alert()?.title]).toEqual([false, 'Terminal arbeitet noch']);
  expect([settings().terminalsDirty, ...(await onDevice('wordline_terminal_ip'))]).toEqual([true, '10.0.0.7']);
  free();
  expect(await settings().saveLocalTerminals(true)).toBe(true);
  expect(await onDevice('wordline_terminal_ip')).toEqual(['10.0.0.8']);
});

test('another provider takes over once somebody agrees', async ({ service: _ }) => {
  await storage.set('pos_card_provider', 'sumup');
  const settings = createSettingsStore().getState;
  settings().loadCardProvider();
  // The load has not ended yet, so 'ASK' is still active and no question comes up. The stored
  // 'sumup' arrives later and must not replace the choice.
  settings().activateCardProvider('WORLDLINE');
  // Storing is not awaited by the store, hence the polling.
  await until(async () => expect(await onDevice('pos_card_provider')).toEqual(['WORLDLINE']));
  // Going back to 'ASK' displaces a provider as well, so it is asked about. Cancelling leaves
  // Worldline active.
  settings().activateCardProvider('ASK');
  expect(alert()?.text).toBe('Worldline ist aktiv — zu Bei jeder Zahlung fragen wechseln?');
  press('Abbrechen');
  expect(settings().activeCardProvider).toBe('WORLDLINE');
  settings().activateCardProvider('NEXI');
  press('Wechseln');
  expect(settings().activeCardProvider).toBe('NEXI');
});

test('the terminal is looked after by what is stored, and says how it went', async ({ service: { shop, printer } }) => {
  await signIn(shop);
  const settings = createSettingsStore().getState;
  // Typed but not saved: the service looks in storage, finds no terminal and leaves the result
  // empty.
  settings().editTerminals({ terminalIp: NEXI_ADDRESS });
  await settings().runNexiService('status');
  expect([alert()?.text, settings().nexiResult]).toEqual([expect.stringMatching(/^Nexi-Terminal nicht konf/), '']);
  useNoticeStore.setState({ alerts: [] });
  await storage.set('nexi_terminal_ip', NEXI_ADDRESS);
  const config = await loadNexiConfig();
  if (!config) throw new Error('no terminal');
  // One sale of 450 cents gives the terminal something to repeat and reprint below, where it is
  // read back as CHF 4.50.
  shop.terminals.nexi.reader.guests.push({ card: 'visa' });
  await nexiPurchase(config, 450);

  const asked = async (service: Parameters<ReturnType<typeof settings>['runNexiService']>[0]) => {
    await settings().runNexiService(service);
    return settings().nexiResult;
  };
  expect(await asked('repeat')).toMatch(
    /^✓ RepeatLastMessage\nLetzte Transaktion: CardPayment RequestID \S+ → Success\nRef 70000000001 · visa 1111 · CHF 4.50$/,
  );
  // The reprint itself succeeds. No receipt printer is set up here, so that trouble is added in
  // brackets below the text, and no sheet is printed.
  expect(await asked('reprint')).toMatch(/^✓ Letzten Beleg wiederholen\n.*Total-EFT CHF: 4.50.*\(Kein Kassendrucker/s);
  expect(printer.sheets).toEqual([]);
  expect(await asked('status')).toBe(
    '✓ Terminal erreichbar\nTID 28374651 · App 4.12.3 · 127.0.0.1\nACQ: Visa, Mastercard, PostFinance Card, TWINT',
  );
  expect(await asked('login')).toBe('✓ Login Success');
  // Not awaited yet, as it stays pending until the question is answered. After cancelling, the
  // result is still that of the login before it.
  const closing = asked('closeday');
  await until(() => expect(alert()?.title).toBe('Tagesabschluss Terminal'));
  press('Abbrechen');
  expect(await closing).toBe('✓ Login Success');
});

test('the log goes to support as a whole, or only its end', async ({ service: _ }) => {
  await clearNexiLog();
  expect(await nexiLogText(false)).toBeNull();
  // The filler alone is as long as the short export may be; what the log adds to the entry pushes
  // it over the limit, so the cut really happens.
  nexiLog('CH0', 'x'.repeat(61440));
  const whole = (await nexiLogText(false)) ?? '';
  const [, count] = /— (\d+) Zeichen\n/.exec(whole) ?? [];
  expect(Number(count)).toBeGreaterThan(61440);
  // First line heading, second line the note about the cut, the rest the end of the log. The
  // heading still gives the length of the whole log, not of the part sent.
  const [head = '', cut, ...end] = (await nexiLogText(true))?.split('\n') ?? [];
  expect(head.endsWith(`— ${count} Zeichen (Kurzexport)`)).toBe(true);
  expect([cut, end.join('\n').length]).toEqual(['[… gekürzt, nur die letzten 60 KB …]', 61440]);
});

test('a card reader whose key is refused is signed in with the one of the service', async ({ service: { shop } }) => {
  const keys: string[] = [];
  // A reader kit that refuses the key 'old' and accepts any other, noting each key it was offered.
  sumUpKit.register({
    isLoggedIn: async () => false,
    login: async (key: string) => {
      keys.push(key);
      if (key === 'old') throw new Error('refused');
    },
  } as never);
  await signIn(shop);
  await credentials.set('sumup_api_key', 'old');
  const settings = createSettingsStore().getState;
  await settings().handleSumUpLogin();
  // The device's key is refused and the service has none to offer, so the sign-in ends with a
  // message.
  expect([alert()?.text, settings().sumUpLoggedIn]).toEqual([expect.stringMatching(/^SumUp ist nicht eing/), false]);
  shop.cardProviders.sumUp = { affiliateKey: 'served', accessToken: 'token' };
  await settings().handleSumUpLogin();
  // The first attempt tried 'old' alone; the second tried 'old' again before the served key. A
  // refused key is not skipped the next time.
  expect([keys, settings().sumUpLoggedIn]).toEqual([['old', 'old', 'served'], true]);
});

test('the recycler is tried with what is typed, and nothing of that is saved', async ({ service: { shop } }) => {
  const { recycler } = createSettingsStore().getState();
  const typed = {
    ...recycler,
    host: '127.0.0.1',
    port: String(shop.recyclerPort),
    user: signedIn.user,
    pass: signedIn.password,
    device: signedIn.device,
  };
  const told = async (config: typeof typed) => {
    // Cleared before each try, so that the alert read afterwards belongs to this one.
    useNoticeStore.setState({ alerts: [] });
    await testCashRecycler(config);
    return [alert()?.title, alert()?.text];
  };
  shop.recycler.isOn = true;
  expect(await told(typed)).toEqual(['Verbindung erfolgreich', '']);
  expect(await told({ ...typed, host: '' })).toEqual(['Verbindung fehlgeschlagen', '']);
  // Null means the address was never written, although it was used for the connection.
  expect(await onDevice('cashrecycler_ip')).toEqual([null]);
});
