/*
 * Plays phone calls against a register: a number is resolved to a caller card, entered as a
 * contact if unknown, and turned into a pickup order. The loop in live goes on until everyone is
 * served, which takeOrder notes once the cart carries the person's number. The list of people is
 * shared by these steps and by the final check, and lies outside live, so a second run of live
 * would continue with whoever is still open.
 */
import { several } from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

interface Person {
  phone: string;
  isServed: boolean;
}

/** Everybody's name tells the number, so that a mix-up shows. */
const nameAt = (phone: string): string => `Familie ${phone.slice(-4)}`;

/**
 * People call who are not in the card index yet, some of them at the same moment. Staff enter them with restless fingers,
 * and they order. Each is there once, and no name ever stands with another's number.
 */
export function callers(world: World): Story {
  // Numbers follow the position, so nobody shares one: the first is 0525557100, named "Familie
  // 7100", the second 0525557101, named "Familie 7101".
  const people: Person[] = several(world, 2, 4, () => ({ phone: '', isServed: false })).map((person, at) => ({
    ...person,
    phone: `052555${7100 + at}`,
  }));

  function compare(where: string, name: string, phone: string): void {
    if (name !== nameAt(phone)) throw new Error(`${where}: ${phone} is called "${name}".`);
  }

  /** Presses until the caller is saved, or the line is too bad to wait for. */
  async function enter({ register, pause }: Till): Promise<void> {
    const { useCallerCard, openCallerForm, closeCallerForm, createContactForm, showSavedContact } = register;
    const { record } = useCallerCard.getState();
    if (!record || record.known) return;
    openCallerForm();
    let isSaved = false;
    const form = createContactForm({
      phone: record.phone,
      onCancel: closeCallerForm,
      onSaved: (contact, isOpen) => {
        isSaved = true;
        // Passes on the record the form was opened for, not the one showing now, so a late save
        // stays with its own caller.
        showSavedContact(record, contact, isOpen);
      },
    });
    const close = form.open();
    form.type('lastName', nameAt(record.phone));
    // Compares by identity: as soon as another record takes the card, pressing for this one ends.
    while (!isSaved && useCallerCard.getState().record === record) {
      const saving = form.handleSave();
      // A second press while the first is still under way must not create a second contact; check
      // counts them.
      if (world.chance(0.5)) void form.handleSave();
      if (world.chance(0.3)) form.type('city', 'Seuzach');
      if (world.chance(0.8)) await saving;
      await pause(0, 5000);
      if (world.chance(0.2)) form.cancel();
      // A cancelled form ends this try only; the person stays unserved and is called again by
      // live.
      if (!useCallerCard.getState().isFormOpen) break;
    }
    close();
  }

  async function takeOrder({ register }: Till): Promise<void> {
    const { record } = register.useCallerCard.getState();
    if (!record?.known) return;
    compare('On the card', register.callerName(record), record.phone);
    let isStarted = false;
    await register.startOrder(record, 'PICKUP', () => {
      isStarted = true;
    });
    const { phoneCustomer, clearCart } = register.useCartStore.getState();
    // Without a started order or a customer on the cart nobody is marked as served, so the call is
    // repeated.
    if (!isStarted || !phoneCustomer) return;
    compare('On the cart', phoneCustomer.name, phoneCustomer.phone);
    for (const person of people) person.isServed ||= person.phone === phoneCustomer.phone;
    clearCart();
  }

  return {
    async live(till) {
      const { register, pause, signedIn } = till;
      const close = register.openCallerCard();
      for (let open = people; open.length; open = people.filter(({ isServed }) => !isServed)) {
        await pause(0, 60_000);
        await signedIn();
        register.useNoticeStore.setState({ alerts: [] });
        const [caller, other] = world.chance(0.5) ? open : open.toReversed();
        // Not awaited, so two lookups overlap and either caller may end up on the card; enter and
        // takeOrder work with whichever is there.
        if (other && world.chance(0.3)) void register.resolveAndShowCaller(other.phone, { log: true });
        await register.resolveAndShowCaller(caller?.phone ?? '', { log: true });
        await enter(till);
        await takeOrder(till);
      }
      close();
    },

    check({ shop }) {
      for (const { phone } of people) {
        const entered = shop.contacts.filter((contact) => contact.phone === phone);
        // Fails for a missing contact as well as for a duplicate.
        if (entered.length !== 1) throw new Error(`${phone} is ${entered.length} times in the card index.`);
        compare('In the card index', entered[0]?.lastName ?? '', phone);
      }
    },
  };
}
