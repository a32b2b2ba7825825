import { deviceModule } from './deviceModule.ts';

/** The maker's push client (Firebase Cloud Messaging). */
export interface PushMessagingModule {
  /** "authorized" and "provisional" are permissions; any other answer is none. */
  requestPermission(): Promise<string>;
  getToken(): Promise<string | null>;
  onTokenRefresh(handler: (token: string) => void): void;
  setBackgroundMessageHandler(handler: (message: { notification?: { title?: string } }) => void): void;
  onMessage(handler: () => void): void;
}

export const pushMessaging = deviceModule<PushMessagingModule>('PushMessagingModule');
