/*
 * Draws the support call in its current phase, with a status text, a clock and the keys that fit.
 * State and actions come from the conversation in the context, so the keys below fetch them there
 * instead of through props. While a call is live it can shrink to the pill; in the other phases
 * the full card shows, with a key to start a call.
 */
import clsx from 'clsx';
import { Mic, MicOff, PhoneOff } from 'lucide-react';
import { useEffect } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { appSettings } from '../../platform/modules/appSettings.ts';
import { Button } from '../../ui/Button.tsx';
import { callClock, isLivePhase } from '../voice/callRules.ts';
import { type CallState, phaseOf } from '../voice/supportCall.ts';
import { CallPill } from './CallPill.tsx';
import { CardHeader } from './CardHeader.tsx';
import { useConversation } from './Conversation.tsx';
import style from './SupportCall.module.css';
import { TuvoPicture } from './TuvoPicture.tsx';

interface Props {
  onClose: () => void;
  screen: string;
}

/**
 * Gives a translation key, not a text. There is no default branch, so under strict null checks the
 * compiler reports a phase that is added without a case here.
 */
function statusKey(state: CallState): string {
  switch (phaseOf(state)) {
    case 'preparing':
    case 'connecting':
      return 'tuvo_call_status_connecting';
    case 'speaking':
      return 'tuvo_call_status_speaking';
    case 'listening':
      return 'tuvo_call_status_listening';
    case 'ended':
      // A call cut off by the time limit gets its own text, so that the end is explained.
      return state.endedByMaxDuration ? 'tuvo_call_status_ended_max' : 'tuvo_call_status_ended';
    case 'error':
      return state.errorKey ?? 'tuvo_call_intro';
    case 'idle':
      return 'tuvo_call_intro';
  }
}

/** A permission that nobody can give here is no reason for another message. */
async function openSettings(): Promise<void> {
  try {
    // Where the settings module is absent, nothing happens.
    await appSettings.get()?.open();
  } catch {}
}

/** The card of the support call. The register stays usable beside it. */
export function CallInner({ onClose, screen }: Props) {
  const t = useLanguageStore((state) => state.t);
  const call = useConversation();
  // Taken out of the call because useConversation builds a new object at each render. With the
  // whole call as a dependency, the effect below would run after every render, not just when the
  // screen changes.
  const { showScreen } = call;
  useEffect(() => showScreen(screen), [showScreen, screen]);

  const phase = phaseOf(call);
  const isLive = isLivePhase(phase);
  const isConnected = call.status === 'connected';
  // Stays below the hooks, since React needs the same hooks at each render. The check for a live
  // phase brings the full card back when a minimised call ends or fails, so its status can be
  // read.
  if (isLive && call.isMinimised) return <CallPill />;
  return (
    <section className={style.card} aria-label={t('tuvo_call_title')}>
      <CardHeader onClose={onClose} onMinimise={isLive ? () => call.minimise(true) : undefined} />
      <div className={style.says}>
        <TuvoPicture speaks={phase === 'speaking'} />
        <div>
          <p className={clsx(isLive && style.status, phase === 'error' && style.failed)} role="status">
            {t(statusKey(call))}
          </p>
          {isConnected && <span className={style.clock}>{callClock(call.connectedMs)}</span>}
          {call.settingsLinkShown && appSettings.get() && (
            <Button kind="quiet" onPress={openSettings}>
              {t('tuvo_call_open_settings')}
            </Button>
          )}
        </div>
        {isConnected && call.noSoundHint && (
          <p className={style.unheard} role="status">
            {t('tuvo_call_hint_no_sound')}
          </p>
        )}
      </div>
      {isLive ? <LiveKeys /> : <CallKey />}
      <p className={style.notice}>{t('tuvo_call_ai_notice')}</p>
    </section>
  );
}

/**
 * Muting waits until the call is connected, but hanging up works before that too, so that a call
 * still being set up can be dropped.
 */
function LiveKeys() {
  const t = useLanguageStore((state) => state.t);
  const { status, isMuted, toggleMute, hangUpByUser } = useConversation();
  return (
    <div className={clsx(style.keys, isMuted && style.muted)}>
      <Button icon={isMuted ? MicOff : Mic} disabled={status !== 'connected'} onPress={toggleMute}>
        {t(isMuted ? 'tuvo_call_unmute' : 'tuvo_call_mute')}
      </Button>
      <Button kind="remove" icon={PhoneOff} onPress={hangUpByUser}>
        {t('tuvo_call_hang_up')}
      </Button>
    </div>
  );
}

/**
 * The same action starts the first call and a repeated one; only the label differs. The key shows
 * as busy while the call is being prepared.
 */
function CallKey() {
  const t = useLanguageStore((state) => state.t);
  const call = useConversation();
  const isRepeated = ['ended', 'error'].includes(phaseOf(call));
  return (
    <div className={style.keys}>
      <Button kind="primary" main wide busy={call.isPreparing} onPress={call.startCall}>
        {t(isRepeated ? 'tuvo_call_again' : 'tuvo_call_start')}
      </Button>
    </div>
  );
}
