import { messageOf } from '../../platform/errorMessage.ts';
import type { ExchangeHooks } from './deviceRequests.ts';
import type { NexiConfig } from './nexiConfig.ts';
import { exchange, NexiError } from './nexiExchange.ts';
import { nexiLog } from './nexiLog.ts';
import { clearNexiPending, getNexiPending, nexiPendingIsRefund } from './nexiPending.ts';
import {
  type NexiCardResult,
  type NexiServiceResult,
  type OpiAnswer,
  parseCardResponse,
  parseServiceResponse,
} from './opiAnswers.ts';
import {
  amountXml,
  attributes,
  type CardRequestType,
  cardServiceRequest,
  IDLE_TIMEOUT_MS,
  type OpiRequest,
  posData,
  type ServiceRequestType,
  serviceRequest,
} from './opiRequests.ts';

interface CardOptions {
  lang?: string | undefined;
  currency?: string | undefined;
  /** Names the transaction on the terminal's side. */
  reference?: string | undefined;
}

const TRANSACTION = attributes({ RequestTransactionInformation: 'true' });

const moneyRequest = (
  config: NexiConfig,
  type: CardRequestType,
  amountCents: number,
  { lang, currency, reference }: CardOptions,
): OpiRequest =>
  cardServiceRequest(
    config,
    type,
    posData(config, lang, TRANSACTION) + amountXml(amountCents, currency),
    attributes({ ReferenceNumber: reference || undefined }),
  );

/**
 * Where the terminal moved no money, the marker of the request goes. After a success it stays, also where nothing names the
 * card: who gets the answer forgets it in the step that keeps what the terminal did.
 */
async function moveMoney(
  config: NexiConfig,
  type: 'CardPayment' | 'PaymentRefund',
  amountCents: number,
  options: CardOptions & ExchangeHooks,
): Promise<NexiCardResult> {
  const request = moneyRequest(config, type, amountCents, options);
  const answer = await exchange(config, request, IDLE_TIMEOUT_MS[type], options);
  const result = parseCardResponse(request, answer, amountCents);
  if (!result.card && result.overallResult !== 'Success') await clearNexiPending();
  return result;
}

/** Charges a card. `onDisplay` gets what the terminal shows meanwhile. */
export const nexiPurchase = (
  config: NexiConfig,
  amountCents: number,
  options: CardOptions & ExchangeHooks = {},
): Promise<NexiCardResult> => moveMoney(config, 'CardPayment', amountCents, options);

/** While a charge is not settled, the terminal's memory of it must not be overwritten by a refund. */
export async function assertNoPurchasePending(): Promise<void> {
  const pending = await getNexiPending();
  if (pending && !nexiPendingIsRefund(pending))
    throw new NexiError('nexi_purchase_pending', { code: 'NEXI_PURCHASE_PENDING' });
}

/** Credits a card. */
export async function nexiRefund(
  config: NexiConfig,
  amountCents: number,
  options: CardOptions = {},
): Promise<NexiCardResult> {
  await assertNoPurchasePending();
  return moveMoney(config, 'PaymentRefund', amountCents, options);
}

/** Undoes the charge with this approval code. An unclear outcome leaves a marker, a clear one does not touch it. */
export async function nexiReversal(
  config: NexiConfig,
  { lang, approvalCode }: { lang?: string; approvalCode?: string } = {},
): Promise<NexiCardResult> {
  await assertNoPurchasePending();
  const extra = TRANSACTION + attributes({ ApprovalCode: approvalCode || undefined });
  const request = cardServiceRequest(config, 'PaymentReversal', posData(config, lang, extra));
  return parseCardResponse(request, await exchange(config, request, IDLE_TIMEOUT_MS.PaymentReversal), 0);
}

async function askCard(config: NexiConfig, type: CardRequestType, lang?: string): Promise<[OpiRequest, OpiAnswer]> {
  const request = cardServiceRequest(config, type, posData(config, lang));
  return [request, await exchange(config, request, IDLE_TIMEOUT_MS[type])];
}

/** The terminal's last answer once more, and what it says of the request that it answered. */
export async function nexiRepeatLastMessage(
  config: NexiConfig,
  lang?: string,
): Promise<{ service: NexiServiceResult; asCard: NexiCardResult }> {
  const [request, answer] = await askCard(config, 'RepeatLastMessage', lang);
  const service = parseServiceResponse(request, answer);
  const asCard = parseCardResponse(request, answer, 0);
  if (service.originalHeader && service.originalHeader.overallResult !== 'Success') {
    asCard.approved = false;
    delete asCard.card;
  }
  return { service, asCard };
}

/** The last receipt once more, in the result's receipt lists. */
export async function nexiTicketReprint(config: NexiConfig, lang?: string): Promise<NexiCardResult> {
  const [request, answer] = await askCard(config, 'TicketReprint', lang);
  return parseCardResponse(request, answer, 0);
}

const service =
  (type: ServiceRequestType) =>
  async (config: NexiConfig, lang?: string): Promise<NexiServiceResult> => {
    const request = serviceRequest(config, type, lang);
    return parseServiceResponse(request, await exchange(config, request, IDLE_TIMEOUT_MS[type]));
  };

export const nexiLogin = service('Login');
export const nexiCloseDay = service('CloseDay');
export const nexiContactAcq = service('ContactAcq');
export const nexiContactTMS = service('ContactTMS');
export const nexiGetStatus = service('GetStatus');

/** Whether the terminal is signed in now. Never fails. */
export async function nexiEnsureLoggedIn(config: NexiConfig, lang?: string): Promise<boolean> {
  try {
    const { success, overallResult } = await nexiLogin(config, lang);
    nexiLog('LOGIN', `OverallResult=${overallResult}`);
    return success;
  } catch (error) {
    nexiLog('LOGIN ERROR', messageOf(error));
    return false;
  }
}
