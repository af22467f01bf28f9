/*
 * Checks what a reader sees in a money cell, by rendering it to static markup and comparing the
 * text without its tags.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { ledgerAmount, marginInk, marginTint, moneyCell } from './money-cells.tsx';

const textOf = (element: React.ReactNode) => renderToStaticMarkup(element).replaceAll(/<[^>]*>/g, '');

// The expected minus is the sign "−", not a hyphen, and the opposite of "−" is "+": -5000 under
// "−" becomes "+₹50".
test.each([
  [0, '−', '—'],
  [5000, '−', '−₹50'],
  [-5000, '−', '+₹50'],
  [5000, '+', '+₹50'],
  [-5000, '+', '−₹50'],
  [5000, undefined, '₹50'],
  [-5000, undefined, '−₹50'],
] as const)('%i paise in a column with the sign "%s" are shown as %s', (paise, sign, text) => {
  expect(textOf(ledgerAmount(paise, false, sign))).toBe(text);
});

test('a cell without an amount shows a dash, not a zero', () => {
  expect([textOf(moneyCell(0)), textOf(moneyCell(42_050))]).toEqual(['—', '₹420.50']);
});

// Each band includes its lower limit: 0.75 is green, while 0.74 has no colours.
test.each([
  [-0.01, 'out', 'font-bold text-warn'],
  [0, 'owed', 'text-late'],
  [0.49, 'owed', 'text-late'],
  [0.5, undefined, ''],
  [0.74, undefined, ''],
  [0.75, 'in', 'text-ok'],
  [null, undefined, ''],
] as const)('a margin of %s has the background %s and the text colour %s', (ratio, tint, ink) => {
  expect([marginTint(ratio), marginInk(ratio)]).toEqual([tint, ink]);
});
