/** Names the gift cards that were paid and have no code yet. None are sold yet. */
export const PendingGiftCardBanner = () => null;
