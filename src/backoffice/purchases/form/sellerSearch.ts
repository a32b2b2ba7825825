import { createStore } from 'zustand';
import { contactPhone, type PosContact, readContacts } from '../../../contacts/posContact.ts';
import { after, type Stop } from '../../../platform/clock.ts';
import { listIn } from '../../../platform/outsideData.ts';
import { api } from '../../../service/api.ts';

const SHORTEST = 2;
const MOST_HITS = 6;
const TYPING_PAUSE_MS = 300;

/** Finds the seller in the card index while somebody types a name or a number. */
export function createSellerSearch() {
  const store = createStore<{ text: string; hits: PosContact[] }>(() => ({ text: '', hits: [] }));
  const { getState, setState } = store;
  let stopWaiting: Stop = () => {};

  async function find(text: string): Promise<void> {
    const { data } = await api
      .get(`/pos/contacts?search=${encodeURIComponent(text.trim())}`)
      .catch(() => ({ data: [] }));
    if (getState().text !== text) return;
    setState({ hits: readContacts(listIn(data, 'contacts')).slice(0, MOST_HITS) });
  }

  function type(text: string): void {
    stopWaiting();
    setState({ text });
    if (text.trim().length < SHORTEST) setState({ hits: [] });
    else stopWaiting = after(TYPING_PAUSE_MS, () => void find(text));
  }
  return { store, type, clear: () => type('') };
}

/** The phone number and the place, to tell people of one name apart. */
export const detailOf = (contact: PosContact): string =>
  [contactPhone(contact), contact.city].filter(Boolean).join(' · ');
