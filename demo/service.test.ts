import axios, { type AxiosInstance } from 'axios';
import { io } from 'socket.io-client';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startDemoService } from './service.ts';

let service: Awaited<ReturnType<typeof startDemoService>>;
let register: AxiosInstance;
beforeAll(async () => {
  service = await startDemoService();
  register = axios.create({ baseURL: service.url, validateStatus: () => true });
  const { data } = await register.post('/pos/pin/login', { userId: 'sandra', pin: '1111' });
  register.defaults.headers.common.Authorization = `Bearer ${data.token}`;
});
afterAll(() => service.close());

test('nobody gets in without a valid session', async () => {
  const refused = await axios.get(`${service.url}/pos/menu`, { validateStatus: () => true });
  expect([refused.status, refused.data]).toEqual([401, { error: 'unauthorized' }]);
  const events = io(service.url, { transports: ['websocket'], auth: { token: 'made up' }, reconnection: false });
  await expect(
    new Promise((connected, failed) => events.on('connect', () => connected(0)).on('connect_error', failed)),
  ).rejects.toThrow('unauthorized');
});
