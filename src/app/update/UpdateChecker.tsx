/*
 * Shows the update store as one of two dialogs: the offer, or the progress of a running download.
 * Mounting it starts the search for updates and unmounting stops it, whether or not a dialog
 * shows. The buttons only call the store or the updater, and the dialogs change when the store
 * does.
 */
import { RefreshCw } from 'lucide-react';
import { useEffect } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { apkUpdater } from '../../platform/apkUpdater.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { version } from '../../platform/version.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import style from './UpdateChecker.module.css';
import { postponeUpdate, startUpdate, useUpdateStore, watchForUpdates } from './updateStore.ts';

/**
 * Counts 1,048,576 bytes to the megabyte: 50,331,648 bytes give `48.0`.
 */
const megabytes = (bytes: number): string => (bytes / 1_048_576).toFixed(1);

/** Offers a newer version of the register, and shows how far its download is. */
export function UpdateChecker() {
  const t = useLanguageStore((state) => state.t);
  const { offered, visible, download } = useUpdateStore();
  // The function returned by `watchForUpdates` serves as the effect's cleanup. The effect has to
  // stay above the early return, as hooks must run on every render.
  useEffect(watchForUpdates, []);
  // Whoever sells is not held up.
  const isSelling = useCartStore(({ items }) => items.length > 0);
  const isServing = useNoticeStore((state) => state.isServing);
  // This only hides the dialog and leaves the store alone: a running download goes on, and the
  // dialog returns once the cart is empty and nobody is being served.
  if (!visible || !offered || isSelling || isServing) return null;

  if (download) {
    const { received, total } = download;
    // An unknown total is 0 and must not be divided by, so the bar stays at 0 and the text shows
    // only the received amount. With 12 of 48 MB it is 25; the cap covers more bytes arriving than
    // announced.
    const percent = total ? Math.min(100, Math.round((received / total) * 100)) : 0;
    // Only asks for the end. The dialog stays until `downloadAndInstall` clears `download` in the
    // store.
    const cancel = () => apkUpdater.cancelDownload().catch(() => {});
    return (
      <Dialog
        key="update"
        comesByItself
        title={t('update_downloading', { version: offered.version })}
        footer={
          <>
            <Button main onPress={cancel}>
              {t('cancel')}
            </Button>
            <span />
          </>
        }
      >
        <div className={style.state}>
          <progress max={100} value={percent} />
          <p>{total ? `${megabytes(received)} / ${megabytes(total)} MB (${percent}%)` : `${megabytes(received)} MB`}</p>
        </div>
      </Dialog>
    );
  }
  // Same type and key as the dialog above, so React updates the open dialog instead of mounting
  // another when a download starts or ends.
  return (
    <Dialog
      key="update"
      comesByItself
      title={t('update_available')}
      icon={RefreshCw}
      footer={
        <>
          <Button main onPress={postponeUpdate}>
            {t('update_later')}
          </Button>
          <Button kind="primary" main onPress={startUpdate}>
            {t('update_download')}
          </Button>
        </>
      }
    >
      <div className={style.state}>
        <p>
          {t('update_current')}: {version}
        </p>
        <p>
          <strong>
            {t('update_new')}: {offered.version}
            {offered.size && ` (${offered.size})`}
          </strong>
        </p>
      </div>
    </Dialog>
  );
}
