/*
 * Checks which web addresses are derived from the service's address, with and without a separate
 * web address.
 */
import { expect, test } from 'vitest';
import { buildSettingsOf } from './buildSettings.ts';

// "api." counts only right after the scheme, so shop.api stays whole. Where it counts, the owner's
// panel gets https even from an http service.
test.each([
  [
    { service: 'https://api.velnora.example' },
    ['https://owner.velnora.example', 'https://velnora.example', 'velnora.example'],
  ],
  [{ service: 'http://api.local:81' }, ['https://owner.local:81', 'http://local:81', 'local:81']],
  [
    { service: 'https://shop.api.example' },
    ['https://shop.api.example', 'https://shop.api.example', 'shop.api.example'],
  ],
  [
    { service: 'http://127.0.0.1:5100', serviceWeb: 'https://velnora.example' },
    ['http://127.0.0.1:5100', 'http://127.0.0.1:5100', 'velnora.example'],
  ],
])('the web pages of %j', (service, expected) => {
  const { ownerPanel, customerDisplay, webHost } = buildSettingsOf(service);
  expect([ownerPanel, customerDisplay, webHost]).toEqual(expected);
});
