/*
 * Edits the connection to the cash recycler and offers a test, a save button and links. All fields
 * read and change the one recycler object in the settings store, each handing over just its own
 * key. The test and the links take that same object, so they work with what is typed now rather
 * than with what was last saved.
 */
import type { ComponentProps } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { RecyclerLinks } from '../../terminals/recycler/RecyclerLinks.tsx';
import type { CashRecyclerConfig } from '../../terminals/recycler/recyclerConfig.ts';
import { Field } from '../../ui/fields/Field.tsx';
import { Switch } from '../../ui/fields/Switch.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { Hint } from '../../ui/Hint.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import { useSettings } from '../settingsStore.ts';
import style from './Connections.module.css';
import { testCashRecycler } from './recyclerTest.ts';
import { SaveTerminals } from './SaveTerminals.tsx';

/** How the register reaches its cash recycler. */
export function RecyclerFields() {
  const t = useLanguageStore((state) => state.t);
  const recycler = useSettings((state) => state.recycler);
  const editRecycler = useSettings((state) => state.editRecycler);
  return (
    <>
      <Switch
        label={t('cashrecycler_enabled')}
        checked={recycler.enabled}
        onChange={(enabled) => editRecycler({ enabled })}
      />
      <div className={style.address}>
        <RecyclerField
          label={t('cashrecycler_ip')}
          name="host"
          placeholder={t('example', { value: '192.168.1.26' })}
          keyboard="decimal"
        />
        <RecyclerField label={t('cashrecycler_port')} name="port" placeholder="8080" keyboard="numeric" />
      </div>
      <RecyclerField label={t('cashrecycler_user')} name="user" keyboard="url" />
      <RecyclerField label={t('cashrecycler_password')} name="pass" secret />
      <RecyclerField label={t('cashrecycler_device')} name="device" keyboard="url" />
      <div className={style.two}>
        <WorkButton work={() => testCashRecycler(recycler)}>{t('cashrecycler_test_connection')}</WorkButton>
        <SaveTerminals />
      </div>
      <Hint text={t('card_provider_local_hint')} />
      <div className={style.links}>
        <RecyclerLinks config={recycler} />
      </div>
    </>
  );
}

/**
 * Takes the input's own types for these three props, so a change in TextInput reaches the fields
 * here. Value and change handler are left out because RecyclerField supplies them.
 */
interface FieldProps extends Pick<ComponentProps<typeof TextInput>, 'keyboard' | 'secret' | 'placeholder'> {
  label: string;
  /**
   * The enabled flag is excluded since it belongs to the switch and would not fit a text input.
   */
  name: Exclude<keyof CashRecyclerConfig, 'enabled'>;
}

function RecyclerField({ label, name, ...input }: FieldProps) {
  // Selects a single value, so typing a host does not by itself redraw the user or password field
  // through this subscription.
  const value = useSettings(({ recycler }) => recycler[name]);
  const editRecycler = useSettings((state) => state.editRecycler);
  return (
    <Field label={label}>
      <TextInput {...input} value={value} onChange={(text) => editRecycler({ [name]: text })} />
    </Field>
  );
}
