/*
 * Gives a person buttons for the single operations of a card terminal and shows what comes back as
 * a log. The screen creates one test object and hands it to its three cards: Connection and
 * Transactions edit the fields in its store and call its operations, and Log prints the lines. The
 * store's busy flag ties them together by blocking most buttons while an operation is running.
 */
import { X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { after } from '../../platform/clock.ts';
import { isTimAvailable } from '../../terminals/worldline/timTerminal.ts';
import { Button } from '../../ui/Button.tsx';
import { Card } from '../../ui/Card.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { Switch } from '../../ui/fields/Switch.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { createTimTest, type TimTest, typedCents } from './timTestSteps.ts';
import style from './WorldlineTimTestScreen.module.css';

/**
 * Leaves the new line time to be laid out, as the scroll height has to include it.
 */
const SCROLL_AFTER_MS = 50;

interface Props {
  onClose: () => void;
  /** The app's package, which names the folder of the terminal's logs. */
  appPackage?: string;
}

/** Drives each operation of the Worldline terminal by hand, for its certification and for support. Books nothing. */
export function WorldlineTimTestScreen({ onClose, appPackage = 'ruv.arudidezevir' }: Props) {
  const t = useLanguageStore((state) => state.t);
  // Made once per mount, so typed values, connection state and log survive re-rendering; a later
  // appPackage would not reach it.
  const [test] = useState(() => createTimTest(appPackage));
  // Selects busy alone, so typing in a field does not render the whole screen again.
  const busy = useStore(test.store, (state) => state.busy);
  return (
    <div className={style.screen}>
      <header className={style.head}>
        <h1>{t('tim_test_title')}</h1>
        {busy && <Spinner />}
        <IconButton icon={X} label={t('close')} onPress={onClose} />
      </header>
      <div className={style.sides}>
        <div className={style.steps}>
          {!isTimAvailable() && <Notice tone="warning" text={t('tim_test_module_missing')} />}
          <Connection test={test} />
          <Transactions test={test} />
        </div>
        <div className={style.steps}>
          <Log test={test} />
        </div>
      </div>
    </div>
  );
}

/**
 * Holds the settings for the connection and the operations around it. Connect, Status and
 * Disconnect need the terminal module and are disabled without it. Status and Disconnect ignore
 * busy, so they can also be used while another operation is running; Login, Logout and Deactivate
 * have to wait.
 */
function Connection({ test }: { test: TimTest }) {
  const t = useLanguageStore((state) => state.t);
  const { address, port, tipAllowed, dccAllowed, logDir, busy, connected } = useStore(test.store);
  // The store merges what it is given, so each field passes only its own value and leaves the
  // others alone.
  const set = test.store.setState;
  const isMissing = !isTimAvailable();
  return (
    <Card title={t('tim_test_connection')}>
      <div className={style.two}>
        <TextInput
          label={t('tim_test_connection')}
          keyboard="decimal"
          placeholder={t('example', { value: '192.168.1.x' })}
          value={address}
          onChange={(value) => set({ address: value })}
        />
        <TextInput
          label="Port"
          keyboard="numeric"
          placeholder="Port"
          value={port}
          onChange={(value) => set({ port: value })}
        />
      </div>
      <Switch label={t('tim_test_tip_allowed')} checked={tipAllowed} onChange={(on) => set({ tipAllowed: on })} />
      <Switch label={t('tim_test_dcc_allowed')} checked={dccAllowed} onChange={(on) => set({ dccAllowed: on })} />
      <TextInput
        label={t('tim_test_log_dir')}
        placeholder={t('tim_test_log_dir')}
        value={logDir}
        onChange={(value) => set({ logDir: value })}
      />
      <div className={style.two}>
        <Button kind="primary" disabled={busy || isMissing} onPress={test.connect}>
          {connected ? 'Reconnect' : 'Connect'}
        </Button>
        <Button disabled={isMissing} onPress={test.status}>
          Status
        </Button>
        <Button disabled={busy} onPress={test.login}>
          Login
        </Button>
        <Button disabled={busy} onPress={test.logout}>
          Logout
        </Button>
        <Button disabled={busy} onPress={test.deactivate}>
          Deactivate
        </Button>
        <Button disabled={isMissing} onPress={test.disconnect}>
          Disconnect
        </Button>
      </div>
    </Card>
  );
}

/**
 * Holds the amounts and the operations that use them, from a purchase to printing the receipt.
 * Each button waits for busy to end except the one that cancels, which is needed precisely while
 * something is running and asks only for the terminal module.
 */
function Transactions({ test }: { test: TimTest }) {
  const t = useLanguageStore((state) => state.t);
  const { amount, tip, busy, lastReference, lastReceipt } = useStore(test.store);
  const set = test.store.setState;
  // The same conversion serves the hint below the fields, so whoever tests sees the amount in
  // Rappen that the typed text is read as before sending it.
  const tipCents = typedCents(tip);
  // A tip of zero adds nothing: an amount of 1050 then reads "= 1050 Rp. · CHF".
  const withTip = tipCents ? ` ${t('tim_test_incl_tip', { tip: String(tipCents) })}` : '';
  // Only tells whether a receipt is there; the print button does not depend on it and stays usable
  // without one.
  const receipt = t(lastReceipt ? 'tim_test_receipt_ready' : 'tim_test_receipt_none');
  return (
    <Card title={t('tim_test_transactions')}>
      <div className={style.two}>
        <Field label={t('tip_amount_chf')}>
          <TextInput keyboard="decimal" value={amount} onChange={(value) => set({ amount: value })} />
        </Field>
        <Field label={t('tim_test_tip_chf')}>
          <TextInput keyboard="decimal" value={tip} onChange={(value) => set({ tip: value })} />
        </Field>
      </div>
      <p className={style.hint}>{`= ${typedCents(amount)} Rp.${withTip} · CHF`}</p>
      <div className={style.two}>
        <Button kind="primary" disabled={busy} onPress={test.purchase}>
          Purchase
        </Button>
        <Button disabled={busy} onPress={test.credit}>
          Credit
        </Button>
        <Button disabled={busy} onPress={test.reversal}>
          Reversal
        </Button>
        <Button disabled={busy} onPress={test.balance}>
          {t('tim_test_balance')}
        </Button>
        <Button disabled={busy} onPress={test.uploadLogs}>
          {t('tim_test_upload_log')}
        </Button>
        <Button kind="remove" disabled={!isTimAvailable()} onPress={test.cancel}>
          {t('tim_test_cancel_running')}
        </Button>
      </div>
      <Button kind="primary" wide disabled={busy} onPress={test.printReceipt}>
        {t('tim_test_print_receipt')}
      </Button>
      <p className={style.hint}>
        {`${t('tim_test_last_ref')}: ${lastReference || '—'}`}
        <br />
        {`${t('tim_test_receipt_print')}: ${receipt}`}
      </p>
    </Card>
  );
}

/**
 * Shows the collected lines and keeps the newest in sight. The effect depends on log, so it runs
 * when the store holds a new array of lines, not when busy changes. What after returns serves as
 * the effect's cleanup.
 */
function Log({ test }: { test: TimTest }) {
  const t = useLanguageStore((state) => state.t);
  const { log, busy } = useStore(test.store);
  // The scrolling element. It can be null by the time the delayed scroll runs, hence the optional
  // access there.
  const box = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new line scrolls into sight
  useEffect(() => after(SCROLL_AFTER_MS, () => box.current?.scrollTo({ top: box.current.scrollHeight })), [log]);
  return (
    <Card title={t('tim_test_log')}>
      <div ref={box} className={style.log} role="log">
        {log.join('\n')}
      </div>
      <Button disabled={busy} onPress={test.clearLog}>
        {t('tim_test_clear_log')}
      </Button>
    </Card>
  );
}
