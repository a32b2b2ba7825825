import { pushMessaging } from '../platform/modules/pushMessaging.ts';
import { api } from './api.ts';

/** Tells the service how to reach this device by push message. Never fails: the register does without. */
export async function initFirebasePush(): Promise<void> {
  const client = pushMessaging.get();
  if (!client) return console.warn('Firebase not configured — push notifications disabled');
  try {
    if (!['authorized', 'provisional'].includes(await client.requestPermission()))
      return console.warn('Push notification permission not granted');
    const token = await client.getToken();
    if (token) await registerToken(token);
    client.onTokenRefresh((refreshed) => void registerToken(refreshed));
    client.setBackgroundMessageHandler(({ notification }) =>
      console.log('Background push received:', notification?.title),
    );
    client.onMessage(() => {});
    console.log('Push messaging initialised');
  } catch (error) {
    console.error('Firebase push init error:', error);
  }
}

async function registerToken(token: string): Promise<void> {
  try {
    await api.post('/pos/fcm-token', { token });
  } catch (error) {
    console.error('Failed to register FCM token:', error);
  }
}
