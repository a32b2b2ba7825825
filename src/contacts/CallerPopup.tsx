interface Props {
  /** Somebody takes the caller's order. */
  onNavigateToPOS: () => void;
}

/** A card in the upper right corner of the shell, above the kitchen's, for whoever calls. No calls are noticed yet. */
export const CallerPopup = (_props: Props) => null;
