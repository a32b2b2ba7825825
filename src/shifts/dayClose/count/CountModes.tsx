/*
 * Offers the ways to count as buttons that each open their own dialog, and marks the one in use.
 * The texts per mode are shared with the balance and the count dialog.
 */
import clsx from 'clsx';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Button } from '../../../ui/Button.tsx';
import { useDayClose } from '../useDayClose.ts';
import { isTakeoverBlocked } from '../visit/recyclerTakeover.ts';
import type { CountMode } from '../zCloseRules.ts';
import style from './CountModes.module.css';

/**
 * The Record type demands a text for each CountMode, so a new mode does not compile without one.
 */
export const MODE_TEXTS: Readonly<Record<CountMode, string>> = {
  count: 'close_mode_count',
  amount: 'dayclose_mode_amount',
  manual: 'close_mode_manual',
};

/** Three ways to count. The first is the next step, as long as nothing is counted. */
export function CountModes() {
  const t = useLanguageStore((state) => state.t);
  const { countMode, openCountModal, openAmountModal, openManualModal } = useDayClose((state) => state);
  // With a recycler whose income can be taken over, the takeover is the next step and no button
  // here is primary; once it is blocked, counting comes first again.
  const isNextStep = useDayClose(
    (state) => !state.countMode && !state.statusLocked && !(state.recyclerConfig && !isTakeoverBlocked(state)),
  );
  const modes = [
    ['count', openCountModal],
    ['amount', openAmountModal],
    ['manual', openManualModal],
  ] as const;
  return (
    <div className={style.modes}>
      {modes.map(([mode, open]) => {
        const kind = isNextStep && mode === 'count' ? 'primary' : 'secondary';
        return (
          <div key={mode} className={clsx(kind === 'secondary' && style.choice, mode === countMode && style.chosen)}>
            <Button kind={kind} onPress={open}>
              {t(MODE_TEXTS[mode])}
            </Button>
          </div>
        );
      })}
    </div>
  );
}
