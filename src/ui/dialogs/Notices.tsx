import { useEffect, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { after } from '../../platform/clock.ts';
import { type OpenToast, pressAlertButton, removeToast, shownAlert, useNoticeStore } from '../../platform/notices.ts';
import { Alert } from './Alert.tsx';
import { keepLifted } from './dialogStack.ts';
import style from './Notices.module.css';
import { Toast } from './Toast.tsx';

const SHORT_MS = 2500;
const LONG_MS = 5000;

/** Draws the alerts and toasts of the whole register, above everything else. Once, at the root. */
export function Notices() {
  const toasts = useNoticeStore((state) => state.toasts);
  const alert = useNoticeStore(shownAlert);
  const [region] = useState(createRegion);
  useLayoutEffect(() => keepLifted(region), [region]);
  // One long toast at a time: two would cover the products. One that others wait for goes sooner.
  const [long, ...waiting] = toasts.filter((toast) => toast.long);
  return (
    <>
      {alert && (
        <Alert
          key={alert.id}
          title={alert.title}
          message={alert.text}
          buttons={alert.buttons}
          dismissable={alert.dismissable}
          onAnswer={(button) => pressAlertButton(alert.id, button)}
        />
      )}
      {createPortal(
        <>
          <div className={style.top}>
            {long && <PassingToast key={long.id} toast={long} ms={waiting.length ? SHORT_MS : LONG_MS} />}
          </div>
          <div className={style.bottom}>
            {toasts.map((toast) => !toast.long && <PassingToast key={toast.id} toast={toast} ms={SHORT_MS} />)}
          </div>
        </>,
        region,
      )}
    </>
  );
}

function createRegion(): HTMLElement {
  const region = document.createElement('div');
  region.popover = 'manual';
  region.role = 'status';
  region.className = style.region ?? '';
  return region;
}

function PassingToast({ toast: { id, text, long }, ms }: { toast: OpenToast; ms: number }) {
  useEffect(() => after(ms, () => removeToast(id)), [id, ms]);
  return <Toast text={text} long={long} onPress={() => removeToast(id)} />;
}
