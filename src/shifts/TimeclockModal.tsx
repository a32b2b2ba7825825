import { ComingSoon } from '../ui/dialogs/ComingSoon.tsx';

interface Props {
  visible: boolean;
  onClose: () => void;
}

/** The code with which staff clock in and out by phone. Not built yet. */
export const TimeclockModal = (props: Props) => <ComingSoon {...props} titleKey="timeclock_title" />;
