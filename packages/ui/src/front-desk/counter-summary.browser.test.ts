/*
 * Checks the one-line summary of a day's figures in a browser, with a made-up statement as the
 * response. The first test covers the whole lab and the choice of another day, the others this
 * computer alone. They hold requests back and then answer or refuse them one by one, so that each
 * test decides the order in which responses arrive.
 */
import { expect, test } from 'vitest';
import { STATEMENT } from '../../page/made-up-money.ts';
import { openScene } from '../../test/scene.ts';

const OPTIONS = { clockAt: '2026-11-07T20:00:00Z', viewport: { width: 1500, height: 700 } }; // 1:30 am on the 8th in Kerala
const billed = (netPaise: number) => ({ ...STATEMENT, summary: { ...STATEMENT.summary, netPaise } });

test('the figures of a day add later payments, subtract refunds and name their day', async () => {
  const scene = await openScene('front-desk/counter-summary/WholeLab', OPTIONS);
  const today = scene.getByRole('region', { name: 'Today’s figures' });
  await today.waitFor();
  expect(await today.locator('[title]').evaluateAll(figures => figures.map(figure => figure.getAttribute('title')))).toEqual([
    'Today: ₹1,23,456.50',
    'Cash: ₹42,650',
    'UPI and card: ₹65,050.50',
    'Pending: ₹17,256',
    'Invoices: 127',
  ]);
  // At 1:30 am in Kerala the date in UTC is still the 7th, but the lab's day is the 8th. That day
  // starts at 18:30 UTC on the 7th, because India is 5 hours 30 minutes ahead.
  expect((await scene.calls('statementLab')).at(-1)).toEqual(['2026-11-07T18:30:00.000Z', '2026-11-08T18:29:59.999Z']);
  await scene.getByRole('button', { name: '5 November' }).click();
  await scene.getByRole('region', { name: 'Figures for 5 Nov' }).getByText('Thu 5 Nov').waitFor();
});

test('the newest response is shown, and users without the right to see the figures see nothing', async () => {
  const scene = await openScene('front-desk/counter-summary/ThisComputer', OPTIONS);
  const card = scene.getByRole('region', { name: 'This computer today' });
  await card.waitFor();
  await scene.hold('statementHere');
  await scene.finishSync();
  await scene.finishSync();
  // The second request is answered first, with 20,000 paise (₹200). The late response to the first
  // one, ₹100, must not replace it.
  await scene.answer('statementHere', billed(20_000), 1);
  await scene.answer('statementHere', billed(10_000));
  expect(await card.innerText()).toContain('₹200');
  await scene.finishSync();
  await scene.refuse('statementHere', 'INTERNAL');
  await scene.getByText('Figures could not be read').waitFor();
  await scene.finishSync();
  await scene.refuse('statementHere', 'FORBIDDEN');
  // Neither the figures nor an error message may remain.
  expect([await card.count(), await scene.getByText('Figures could not be read').count()]).toEqual([0, 0]);
  await scene.finishSync();
  await scene.refuse('statementHere', 'DAYS_NOT_HELD');
  await scene.getByText('This computer doesn’t have this day’s figures').waitFor();
});

test('after the first invoice of the day, the figures say “1 invoice”', async () => {
  const scene = await openScene('front-desk/counter-summary/ThisComputer', {
    ...OPTIONS,
    held: ['statementHere'],
    asShipped: true,
  });
  // The first request is held from the start, so the count of 1 is the first one shown.
  await scene.answer('statementHere', { ...STATEMENT, summary: { ...STATEMENT.summary, patientInvoiceCount: 1 } });
  await scene.getByText('1 invoice', { exact: true }).waitFor();
});
