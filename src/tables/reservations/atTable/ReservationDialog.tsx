/*
 * Shows the party that has booked a table and offers the steps for its arrival: not come, seated,
 * or seated with a ticket. The dialog opens at once with what the table's own record tells, while
 * a fresh list of reservations is fetched beside it. The deposit and the group chips change over
 * to the fresh record when it arrives; the other facts stay with the table's. The steps themselves
 * run in seatParty.ts, and the store of the visit tells which of them is under way.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { formatFrancs, wholeCents } from '../../../money.ts';
import { dayFromToday } from '../../../service/serviceClock.ts';
import { Badge } from '../../../ui/Badge.tsx';
import { Button } from '../../../ui/Button.tsx';
import { Dialog } from '../../../ui/dialogs/Dialog.tsx';
import { Notice } from '../../../ui/Notice.tsx';
import type { TablesVisit } from '../../screen/tablesVisit.ts';
import type { TableRecord } from '../../tableRecord.ts';
import { depositOpenCents, type Reservation } from '../reservation.ts';
import { fetchReservations } from '../reservationService.ts';
import { GuestChips } from '../screen/GuestBadges.tsx';
import style from './ReservationDialog.module.css';
import { handleNoShow, handleSeatAndOpenOrder, handleSeatOnly } from './seatParty.ts';

interface Props {
  table: TableRecord;
  /**
   * Has to be the visit that shows this dialog: its store locks the buttons, and closing goes
   * through it.
   */
  visit: TablesVisit;
  /**
   * Goes only to the step that opens a ticket; seating alone and a no-show stay with the tables.
   */
  toSelling: () => void;
  /** Without it there is no way from here. */
  toReservations?: () => void;
}

/** The list of tables tells less of a reservation, and is older. Null until it is there, or without an answer. */
function useFreshReservation(id: string | undefined): Reservation | null {
  const [fresh, setFresh] = useState<Reservation | null>(null);
  useEffect(() => {
    // An answer may arrive after the dialog has gone or the id has changed. The cleanup turns this
    // off, so a late list cannot replace the reservation of another table.
    let isHere = true;
    // Otherwise the deposit of the reservation before would stand here until the new answer comes.
    setFresh(null);
    // A failed request is passed over in silence: fresh stays null and the dialog goes on with the
    // table's record. The same holds when the list does not contain the id.
    if (id)
      fetchReservations({ date: dayFromToday() }).then(
        (list) => isHere && setFresh(list.find((reservation) => reservation.id === id) ?? null),
        () => {},
      );
    return () => {
      isHere = false;
    };
  }, [id]);
  return fresh;
}

/** Who has reserved the table, and what staff do when the party comes. */
export function ReservationDialog({ table, visit, toSelling, toReservations }: Props) {
  const t = useLanguageStore((state) => state.t);
  const acting = useStore(visit.store, (state) => state.acting);
  const fresh = useFreshReservation(table.reservation?.id);
  // A table may be without a reservation record. Then time, guests and name come from the table's
  // own fields, and a dash stands where those are missing too.
  const { status, time, guestCount, customerName, notes, guest }: Partial<Reservation> = table.reservation ?? {};
  // While "seat" runs, its button is busy and the other two steps are disabled, so no two steps
  // run at once. The names must be the same as those seatParty.ts passes to visit.act.
  const stateOf = (step: string) => ({ busy: acting === step, disabled: acting !== null && acting !== step });
  // Cancel is not locked by a running step. Closing does not call the request back; the step asks
  // isWanted afterwards and then leaves the cart alone.
  const close = () => visit.close();
  return (
    <Dialog
      title={`${t('table')} ${table.number} · ${t('table_reserved')}`}
      onClose={close}
      below={
        <div className={style.tasks}>
          <Button kind="remove" {...stateOf('noShow')} onPress={() => handleNoShow(table, visit)}>
            {t('reservations_no_show')}
          </Button>
          {toReservations && (
            <Button
              onPress={() => {
                close();
                toReservations();
              }}
            >
              {t('reservations_view_reservation')}
            </Button>
          )}
        </div>
      }
      footer={
        <div className={style.next}>
          <Button main onPress={close}>
            {t('cancel')}
          </Button>
          <Button main {...stateOf('seat')} onPress={() => void handleSeatOnly(table, visit)}>
            {t('reservations_seat_only')}
          </Button>
          <Button
            kind="primary"
            main
            {...stateOf('open')}
            onPress={() => void handleSeatAndOpenOrder(table, visit, toSelling)}
          >
            {t('reservations_seat_and_open_order')}
          </Button>
        </div>
      }
    >
      <div className={style.party}>
        <dl className={style.facts}>
          <Fact label={t('reservations_time')}>{time || table.reservationTime || '—'}</Fact>
          <Fact label={t('reservations_guests')}>{guestCount ?? table.reservationGuests ?? '—'}</Fact>
          <Fact label={t('reservations_guest_name')}>{customerName || table.reservationCustomer || '—'}</Fact>
        </dl>
        <div className={style.chips}>
          <GuestChips guest={guest} status={status} t={t} />
          <GroupChips listed={table.reservation} fresh={fresh} />
        </div>
        {guest?.allergies && (
          <Notice
            text={
              <>
                <b>{t('reservations_guest_allergies')}</b> {guest.allergies}
              </>
            }
          />
        )}
        <dl className={style.rows}>
          {guest?.notes && <Fact label={t('reservations_guest_note')}>{guest.notes}</Fact>}
          {notes && <Fact label={t('reservations_notes')}>{notes}</Fact>}
          <Deposit reservation={fresh ?? table.reservation} />
        </dl>
      </div>
    </Dialog>
  );
}

/**
 * Renders a dt with its dd, so it belongs inside a dl. That holds for Deposit as well, which
 * returns a Fact.
 */
const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
  <div>
    <dt>{label}</dt>
    <dd>{children}</dd>
  </div>
);

interface GroupProps {
  /**
   * The reservation as the list of tables knows it, used until fresh is there.
   */
  listed: Reservation | null | undefined;
  fresh: Reservation | null;
}

function GroupChips({ listed, fresh }: GroupProps) {
  const t = useLanguageStore((state) => state.t);
  const reservation = fresh ?? listed;
  // Covers a missing reservation as well as one that is no group request.
  if (!reservation?.isGroupRequest) return null;
  const name = reservation.groupMenuName;
  const price = formatFrancs(wholeCents(fresh?.groupMenuPricePerPersonCents));
  return (
    <>
      <Badge tone="info" text={t('reservations_deposit_group_request')} />
      {name && <Badge tone="info" text={t('reservations_deposit_group_menu', { name, price })} />}
    </>
  );
}

function Deposit({ reservation }: { reservation: Reservation | null | undefined }) {
  const t = useLanguageStore((state) => state.t);
  const cents = reservation ? depositOpenCents(reservation) : 0;
  // No reservation and nothing left of the deposit both come to 0, and then the row is left out
  // altogether.
  if (!cents) return null;
  return (
    <Fact label={t('reservations_deposit_label')}>
      <b className={style.deposit}>{t('reservations_deposit_paid', { amount: formatFrancs(cents) })}</b>
      <small>{t('reservations_deposit_open_hint')}</small>
    </Fact>
  );
}
