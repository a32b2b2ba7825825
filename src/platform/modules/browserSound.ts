/*
 * Plays alerts and ringtones, one at a time: each start first calls `stopPlaying`, then puts there
 * the way to silence the new sound. Built-in tones are synthesised in one audio context, made at
 * the first need and kept; other addresses go to an audio element.
 */
import type { SoundModule } from './sound.ts';
import { alarm, tones } from './tones.ts';

const BELL_SECONDS = 0.9;
const TONE = 'tone:';

/** The browser's own audio. A page cannot list the device's ringtones, so it has some of its own. */
export function createBrowserSound(): SoundModule {
  let context: AudioContext | undefined;
  let stopPlaying = () => {};

  const resume = () => void context?.resume();

  /** A browser that wants a touch before it plays lets the sound begin with the first one, as soon as the finger lifts. */
  const openContext = (): AudioContext => {
    context ??= new AudioContext();
    if (context.state !== 'running') {
      resume();
      document.addEventListener('pointerup', resume, { once: true, capture: true });
    }
    return context;
  };

  const ring = (bells: typeof alarm, volume: number) => {
    const audio = openContext();
    const loudness = new GainNode(audio, { gain: volume });
    loudness.connect(audio.destination);
    // Every bell is scheduled ahead on the audio clock, `at` seconds from now, so they may
    // overlap.
    for (const { at, hertz } of bells) {
      const start = audio.currentTime + at;
      const fade = new GainNode(audio, { gain: 0.5 });
      fade.gain.setValueAtTime(0.5, start);
      // An exponential ramp cannot reach zero, so it ends at 0.001, just when the oscillator
      // stops.
      fade.gain.exponentialRampToValueAtTime(0.001, start + BELL_SECONDS);
      fade.connect(loudness);
      const tone = new OscillatorNode(audio, { type: 'triangle', frequency: hertz });
      tone.connect(fade);
      tone.start(start);
      tone.stop(start + BELL_SECONDS);
    }
    // Cutting the shared node also silences bells that have yet to start.
    stopPlaying = () => loudness.disconnect();
  };

  return {
    playAlert(volume) {
      stopPlaying();
      ring(alarm, volume);
    },
    playRingtone(address, volume) {
      stopPlaying();
      // The counterpart of `getDeviceRingtones`, which puts "tone:" before each title. An unknown
      // title is tried as an address.
      const tone = address.startsWith(TONE) && tones[address.slice(TONE.length)];
      if (tone) return ring(tone, volume);
      const sound = new Audio(address);
      sound.volume = volume;
      sound.play().catch((error) => console.warn('Ringtone not played:', error));
      stopPlaying = () => sound.pause();
    },
    stopSound: () => stopPlaying(),
    hasMicrophone: async () => {
      const devices = await navigator.mediaDevices.enumerateDevices();
      return devices.some(({ kind }) => kind === 'audioinput');
    },
    getDeviceRingtones: async () => Object.keys(tones).map((title) => ({ title, uri: TONE + title })),
  };
}
