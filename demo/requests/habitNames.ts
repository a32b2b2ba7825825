import type { Habits } from './habits.ts';

/** How the page of the demonstration names each habit of the service, and what it may be. */
export const habitNames: { [Name in keyof Habits]: { title: string; values: Record<Habits[Name], string> } } = {
  knownKey: {
    title: 'Dieselbe Buchung noch einmal',
    values: { answers: 'Antwort wie beim ersten Mal', refuses: 'Lehnt ab', repeats: 'Bucht nochmals' },
  },
  lineIds: { title: 'Nummern der Positionen', values: { stay: 'Bleiben', areNew: 'Bei jedem Speichern neu' } },
  heldCourses: {
    title: 'Ein wartender Gang wird der erste',
    values: { dropped: 'Wartet nicht mehr', kept: 'Wartet weiter', namesFirst: 'Erster Gang gilt als abgerufen' },
  },
  namesDevice: {
    title: 'Wer einen Bon gespeichert hat',
    values: { inChanges: 'Steht bei Änderungen', always: 'Steht immer', never: 'Steht nirgends' },
  },
  noValue: { title: 'Felder ohne Wert', values: { isLeftOut: 'Fehlen', isNull: 'Sind null' } },
  bareYes: { title: 'Ein blosses Ja', values: { isJson: 'Als JSON', isEmpty: 'Leere Antwort' } },
  closedTicket: {
    title: 'Geschlossener Bon',
    values: { ticket_closed: 'ticket_closed', order_not_open: 'order_not_open' },
  },
  namesSplitTicket: { title: 'Herkunft bezahlter Teile', values: { yes: 'Steht dabei', no: 'Steht nirgends' } },
  tellsOfSales: { title: 'Verkäufe an der Theke', values: { yes: 'Erfahren alle Kassen', no: 'Erfährt niemand' } },
  movedOrder: {
    title: 'Gerichte an einen anderen Tisch',
    values: { new: 'Meldet den neuen Bon', old: 'Meldet den alten Bon', none: 'Nennt keinen Bon' },
  },
};
