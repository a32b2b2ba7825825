import { expect } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import type { AnnouncedService } from '../platform/dnsSd.ts';
import { host, useHostFunctions } from '../platform/host.ts';
import { deriveSubnet24FromIp, discoverViaMdns, sweepScan } from './printerDiscovery.ts';

test('printers that announce themselves are found', async ({ service: _ }) => {
  const theirs = {
    id: 'mdns_127.0.0.12:9100',
    type: 'network',
    name: 'TM-T20IV',
    address: '127.0.0.12:9100',
    vendor: 'EPSON',
    model: 'TM-T20IV',
  };
  const found = expect.poll(() => discoverViaMdns(1000), { timeout: 10_000 });
  await found.toEqual([expect.anything(), theirs, expect.anything()]);
});

test.for<[string, Partial<AnnouncedService>, object | undefined]>([
  ['its web port prints nothing', { port: 80 }, { address: '10.0.0.9:9100', name: 'Bon' }],
  ['another port stays', { port: 631 }, { address: '10.0.0.9:631' }],
  ['the name tells the maker', { name: 'TM EPSON 30' }, { vendor: 'Epson', model: 'TM EPSON 30' }],
  [
    'what it says about itself goes before',
    { name: 'Epson', txt: { ty: 'Star', product: 'mC' } },
    { vendor: 'Star', model: 'mC' },
  ],
  ['it tells no address', { host: undefined }, undefined],
])('of an announcement: %s', async ([, announced, printer], { service: _ }) => {
  const service = { name: 'Bon', host: '10.0.0.9', txt: {}, ...announced } as AnnouncedService;
  useHostFunctions({ ...host(), browseServices: async () => [service, service] });
  expect(await discoverViaMdns()).toEqual(printer ? [expect.objectContaining(printer)] : []);
});

test('without announcements every host of the network is asked', async ({ service }) => {
  await service.barPrinter.setTrouble('unplugged', true);
  const progress: string[] = [];
  const found = await sweepScan('127.0.0', 9100, (done, total) => progress.push(`${done}/${total}`));
  expect(found.map(({ name, address }) => [name, address]).toSorted()).toEqual([
    ['Network printer (127.0.0.11)', '127.0.0.11:9100'],
    ['Network printer (127.0.0.12)', '127.0.0.12:9100'],
    ['Network printer (127.0.0.14)', service.labelPrinter.address],
  ]);
  expect([progress.length, progress.at(-1)]).toEqual([254, '254/254']);
  expect(['192.168.7.20', '192.168.7.256', 'fe80::1'].map(deriveSubnet24FromIp)).toEqual(['192.168.7', null, null]);
});
