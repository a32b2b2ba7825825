import { messageOf } from './errorMessage.ts';
import { soundModule } from './modules/sound.ts';

/** Undefined where the device cannot tell. */
export async function deviceHasMicrophone(): Promise<boolean | undefined> {
  try {
    const answer = await soundModule.get()?.hasMicrophone?.();
    return typeof answer === 'boolean' ? answer : undefined;
  } catch (error) {
    console.warn('[tuvo] Mikrofon-Prüfung nicht möglich:', messageOf(error));
    return undefined;
  }
}

/** Asks whoever stands at the register. An answer that nobody waits for any more leaves no microphone open either. */
export async function askForMicrophone(): Promise<'allowed' | 'refused' | 'missing'> {
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    for (const track of stream.getTracks()) track.stop();
    return 'allowed';
  } catch (error) {
    return error instanceof Error && error.name === 'NotFoundError' ? 'missing' : 'refused';
  }
}
