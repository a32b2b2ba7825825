/*
 * Shows a live call in small form with its clock and keys to mute, enlarge and hang up. It takes
 * the call from the same context as the full card, so switching between the two leaves the
 * conversation as it is. Enlarging only clears the minimised mark, whereupon CallInner draws the
 * full card; it also does so once the call is no longer live.
 */
import clsx from 'clsx';
import { Maximize2, Mic, MicOff, PhoneOff } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { IconButton } from '../../ui/IconButton.tsx';
import { callClock } from '../voice/callRules.ts';
import { phaseOf } from '../voice/supportCall.ts';
import { useConversation } from './Conversation.tsx';
import style from './SupportCall.module.css';
import { TuvoPicture } from './TuvoPicture.tsx';

/** The call while somebody needs the screen for something else. */
export function CallPill() {
  const t = useLanguageStore((state) => state.t);
  const call = useConversation();
  const { isMuted } = call;
  return (
    <section className={clsx(style.card, style.pill, isMuted && style.muted)} aria-label={t('tuvo_call_title')}>
      <TuvoPicture speaks={phaseOf(call) === 'speaking'} />
      <span className={style.clock}>{callClock(call.connectedMs)}</span>
      <IconButton
        icon={isMuted ? MicOff : Mic}
        label={t(isMuted ? 'tuvo_call_unmute' : 'tuvo_call_mute')}
        onPress={call.toggleMute}
      />
      <IconButton icon={Maximize2} label={t('tuvo_call_expand')} onPress={() => call.minimise(false)} />
      <IconButton icon={PhoneOff} label={t('tuvo_call_hang_up')} onPress={call.hangUpByUser} />
    </section>
  );
}
