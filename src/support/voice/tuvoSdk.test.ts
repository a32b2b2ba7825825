import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const complete = Object.fromEntries(
  ['getState', 'subscribe', 'startSession', 'endSession', 'setMuted', 'sendContextualUpdate', 'getInputVolume'].map(
    (name) => [name, () => {}],
  ),
);

beforeEach(() => {
  vi.resetModules();
  vi.stubGlobal('RTCPeerConnection', class {});
  vi.stubGlobal('VoiceKitModule', complete);
});
afterEach(() => void vi.unstubAllGlobals());

test.each([
  ['is complete', {}, true],
  ['is missing', { VoiceKitModule: undefined }, false],
  ['lacks a function', { VoiceKitModule: { ...complete, endSession: undefined } }, false],
  ['finds no WebRTC', { RTCPeerConnection: undefined }, false],
])('a voice kit that %s', async (_, globals, works) => {
  for (const [name, value] of Object.entries(globals)) vi.stubGlobal(name, value);
  const { loadTuvoSdk } = await import('./tuvoSdk.ts');
  const kit = loadTuvoSdk();
  expect(kit).toBe(works ? complete : null);
  // What comes later counts only after the next start.
  vi.stubGlobal('VoiceKitModule', { ...complete });
  vi.stubGlobal('RTCPeerConnection', class {});
  expect(loadTuvoSdk()).toBe(kit);
});
