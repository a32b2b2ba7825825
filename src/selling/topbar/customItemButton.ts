/** What the bar needs whatever it shows: its insets, two round buttons and the gaps. */
const TOPBAR_FIXED_DP = 176;
/** The button with its label. */
const CUSTOM_ITEM_FULL_DP = 134;
/** Room for the offline badge. */
const CENTER_RESERVE_DP = 80;

interface BarWidths {
  isFood: boolean;
  /** 0 until measured. */
  barWidth: number;
  rightClusterWidth: number;
}

/** Whether the button for custom items shows its symbol alone. */
export function customItemButtonCompact({ isFood, barWidth, rightClusterWidth }: BarWidths): boolean {
  if (!barWidth || !rightClusterWidth) return isFood;
  return barWidth - TOPBAR_FIXED_DP - rightClusterWidth < CUSTOM_ITEM_FULL_DP + CENTER_RESERVE_DP;
}
