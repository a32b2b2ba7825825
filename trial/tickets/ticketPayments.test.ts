import { printLogs } from '../printing/printLogs.ts';
import { trySeeds } from '../seeds.ts';
import { ticketPayments } from './ticketPayments.ts';

trySeeds('payments of tickets', [ticketPayments, printLogs], {
  207: 'a fault of the service, met while the paid ticket was read, made a booked payment look refused',
});
