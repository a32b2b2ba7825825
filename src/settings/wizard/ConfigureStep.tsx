/*
 * Shows the last step, where the printer gets its label, its roles and its categories, is tested
 * and then saved. Each field writes straight into the wizard's store, and the test and save
 * buttons call handleTest and handleSave, which build the printer from those fields. testState
 * links the two buttons: saving opens only after a test page went through.
 */
import { CircleCheck } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { ErrorText } from '../../ui/ErrorText.tsx';
import { Chips } from '../../ui/fields/Chips.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { CategoryField } from '../printers/CategoryField.tsx';
import frame from '../printers/PrinterDialog.module.css';
import { PrinterSummary } from '../printers/PrinterSummary.tsx';
import type { PrinterCategory } from '../printers/printerCategories.ts';
import style from './AddPrinterWizard.module.css';
import type { PrinterWizard } from './printerWizard.ts';

interface Props {
  wizard: PrinterWizard;
  categories: PrinterCategory[];
}

/**
 * The order of the chips; each key also completes a translation key, as kitchen does in
 * printer_role_kitchen.
 */
const ROLES = ['receipt', 'kitchen', 'bar'] as const;

export function ConfigureStep({ wizard, categories }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { candidate, choice, roles, testState } = wizard;
  // The candidate is null until a connection or a found printer has been chosen, and
  // PrinterSummary needs one.
  if (!candidate) return null;
  // Categories matter only to these two roles. Taking both away hides the field but leaves
  // wizard.categoryIds as it was, so the choice is there again when a role comes back.
  const printsForKitchen = roles.includes('kitchen') || roles.includes('bar');
  // Turns the emphasis round: before a good test the test button is primary and saving is
  // disabled, afterwards saving is primary and testing stays possible.
  const tested = testState === 'ok';
  // Only a manual choice has address fields; a found or built-in printer already has its address
  // and is just summed up. With the roles ['kitchen'] and no chosen category the notice appears,
  // with ['receipt'] alone it does not, and it never blocks saving. The foot shows one of three
  // things: success, the error of the test, or the hint, which also stays while a test is running.
  return (
    <>
      <div className={frame.pair}>
        <div>
          <h3>{t('printer_step3_title')}</h3>
          {choice === 'manual' ? (
            <div className={style.address}>
              <Field label={t('printer_ip_address')} error={wizard.ipError}>
                <TextInput
                  value={wizard.ipText}
                  placeholder={t('example', { value: '192.168.1.93' })}
                  keyboard="decimal"
                  onChange={wizard.typeIp}
                />
              </Field>
              <Field label={t('printer_port')} error={wizard.portError}>
                <TextInput value={wizard.portText} placeholder="9100" keyboard="numeric" onChange={wizard.typePort} />
              </Field>
            </div>
          ) : (
            <PrinterSummary printer={candidate} />
          )}
          <Field label={t('printer_label_name')}>
            <TextInput
              value={wizard.labelText}
              placeholder={t('printer_label_placeholder')}
              onChange={wizard.setLabelText}
            />
          </Field>
          <Field label={t('printer_role_title')} hint={t('printer_role_hint')}>
            <Chips
              items={ROLES.map((key) => ({ key, label: t(`printer_role_${key}`) }))}
              value={roles}
              onChange={wizard.toggleRole}
            />
          </Field>
        </div>
        <div>
          {printsForKitchen && categories.length > 0 && (
            <CategoryField categories={categories} chosen={wizard.categoryIds} onToggle={wizard.toggleCategory} />
          )}
          {printsForKitchen && wizard.categoryIds.length === 0 && <Notice text={t('printer_no_categories')} />}
        </div>
      </div>
      <footer className={frame.foot}>
        <div className={style.outcome}>
          {tested && (
            <p className={style.success} role="status">
              <CircleCheck />
              {t('printer_test_ok')}
            </p>
          )}
          {testState === 'fail' && <ErrorText text={wizard.testError} />}
          {!tested && testState !== 'fail' && (
            <p>
              <strong>{t('printer_test_connection')}</strong>
              {t('printer_save_hint')}
            </p>
          )}
        </div>
        <Button
          kind={tested ? 'secondary' : 'primary'}
          main
          busy={testState === 'running'}
          onPress={() => void wizard.handleTest()}
        >
          {t(testState === 'running' ? 'printer_testing' : 'printer_test_now')}
        </Button>
        <Button kind={tested ? 'primary' : 'secondary'} main disabled={!tested} onPress={wizard.handleSave}>
          {t('save')}
        </Button>
      </footer>
    </>
  );
}
