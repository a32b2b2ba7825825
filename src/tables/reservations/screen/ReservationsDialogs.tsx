/*
 * Draws the dialog named in the visit's store, or nothing. The name also narrows the type, so each
 * case can use the fields that belong to its dialog. Since the store has a single slot, showing
 * another replaces the current one.
 */
import { useStore } from 'zustand';
import { CounterProposalDialog } from './CounterProposalDialog.tsx';
import { seatGuests } from './reservationActions.ts';
import type { ReservationsVisit } from './reservationsVisit.ts';
import { TableChoiceDialog } from './TableChoiceDialog.tsx';
import { WalkInForm } from './WalkInForm.tsx';

/** Whatever opens above the reservations: one dialog at a time. */
export function ReservationsDialogs({ visit }: { visit: ReservationsVisit }) {
  const dialog = useStore(visit.store, (state) => state.dialog);
  switch (dialog?.name) {
    case 'seat': {
      const { reservation } = dialog;
      return (
        <TableChoiceDialog
          reservation={reservation}
          chosen={reservation.tableNumber ?? null}
          onChoose={(tableNumber) => void seatGuests(reservation, tableNumber, visit)}
          onClose={() => visit.close()}
        />
      );
    }
    case 'counter':
      return <CounterProposalDialog dialog={dialog} visit={visit} />;
    case 'walkIn':
      // Another party means another key, so React mounts a new form and no state carries over from
      // the previous guests.
      return <WalkInForm key={dialog.party} dialog={dialog} visit={visit} />;
    default:
      return null;
  }
}
