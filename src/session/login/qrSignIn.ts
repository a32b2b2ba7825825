/*
 * Runs one sign-in by phone: it reads the location, asks the service for a code, counts its
 * seconds down and waits on an event channel for the account. Progress and failures go through one
 * reporting function that merges them into a single state. The returned function ends it all and
 * silences later reports, so each start needs its stop.
 */
import type { Socket } from 'socket.io-client';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { every, type Stop } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { api } from '../../service/api.ts';
import { openEventChannel } from '../../service/eventChannel.ts';
import { failureText } from '../../service/refusalText.ts';
import { useAuthStore } from '../authStore.ts';
import type { SignedInUser } from '../signedInUser.ts';

export interface QrSignIn {
  /** What the phone opens; none until the service has given it. */
  url: string;
  secondsLeft: number;
  error: string;
}

/**
 * Also stands in for a lifetime of 0, not just for a missing one.
 */
const DEFAULT_SECONDS = 300;

/** Asks the service for a code and signs in whoever lets this register in by phone, until the answer is called. */
export function startQrSignIn(report: (state: QrSignIn) => void): Stop {
  const text = (key: string) => useLanguageStore.getState().t(key);
  let state: QrSignIn = { url: '', secondsLeft: 0, error: '' };
  let channel: Socket | undefined;
  let stopCountdown: Stop | undefined;
  let stopped = false;
  const change = (part: Partial<QrSignIn>) => {
    if (stopped) return;
    state = { ...state, ...part };
    report(state);
  };

  const run = async () => {
    // A storage that fails is treated like one without a location: the user reads that the
    // location is missing, and no code is asked for.
    const locationId = await storage.get('pos_locationId').catch(() => null);
    if (!locationId) return change({ error: text('qr_no_location') });
    const { data } = await api.post<{ token?: string; url?: string; expiresIn?: number }>('/pos/login-session', {
      locationId,
    });
    // The stop may have come during the request. Going on would open a channel and a countdown
    // after the cleanup had already run, and nothing would end them.
    if (stopped) return;
    change({ url: data.url ?? '', secondsLeft: data.expiresIn || DEFAULT_SECONDS });
    if (data.token) channel = joinRoom(data.token);
    stopCountdown = every(1000, () => {
      // The new state is in place as soon as change returns, so the next line sees it: from 1 it
      // goes to 0, and the countdown ends. The channel stays open.
      change({ secondsLeft: Math.max(0, state.secondsLeft - 1) });
      if (!state.secondsLeft) stopCountdown?.();
    });
  };
  change({});
  run().catch((error) => change({ error: failureText(error, 'login_error') }));
  return () => {
    // Set first, so that nothing set off by the steps below can still report.
    stopped = true;
    stopCountdown?.();
    channel?.disconnect();
    useAuthStore.getState().cancelSignIn();
  };
}

/** Waits in the code's room for the account that the phone sends. */
function joinRoom(token: string): Socket {
  const channel = openEventChannel('/public');
  // Joining on each connect, not once, matters after a lost connection: the socket comes back as a
  // new one that is in no room.
  channel.on('connect', () => channel.emit('pos-login:join', token));
  channel.on('pos-login:authorized', (account?: { token?: string; user?: SignedInUser }) => {
    if (account?.token && account.user) useAuthStore.getState().loginWithToken(account.token, account.user);
  });
  return channel;
}
