/*
 * Checks what the window-wide memory of open invoices gives back to the person who opened them and
 * to someone else.
 */
import { expect, test } from 'vitest';
import { remember, rememberedFor } from './remembered-invoice.ts';

test('each list has its open invoice again for whoever opened it, and for nobody after them', () => {
  remember('enter', 'asha', 'a');
  remember('collect', 'asha', 'b');
  expect([rememberedFor('enter', 'asha'), rememberedFor('revised', 'asha')]).toEqual(['a', null]);
  // Asking as ravi empties the whole map, so asha's entry for another list is gone too.
  expect([rememberedFor('collect', 'ravi'), rememberedFor('enter', 'asha')]).toEqual([null, null]);
});
