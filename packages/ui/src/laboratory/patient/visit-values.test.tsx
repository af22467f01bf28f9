/*
 * Renders the values of one visit to static markup and compares the text that is left once the
 * tags are removed. The cases fix the wording for a test with values, with only an empty value,
 * with withheld values, and not done.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { invoiceLine, lineTest, marked } from '../../../page/made-up-invoices.ts';
import { VisitValues } from './visit-values.tsx';

const text = (node: React.ReactElement) => renderToStaticMarkup(node).replace(/<[^>]+>/g, '');

/** The test as the back end sends it to users who may not see values. */
function withoutValues(...of: Parameters<typeof lineTest>) {
  // Removes the key instead of emptying the list, because only a missing list makes a released
  // test read "Released" rather than "No released values".
  const { results, ...test } = lineTest(...of);
  return test;
}

test.each([
  [lineTest('HB', 'released', { results: [marked('high')] }), 'HB high 1 High'],
  [lineTest('HB', 'released', { results: [{ ...marked('high'), value: '' }] }), 'HB No released values'],
  [withoutValues('HB', 'released'), 'HB Released'],
  [withoutValues('HB', 'in-progress'), 'HB No released values'],
  [withoutValues('HB', 'not-done'), 'HB Not done'],
])('below a visit, %o is shown as “%s”', (test, words) => {
  expect(text(<VisitValues visit={invoiceLine(1, { tests: [test] })} onReport={undefined} />)).toBe(words);
});
