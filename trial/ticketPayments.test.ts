import { printLogs } from './printLogs.ts';
import { trySeeds } from './seeds.ts';
import { ticketPayments } from './ticketPayments.ts';

trySeeds('payments of tickets', [ticketPayments, printLogs]);
