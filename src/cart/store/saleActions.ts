import { amountOf } from '../../money.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { storage } from '../../platform/storage.ts';
import { getBusinessMode } from '../../shop/businessMode.ts';
import { noteVoucherCartLeft } from '../loaded/ticketDiscount.ts';
import type { SaleActions } from './cartActions.ts';
import { refusesCollectedMoney, refusesLockedOrder, showLongToast } from './cartNotices.ts';
import { EMPTY_CART, type FulfillmentType, isLoadedOrderLocked } from './cartState.ts';
import { discountCents } from './cartTotals.ts';
import type { PricedCart } from './pricedWrites.ts';

const DEFAULT_FULFILLMENT_KEY = 'pos_default_fulfillment';
const FULFILLMENT_TYPES: readonly FulfillmentType[] = ['PICKUP', 'DELIVERY', 'DINE_IN'];

/** The device's default, else what the business lives on. */
async function readDefaultFulfillment(): Promise<FulfillmentType> {
  const stored = await storage.get(DEFAULT_FULFILLMENT_KEY);
  return FULFILLMENT_TYPES.find((type) => type === stored) ?? (getBusinessMode() === 'food' ? 'DINE_IN' : 'PICKUP');
}

export function saleActions(
  { getState, setState, awaitFulfillment, setDefaultFulfillment }: PricedCart,
  endCustomerPriceLoad: () => void,
): SaleActions {
  const applyDefaultFulfillment = async (mayApply: () => boolean): Promise<void> => {
    try {
      const fulfillmentType = await readDefaultFulfillment();
      if (mayApply()) setDefaultFulfillment(fulfillmentType);
    } catch (error) {
      console.warn('[Cart] Standard-Bezugsart nicht lesbar:', messageOf(error));
    }
  };

  return {
    setFulfillmentType: (fulfillmentType) => setState({ fulfillmentType }),
    setTableNumber: (tableNumber, isSeparate = false) =>
      setState({ tableNumber, separateAt: isSeparate ? tableNumber : '' }),
    setCustomer: (customer) => setState({ customer }),
    setNote: (note) => setState({ note }),
    setStampEmail: (stampEmail) => setState({ stampEmail }),
    setPhoneCustomer: (phoneCustomer) => setState({ phoneCustomer }),
    setChargedCard: (chargedCard) => setState({ chargedCard }),
    setPaidSplitLegs: (legs) => setState({ paidSplitLegs: legs?.length ? legs : null }),
    takeChargeAsLeg: (legs) => setState({ paidSplitLegs: legs, chargedCard: null }),
    setAgeConfirmed: (age) => setState(({ ageConfirmed }) => ({ ageConfirmed: Math.max(ageConfirmed, age ?? 0) })),
    setVPointsRedeem: (redeem) => setState({ vPointsRedeem: redeem && redeem.amountCents > 0 ? redeem : null }),

    setDiscount: (discount) => {
      const cart = getState();
      if (discount && (refusesLockedOrder(cart) || refusesCollectedMoney(cart))) return;
      const dropsTicketPromotions = !!discount && cart.items.some(({ ticketPromo }) => ticketPromo);
      setState({
        discount,
        voucherCode: null,
        businessDiscountHeld: false,
        ...(dropsTicketPromotions && {
          items: cart.items.map((line) => (line.ticketPromo ? { ...line, ticketPromo: undefined } : line)),
        }),
      });
      if (dropsTicketPromotions) showLongToast('promotion_ticket_dropped_discount');
    },

    setVoucherCode: (voucherCode) => {
      if (!voucherCode || !isLoadedOrderLocked(getState())) setState({ voucherCode: voucherCode || null });
    },

    setTipCents: (cents) => {
      const cart = getState();
      const tipCents = Math.max(0, amountOf(cents));
      if (tipCents >= cart.tipCents || !refusesCollectedMoney(cart)) setState({ tipCents });
    },

    clearCart: () => {
      const cart = getState();
      noteVoucherCartLeft(cart, discountCents(cart));
      endCustomerPriceLoad();
      setState(EMPTY_CART);
      awaitFulfillment();
      void applyDefaultFulfillment(() => true);
    },

    loadDefaultFulfillment: () => applyDefaultFulfillment(() => !getState().items.length),
    setDefaultFulfillment: (fulfillmentType) => storage.set(DEFAULT_FULFILLMENT_KEY, fulfillmentType),
  };
}
