/*
 * Checks which text `ResultsOverTime` shows when it has no values for a table: one for results
 * that aren't released yet, another for values withheld from the user.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { invoiceLine, lineTest } from '../../../page/made-up-invoices.ts';
import { ResultsOverTime } from './results-over-time.tsx';

const waiting = lineTest('HB', 'submitted');
// Users who may not see values receive a test without `results`.
const { results: _, ...withheld } = lineTest('HB', 'released');

test.each([
  ['no test is released', waiting, 'No released results yet.'],
  ['the user may not see values', withheld, 'You don’t have permission to see results. Ask your administrator.'],
])('if %s, a text says so instead of the table', (_, test, words) => {
  const line = invoiceLine(1, { tests: [test] });
  // Must not be null, which would show the loading state. Without earlier visits, the one test
  // alone decides the text.
  const history = { earlier: [], total: 0, olderOnServer: false };
  // Never settles, because the texts don't depend on the test's name.
  const api = { test: () => new Promise<never>(() => {}) };
  const html = renderToStaticMarkup(<ResultsOverTime api={api} line={line} history={history} timeZone="Asia/Kolkata" />);
  expect(html.replace(/<[^>]+>/g, '')).toBe(words);
});
