import { expect, test } from 'vitest';
import { buildCallerContext, screenChangeUpdate } from './callerContext.ts';

const FIRST = 'Anruf aus der Velnora Kasse (Kunde ist angemeldet und steht an der Kasse).';
const LAST =
  'Der Anrufer steht vor dem Kassengerät, nicht am Computer. Fragen Sie zuerst, womit der Anrufer arbeitet, bevor Sie etwas erklären. Betrifft es die Kasse, erklären Sie nur den Weg an der Kasse; das Owner Panel nur, wenn es an der Kasse nicht geht. Sprechen Sie langsam, ein Schritt auf einmal, und warten Sie auf die Antwort. Fragen Sie nicht erneut nach Geschäft oder Namen; fragen Sie nur nach dem Ort oder einer Rückrufnummer, wenn ein Rückruf nötig ist.';

test.each([
  [undefined, 'xx', 'Start', ''],
  [{ restaurantName: ' ', businessNumber: 7, userName: '  ', role: 'x' }, 'toString', 'constructor', ''],
  [{ restaurantName: ' Sonnegg ', businessNumber: 0 }, '', '', 'Geschäft: Sonnegg, Kundennummer 0. '],
  [
    { restaurantName: 'Sonnegg', businessNumber: null, userName: 'Luca', role: '' },
    '',
    '',
    'Geschäft: Sonnegg. Anrufer: Luca. ',
  ],
  [
    { restaurantName: 'Sonnegg', businessNumber: 10482, userName: ' Sandra Keller ', role: 'RESTAURANT_OWNER' },
    'tr',
    'Repairs',
    'Geschäft: Sonnegg, Kundennummer 10482. Anrufer: Sandra Keller (RESTAURANT_OWNER). Die Kasse ist auf Türkisch eingestellt. Auf der Kasse ist gerade der Bereich «Reparaturen/Sonderbestellungen» offen. ',
  ],
])('%j, %s and %s are told', (caller, language, screen, told) =>
  expect(buildCallerContext(caller, language, screen)).toBe(`${FIRST} ${told}${LAST}`),
);

test('only a screen that has a name is told of', () => {
  expect(['KDS', '', 'Start'].map(screenChangeUpdate)).toEqual([
    'Der Anrufer hat auf der Kasse jetzt den Bereich «Küche» geöffnet.',
    null,
    null,
  ]);
});
