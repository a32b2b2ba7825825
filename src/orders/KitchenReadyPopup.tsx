/** Cards in the upper right corner of the shell, for what the kitchen has finished. No notices are kept yet. */
export const KitchenReadyPopup = () => null;
