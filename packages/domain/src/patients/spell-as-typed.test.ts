/*
 * Checks that a stored name takes the typed spelling if they differ only in titles or initials,
 * and otherwise stays unchanged.
 */
import { expect, test } from 'vitest';
import { spellAsTyped } from './spell-as-typed.ts';

// A row holds the typed text, the stored name and the result. "Asok P Deepa" stays because its "k"
// ends a longer word and can't be an initial.
test.each([
  ['Mr Kiran', 'Kiran Pallathuruthy', 'Mr Kiran Pallathuruthy'],
  ['mr. kiran', 'Dr. Kiran', 'mr. kiran'],
  ['Mr Kiran', 'Mrs Kiran', 'Mrs Kiran'],
  ['Miss Kiran', 'Mr. Kiran', 'Mr. Kiran'],
  ['KP Deepa', 'K.P. Deepa Nair', 'KP Deepa Nair'],
  ['kp deepa', 'Mrs K P Deepa', 'kp deepa'],
  ['K.P. Deepa', 'KP Deepa', 'K.P. Deepa'],
  ['Deepa KP', 'Deepa  K.P.', 'Deepa KP'],
  ['Anu K P', 'Anu K Pillai', 'Anu K Pillai'],
  ['KP Deepa', 'Deepa K.P.', 'Deepa K.P.'],
  ['KP Deepa', 'Asok P Deepa', 'Asok P Deepa'],
  ['Anu P', 'Anupama', 'Anupama'],
  ['Mr Mini', 'Ammini', 'Ammini'],
  ['Dr', 'Dr Nila', 'Dr Nila'],
  ['Anu', 'Mrs Anu', 'Mrs Anu'],
])('for “%s”, the name “%s” is spelled “%s”', (typed, name, spelled) => {
  expect(spellAsTyped(typed)(name)).toBe(spelled);
});
