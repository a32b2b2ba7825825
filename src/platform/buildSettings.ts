import { buildSettingsOf, type ServiceAddresses } from '../../host/buildSettings.ts';

export type BuildSettings = ReturnType<typeof buildSettingsOf>;

const told = globalThis.document?.getElementById('host-settings')?.textContent;
let settings = buildSettingsOf(told ? JSON.parse(told) : { service: 'https://api.velnora.example' });

/** The host tells the page before it starts; without one they belong to an example. */
export const buildSettings = (): BuildSettings => settings;

/** Gives the register the settings of a service without a page: in tests. */
export function setBuildSettings(from: ServiceAddresses): void {
  settings = buildSettingsOf(from);
}
