import { useLanguageStore } from '../../i18n/languageStore.ts';
import { amountOf } from '../../money.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { textOf } from '../../platform/outsideData.ts';
import { pickPhoto } from '../../platform/photoPicker.ts';
import { rememberDrawerSetting } from '../../printing/cashDrawer.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { keepReceiptSettings, type ReceiptSettings, readReceiptSettings } from '../../printing/receiptSettings.ts';
import { api } from '../../service/api.ts';
import { statusOf } from '../../service/apiFailure.ts';
import { failureText } from '../../service/refusalText.ts';
import { currentLocation } from '../../session/authStore.ts';
import { inTurn } from '../inTurn.ts';
import type { Slice } from '../slice.ts';

const LOGO_LIMITS = { maxWidth: 300, maxHeight: 200, quality: 0.7 };

/** The location's receipt settings while somebody works on them; the service gets them whole, once they are saved. */
export interface ReceiptCopy {
  receiptSettings: ReceiptSettings;
  /** Before they are loaded nobody edits or saves them: that would wipe what the location has. */
  receiptState: 'loading' | 'failed' | 'loaded';
  receiptDirty: boolean;
  receiptSaving: boolean;
  /** Shown as the logo. Null: there is none, or it says only that there is one. */
  logoPreviewUri: string | null;
  fetchReceiptSettings: () => Promise<void>;
  editReceipt: (changes: Partial<ReceiptSettings>) => void;
  /** The register locks itself after a while without a touch; it is one of the location's receipt settings. */
  autolockOn: boolean;
  /** Comes back when it is switched on again. */
  lastAutolockSec: number;
  handleAutolockToggle: (on: boolean) => void;
  editAutolock: (text: string) => void;
  /** Answers whether all is saved; a failure is told. Silent: the caller tells of the success. */
  handleReceiptSave: (silent?: boolean) => Promise<boolean>;
  handlePickLogo: () => Promise<void>;
  removeLogo: () => void;
}

const nothingYet: ReceiptSettings = {
  bonHeader: '',
  bonFooter: '',
  logoUrl: '',
  taxInformation: '',
  currencyCode: 'CHF',
  openDrawerOnPrint: false,
  inactivityLockSec: 0,
};

const saveFailureText = (error: unknown): string =>
  statusOf(error) === 413 ? useLanguageStore.getState().t('logo_too_large') : failureText(error);

/** Whether it is on, and after how long; 0 means that it is off. */
const autolockOf = (seconds: number) => ({ autolockOn: seconds > 0, ...(seconds > 0 && { lastAutolockSec: seconds }) });

async function readSettings(): Promise<ReceiptSettings> {
  const settings = readReceiptSettings((await api.get('/pos/receipt-settings')).data);
  if (!settings) throw new Error('no record');
  return settings;
}

export const receiptCopy: Slice<ReceiptCopy> = (set, get) => {
  /** As the service had them when they were shown. */
  let shown = '';
  let edits: Partial<ReceiptSettings> = {};

  const show = (current: ReceiptSettings): void => {
    shown = JSON.stringify(current);
    const receiptSettings = { ...current, ...edits };
    const address = textOf(receiptSettings.logoUrl);
    const logoPreviewUri = address.startsWith('data:') ? null : address || null;
    set({ receiptSettings, logoPreviewUri, ...autolockOf(amountOf(receiptSettings.inactivityLockSec)) });
  };

  const save = async (saved: typeof edits, silent: boolean): Promise<boolean> => {
    if (get().receiptState !== 'loaded') return false;
    const { t } = useLanguageStore.getState();
    set({ receiptSaving: true });
    try {
      // The whole record goes out: what somebody has changed elsewhere since must go out as it is.
      const current = await readSettings();
      if (JSON.stringify(current) !== shown) show(current);
      const sent = { ...current, ...saved };
      await api.put('/pos/receipt-settings', sent);
      PrinterManager.clearLogoCache();
      keepReceiptSettings(sent);
      rememberDrawerSetting(currentLocation(), sent.openDrawerOnPrint === true);
      shown = JSON.stringify(sent);
      // What was edited meanwhile still waits.
      if (edits === saved) {
        edits = {};
        set({ receiptDirty: false });
      }
      if (!silent) showToast(t('receipt_saved'));
      return true;
    } catch (error) {
      showAlert(t('error'), saveFailureText(error));
      return false;
    } finally {
      set({ receiptSaving: false });
    }
  };

  return {
    receiptSettings: nothingYet,
    receiptState: 'loading',
    receiptDirty: false,
    receiptSaving: false,
    logoPreviewUri: null,
    autolockOn: false,
    lastAutolockSec: 300,

    fetchReceiptSettings: () => {
      set({ receiptState: 'loading' });
      return inTurn('receipt', readSettings).then(
        (current) => {
          show(current);
          set({ receiptState: 'loaded' });
        },
        () => set({ receiptState: 'failed' }),
      );
    },

    editReceipt: (changes) => {
      if (get().receiptState !== 'loaded') return;
      edits = { ...edits, ...changes };
      set({ receiptSettings: { ...get().receiptSettings, ...changes }, receiptDirty: true });
    },

    handleReceiptSave: (silent = false) => {
      const saved = edits;
      return inTurn('receipt', () => save(saved, silent));
    },

    handleAutolockToggle: (on) => {
      const { receiptState, receiptSettings, lastAutolockSec, editReceipt } = get();
      if (receiptState !== 'loaded') return;
      const seconds = amountOf(receiptSettings.inactivityLockSec);
      set({ autolockOn: on, lastAutolockSec: seconds || lastAutolockSec });
      editReceipt({ inactivityLockSec: on ? seconds || lastAutolockSec : 0 });
    },
    editAutolock: (text) => {
      const inactivityLockSec = Number.parseInt(text, 10) || 0;
      if (inactivityLockSec > 0) set({ lastAutolockSec: inactivityLockSec });
      get().editReceipt({ inactivityLockSec });
    },

    handlePickLogo: async () => {
      try {
        const logoUrl = await pickPhoto(LOGO_LIMITS);
        if (!logoUrl) return;
        get().editReceipt({ logoUrl });
        set({ logoPreviewUri: logoUrl });
      } catch {
        const { t } = useLanguageStore.getState();
        showAlert(t('error'), t('image_load_failed'));
      }
    },

    removeLogo: () => {
      get().editReceipt({ logoUrl: '' });
      set({ logoPreviewUri: null });
    },
  };
};
