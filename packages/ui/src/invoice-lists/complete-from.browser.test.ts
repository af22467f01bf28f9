/*
 * Opens the lists in a browser and checks what their footers say about invoices that are not
 * shown. The tests about left-out invoices hold a request, trigger it by typing or by a finished
 * sync, and answer it with made-up data. So each test decides itself whether older invoices are
 * left out.
 */
import { expect, test } from 'vitest';
import { invoiceLine, listedInvoice, TODAY } from '../../page/made-up-invoices.ts';
import { openWithOwnClock } from '../../test/scene.ts';

test.each(['Results', 'Invoices', 'Money'])(
  '%s: during a search, the footer says from which day on no finished invoice is missing',
  async list => {
    const scene = await openWithOwnClock(`reading/typed-whole/${list}`);
    const since = scene.getByText('This computer has all invoices since 8 May.');
    if (list === 'Money') await scene.getByRole('button', { name: 'All', exact: true }).click();
    // `count()` doesn't wait. Without this wait, the check for 0 below could pass merely because
    // the list hasn't loaded yet.
    await scene.getByText('3 invoices', { exact: true }).waitFor();
    expect(await since.count()).toBe(0);
    await scene.getByRole('searchbox').fill('anu');
    await since.waitFor();
  },
);

test.each(['Results', 'Invoices', 'Samples'])('%s: the footer says if a search leaves out older invoices', async list => {
  const scene = await openWithOwnClock(`reading/typed-whole/${list}`);
  await scene.getByText('3 invoices', { exact: true }).waitFor();
  if (list === 'Results') await scene.getByRole('button', { name: /^All/ }).click();
  // The request must be held before the text is typed, or the search could be answered before the
  // test supplies its own result.
  await scene.hold('findPatientInvoice');
  await scene.getByRole('searchbox').fill('anu');
  const { patientInvoiceId } = invoiceLine(2);
  await scene.answer('findPatientInvoice', [{ patientInvoiceId, labBusinessDay: TODAY, hasMore: true }]);
  // All samples that wait are listed in any case.
  const isComplete = list === 'Samples';
  await scene.getByText(isComplete ? '3 invoices' : 'Not all matches. Type more to find older ones.').waitFor();
  // The pattern covers both footer texts, because a footer shows only one of them: the note about
  // left-out matches replaces the one about the first complete day. Samples show neither.
  expect(await scene.getByText(/Not all|has all invoices/).count()).toBe(isComplete ? 0 : 1);
});

// The last value tells whether the note is expected. Today, “2” can only be a short number, while
// “0484” may be part of a phone number and so may match older invoices too. On another day, the
// note appears for a name as well.
test.each([
  // Current work contains all samples that wait, and a search for a short number doesn't look in phone numbers.
  ['today', '2', false],
  ['today', '0484', true],
  ['another day', 'anu', true],
])('on %s, a search for waiting samples by “%s” says if it leaves out some: %s', async (day, typed, isSaid) => {
  const scene = await openWithOwnClock('reading/typed-whole/Samples');
  await scene.getByText('3 invoices', { exact: true }).waitFor();
  if (day !== 'today') await scene.getByRole('button', { name: 'Previous day' }).click();
  await scene.hold('findPatientInvoice');
  await scene.getByRole('searchbox').fill(typed);
  const { patientInvoiceId } = invoiceLine(2);
  await scene.answer('findPatientInvoice', [{ patientInvoiceId, labBusinessDay: TODAY, hasMore: true }]);
  // The new count shows that the answer has arrived. Only then does counting the note without
  // waiting mean anything.
  await scene.getByText('1 invoice').waitFor();
  expect(await scene.getByText('Not all matches.').count()).toBe(isSaid ? 1 : 0);
});

test('the list of invoices with money due says if it leaves out older ones', async () => {
  const scene = await openWithOwnClock('reading/typed-whole/Money');
  // One more than the 100 invoices that the list shows, so exactly one is left out. Without the
  // first one, the second answer has 100, and the note must disappear.
  const due = Array.from({ length: 101 }, (_, n) => listedInvoice(n + 1, { balanceDuePaise: 10_000 }));
  const leftOut = scene.getByText('Not all invoices. Search to find older ones.');
  await scene.getByText('3 invoices', { exact: true }).waitFor();
  await scene.hold('listPatientInvoices');
  await scene.finishSync();
  await scene.answer('listPatientInvoices', due);
  await leftOut.waitFor();
  await scene.getByText(/^100 invoices/).waitFor();
  await scene.finishSync();
  await scene.answer('listPatientInvoices', due.slice(1));
  await leftOut.waitFor({ state: 'detached' });
});
