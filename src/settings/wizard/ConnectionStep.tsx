/*
 * Offers the ways in which a printer can be connected and hands the tapped one to the wizard's
 * onChooseConnection. It does not change the step itself: that action starts a search or goes
 * straight to the configuration, and the dialog follows the store.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { Button } from '../../ui/Button.tsx';
import frame from '../printers/PrinterDialog.module.css';
import { TypeIcon } from '../printers/TypeIcon.tsx';
import style from './AddPrinterWizard.module.css';
import type { PrinterWizard } from './printerWizard.ts';

/**
 * The order of the buttons; each key picks the icon and both texts. Entering an address by hand is
 * no entry here, as it has its own button in the foot.
 */
const CONNECTIONS = ['network', 'bluetooth', 'usb', 'sunmi'] as const;

export function ConnectionStep({ wizard: { onChooseConnection } }: { wizard: PrinterWizard }) {
  const t = useLanguageStore((state) => state.t);
  // Without this flag the list leaves out sunmi, so three ways remain instead of four.
  const hasBuiltin = usePrinterStore(({ isSunmiDevice }) => isSunmiDevice);
  return (
    <>
      <div className={style.body}>
        <h3>{t('printer_step1_title')}</h3>
        <p className={style.muted}>{t('printer_step1_hint')}</p>
        <div className={style.ways}>
          {CONNECTIONS.filter((type) => type !== 'sunmi' || hasBuiltin).map((type) => (
            <button key={type} type="button" onClick={() => void onChooseConnection(type)}>
              <TypeIcon type={type} />
              <span>
                <strong>{t(`printer_conn_${type}`)}</strong>
                <small>{t(`printer_conn_${type}_hint`)}</small>
              </span>
            </button>
          ))}
        </div>
      </div>
      <footer className={frame.foot}>
        <Button kind="quiet" main wide onPress={() => void onChooseConnection('manual')}>
          {t('printer_conn_manual')}
        </Button>
      </footer>
    </>
  );
}
