import type { ServiceAddresses } from '../../host/buildSettings.ts';

/** What the host tells a page with the page itself, before any of its code runs; undefined where there is no page. */
export interface ToldByHost extends ServiceAddresses {
  /** The stored theme: whatever it colours need not wait for the connection. */
  themeMode: string | null;
}

const told = globalThis.document?.getElementById('host-settings')?.textContent;

export const toldByHost: ToldByHost | undefined = told ? JSON.parse(told) : undefined;
