import { ComingSoon } from '../ui/ComingSoon.tsx';

/** Puts a tip on the cart. Not built yet. */
export const TipModal = (props: { visible: boolean; onClose: () => void }) => <ComingSoon {...props} titleKey="tip" />;
