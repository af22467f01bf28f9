/*
 * Opens one made-up invoice in several screens and compares what each tells about results out of
 * range. `openInvoice` answers the list request with `LINE`, opens the invoice and collects two
 * things: the hover text of its row in the list and the text of its tests. The two tests then hold
 * the same invoice against different expectations, depending on the screen's address.
 */
import type { LineTest } from '@orvane/application';
import { expect, test } from 'vitest';
import { dayPage, invoiceLine, lineTest, marked } from '../../page/made-up-invoices.ts';
import { openScene } from '../../test/scene.ts';

/**
 * `released: false` stands after the spread, so it wins over whatever `marked` sets.
 */
const entered = (...marks: Parameters<typeof marked>[0][]): Pick<LineTest, 'results' | 'filled'> => ({
  filled: true,
  results: marks.map(mark => ({ ...marked(mark), released: false })),
});

/** An invoice with a released test. The results of the others aren't released, and the last sample isn't collected yet. */
const LINE = invoiceLine(5, {
  revisedSincePatientInvoiceHandover: true,
  tests: [
    lineTest('CBC', 'released', { results: [marked('low'), marked('normal')] }),
    lineTest('LFT', 'submitted', entered('normal', 'normal')),
    lineTest('CRP', 'submitted', entered('high')),
    lineTest('ALB', 'in-progress', { ...entered('high'), isUnchangedSinceSentBack: true }),
    lineTest('URIC', 'not-done', entered('high')),
    lineTest('FBS', 'waiting'),
  ],
});

/** Opens the invoice. Returns the hover text about its marks in the list, and the text of each of its tests. */
async function openInvoice(address: string) {
  const scene = await openScene(address, { held: ['workInvoiceList'] });
  // The list request was named as held when the scene opened, so the invoice arrives only with
  // this answer. The loop answers each call found, in case a screen asks more than once.
  for (const _ of await scene.calls('workInvoiceList')) await scene.answer('workInvoiceList', dayPage([LINE]));
  const row = scene.locator('[data-row]', { hasText: 'Patient 5' });
  await row.click();
  // The screen "To collect" first shows the samples to take.
  if (address.endsWith('Collect')) await scene.keyboard.press('Escape');
  const table = scene.getByRole('table', { name: 'Tests' });
  await table.waitFor();
  // Joins the rows whose name starts with the short code and reduces line breaks and repeated
  // spaces to one space, so that the expectations can match across cells and rows.
  const textOf = async ({ shortCode }: LineTest) => {
    const rows = table.getByRole('row', { name: new RegExp(`^${shortCode} test`) });
    return (await rows.allInnerTexts()).join(' ').replaceAll(/\s+/g, ' ');
  };
  // The slice leaves out FBS, the sixth test, which has no results to compare.
  return {
    marks: await row.locator('[title*="Out of range"]').getAttribute('title'),
    tests: await Promise.all(LINE.tests.slice(0, 5).map(textOf)),
  };
}

test.each([
  'front-desk/handover/Reports',
  'laboratory/worklist/Collect',
  'laboratory/worklist/Revised',
  'laboratory/worklist/EnterAtFrontDesk',
])('whoever speaks to patients in %s sees which results are not released, and none that were sent back', async address => {
  const { marks, tests } = await openInvoice(address);
  // The `$` proves that nothing follows CBC. The high CRP result isn't released, so it must not be
  // named here.
  expect(marks).toMatch(/Out of range: CBC low$/);
  // The entries follow the order of `LINE.tests`. The negative lookahead fails if “not yet
  // released” appears anywhere after the count of the released CBC. ALB was sent back and URIC was
  // not done, so their entered high values must not show.
  expect(tests).toEqual([
    expect.stringMatching(/Flagged 1\/2(?!.*not yet released)/),
    expect.stringContaining('All normal · not yet released'),
    expect.stringMatching(/1 High .*not yet released/),
    expect.not.stringContaining('High'),
    expect.not.stringContaining('High'),
  ]);
});

test('whoever enters results sees all marks and values in “Enter results”', async () => {
  const { marks, tests } = await openInvoice('laboratory/worklist/Enter');
  expect(marks).toMatch(/Out of range: CBC low, CRP high, ALB high, URIC high$/);
  expect(tests).toEqual(['Flagged 1/2', 'All normal', '1 High', '1 High', '1 High'].map(text => expect.stringContaining(text)));
  expect(tests.join()).not.toContain('not yet released');
});
