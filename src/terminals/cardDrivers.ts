import type { CardDriver } from './cardDriver.ts';
import type { CardProvider } from './cardProviders.ts';
import { nexiDriver } from './nexi/nexiDriver.ts';
import { postfinanceDriver } from './postfinance/postfinanceDriver.ts';
import { sumUpDriver } from './sumup/sumUpDriver.ts';
import { worldlineDriver } from './worldline/worldlineDriver.ts';

export const cardDrivers: Readonly<Record<CardProvider, CardDriver>> = {
  SUMUP: sumUpDriver,
  WORLDLINE: worldlineDriver,
  POSTFINANCE: postfinanceDriver,
  NEXI: nexiDriver,
};
