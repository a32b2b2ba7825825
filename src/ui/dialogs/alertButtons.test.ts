/*
 * Runs the real translations through `tellApart`, so a changed wording that makes the two buttons
 * alike shows up here.
 */
import { expect, test } from 'vitest';
import { getTranslation } from '../../i18n/texts.ts';
import { tellApart } from './alertButtons.ts';

test.each([
  ['de', ['Abbrechen', 'Stornieren']],
  ['en', ['Cancel', 'Void']],
  ['fr', ['Retour', 'Annuler la commande']],
  ['it', ['Indietro', "Annulla l'ordine"]],
  ['tr', ['İptal', 'Storno et']],
] as const)('in "%s" an order is not voided by the button that means to keep it', (language, labels) => {
  const buttons = tellApart(
    [
      { label: getTranslation(language, 'cancel'), kind: 'cancel' },
      { label: getTranslation(language, 'order_void_now'), kind: 'destructive' },
    ],
    getTranslation(language, 'back'),
  );
  // Only the French and Italian rows expect the `back` text; elsewhere the cancel label does not
  // begin the other one and stays.
  expect(buttons.map(({ label }) => label)).toEqual(labels);
});
