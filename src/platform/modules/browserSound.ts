import type { SoundModule } from './sound.ts';

/** Three rising bells, twice: heard over an oven, and not mistaken for a telephone. */
const bells = [0, 0.16, 0.32, 0.8, 0.96, 1.12].map((at, index) => ({ at, hertz: [784, 988, 1319][index % 3] ?? 0 }));
const BELL_SECONDS = 0.9;

/** The browser's own audio. */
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

  return {
    playAlert(volume) {
      stopPlaying();
      const audio = openContext();
      const loudness = new GainNode(audio, { gain: volume });
      loudness.connect(audio.destination);
      for (const { at, hertz } of bells) {
        const start = audio.currentTime + at;
        const fade = new GainNode(audio, { gain: 0.5 });
        fade.gain.setValueAtTime(0.5, start);
        fade.gain.exponentialRampToValueAtTime(0.001, start + BELL_SECONDS);
        fade.connect(loudness);
        const tone = new OscillatorNode(audio, { type: 'triangle', frequency: hertz });
        tone.connect(fade);
        tone.start(start);
        tone.stop(start + BELL_SECONDS);
      }
      stopPlaying = () => loudness.disconnect();
    },
    playRingtone(address, volume) {
      stopPlaying();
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
  };
}
