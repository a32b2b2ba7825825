/*
 * Takes the current alert and toasts from the notice store and draws them. The alert becomes a
 * dialog of its own, while toasts go through a portal into one popover element that `keepLifted`
 * moves into the topmost dialog, so they stay visible there. Answers and run-out times go back to
 * the store, which decides what shows next.
 */
import { useEffect, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { after, now } from '../../platform/clock.ts';
import {
  type OpenToast,
  pressAlertButton,
  removeToast,
  shownAlert,
  shownToasts,
  useNoticeStore,
} from '../../platform/notices.ts';
import { Alert } from './Alert.tsx';
import { keepLifted } from './dialogStack.ts';
import style from './Notices.module.css';
import { Toast } from './Toast.tsx';

const SHORT_MS = 2500;
const LONG_MS = 5000;

/** Draws the alerts and toasts of the whole register, above everything else. Once, at the root. */
export function Notices() {
  const { toasts, isServing } = useNoticeStore();
  const alert = useNoticeStore(shownAlert);
  // Passed as a function, so that the element is made once; the portal needs the same one on each
  // render.
  const [region] = useState(createRegion);
  useLayoutEffect(() => keepLifted(region), [region]);
  const shown = shownToasts({ toasts, isServing });
  // One that others wait for goes sooner.
  const longMs = shown.length < toasts.length ? SHORT_MS : LONG_MS;
  return (
    <>
      {alert && (
        <Alert
          key={alert.id}
          title={alert.title}
          message={alert.text}
          buttons={alert.buttons}
          dismissable={alert.dismissable}
          comesByItself={alert.comesByItself}
          aboutMoney={alert.aboutMoney}
          evidence={alert.evidence}
          cashCents={alert.cashCents}
          onAnswer={(button) => pressAlertButton(alert.id, button)}
        />
      )}
      {createPortal(
        shown.map((toast) => (
          <PassingToast
            key={toast.id}
            toast={toast}
            ms={toast.ms ?? (toast.error ? LONG_MS : toast.long ? longMs : SHORT_MS)}
          />
        )),
        region,
      )}
    </>
  );
}

function createRegion(): HTMLElement {
  const region = document.createElement('div');
  // A manual popover is not closed by Escape or by a tap elsewhere.
  region.popover = 'manual';
  region.role = 'status';
  region.className = style.region ?? '';
  return region;
}

/** Its time counts from when it first shows. */
function PassingToast({ toast: { id, text }, ms }: { toast: OpenToast; ms: number }) {
  // Kept from the first render, so that later renders do not start the time again.
  const [since] = useState(now);
  // When `ms` drops from 5000 to 2500 after 3000 ms in sight, the rest would be -500, so 0 is used
  // and the toast goes at once.
  useEffect(() => after(Math.max(0, since + ms - now()), () => removeToast(id)), [id, ms, since]);
  return <Toast text={text} />;
}
