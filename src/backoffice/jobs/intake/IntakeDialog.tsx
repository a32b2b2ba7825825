import clsx from 'clsx';
import { ChevronDown } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Button } from '../../../ui/Button.tsx';
import { Dialog } from '../../../ui/dialogs/Dialog.tsx';
import { Notice } from '../../../ui/Notice.tsx';
import { CustomerPart } from './CustomerPart.tsx';
import style from './IntakeDialog.module.css';
import type { JobIntake } from './jobIntake.ts';

interface Props {
  title: string;
  /** Names the next step. */
  confirm: string;
  intake: JobIntake;
  /** Buttons in the head. */
  actions?: ReactNode;
  /** What is taken in; who brings it stands at the left. */
  children: ReactNode;
}

/** Something is taken in: who at the left, what at the right. */
export function IntakeDialog({ title, confirm, intake, actions, children }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { busy, isUnclear } = useStore(intake.store);
  useStore(intake.customer.store); // whether the form is complete depends on it too
  const content = useRef<HTMLDivElement>(null);
  const hasMore = useMoreBelow(content);
  useEffect(() => intake.open(), [intake]);
  return (
    <Dialog
      title={title}
      size="intake"
      actions={actions}
      onClose={intake.cancel}
      below={
        isUnclear ? (
          <Notice text={t('booking_unclear_hint', { button: confirm })} />
        ) : (
          hasMore && (
            <p className={style.more}>
              <ChevronDown />
              {t('form_scroll_hint')}
              <ChevronDown />
            </p>
          )
        )
      }
      footer={
        <>
          <Button main onPress={intake.cancel}>
            {t('cancel')}
          </Button>
          {/* Dimmed while something is missing, but it can be pressed: then it says what. */}
          <div className={intake.isComplete() ? undefined : style.incomplete}>
            <Button kind="primary" main wide busy={busy} onPress={() => void intake.submit()}>
              {confirm}
            </Button>
          </div>
        </>
      }
    >
      <div ref={content} className={clsx(style.sides, isUnclear && style.sent)} inert={busy || isUnclear}>
        <CustomerPart form={intake.customer} />
        <div className={style.fields}>{children}</div>
      </div>
    </Dialog>
  );
}

/** How much of the end may be out of sight without a word. */
const NEAR_PX = 16;

/** Whether what scrolls around this goes on below what is in sight. */
function useMoreBelow(content: { current: HTMLElement | null }): boolean {
  const [hasMore, setHasMore] = useState(false);
  useEffect(() => {
    const scroller = content.current?.parentElement;
    if (!content.current || !scroller) return;
    const look = () => setHasMore(scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight > NEAR_PX);
    const sizes = new ResizeObserver(look);
    sizes.observe(content.current);
    sizes.observe(scroller);
    scroller.addEventListener('scroll', look, { passive: true });
    return () => {
      sizes.disconnect();
      scroller.removeEventListener('scroll', look);
    };
  }, [content]);
  return hasMore;
}
