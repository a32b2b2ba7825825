import { buildSettingsOf, type ServiceAddresses } from '../../host/buildSettings.ts';
import { toldByHost } from './toldByHost.ts';

export type BuildSettings = ReturnType<typeof buildSettingsOf>;

let settings = buildSettingsOf(toldByHost ?? { service: 'https://api.velnora.example' });

/** The host tells the page before it starts; without one they belong to an example. */
export const buildSettings = (): BuildSettings => settings;

/** Gives the register the settings of a service without a page: in tests. */
export function setBuildSettings(from: ServiceAddresses): void {
  settings = buildSettingsOf(from);
}
