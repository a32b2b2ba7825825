import { deviceModule } from './deviceModule.ts';

export interface AppSettingsModule {
  /** Opens the page of the system's settings where the register gets its permissions. No page can do that by itself. */
  open(): unknown;
}

export const appSettings = deviceModule<AppSettingsModule>('AppSettingsModule');
