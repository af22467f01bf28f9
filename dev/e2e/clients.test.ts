// Tests the end of a month with the lab's clients in the real window. The results are compared with the server and the counter.
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { type ClientStatement, DEFAULT_TIME_ZONE } from '@orvane/contracts';
import { calendarDate, sum } from '@orvane/domain';
import { beforeAll, expect, it } from 'vitest';
import { readXlsx } from '../../src/main/files/read-xlsx.ts';
import { drawnText } from '../../src/main/pdf/drawn-text.fixture.ts';
import { demoId } from '../lab-server/src/demo/index.ts';
import { draftOf } from '../lab-server/test/draft.ts';
import { type AtWork, answerLate, ask, openAtWork } from './at-work.ts';
import { saveReport, standInForOutside } from './outside.ts';

const CLIENT = 'Pampa Valley Hospital';
const outside = standInForOutside();

/**
 * The tests run in order and share this window and client. The payment of the first test is
 * expected again in the statements below, so a test can't be moved or run alone without care.
 */
let work: AtWork;
let clientId: string;
beforeAll(async () => {
  work = await openAtWork('anjali', { withPastDays: true, env: outside.env });
  const { clients } = await ask(work.page, 'getClientsSetup');
  clientId = clients.find(({ name }) => name === CLIENT)?.id ?? '';
});

/**
 * Takes the first match because a name can occur twice on the page, and Playwright refuses to
 * click a locator with several matches. Use `inDialog` for a button whose name is also on the page
 * behind the dialog, such as "Issue statement".
 */
const press = (name: string) => work.page.getByRole('button', { name, exact: true }).first().click();
const tab = (name: string) => work.page.getByRole('tab', { name }).click();
const inDialog = (name: string) => work.page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
/**
 * Turns a shown amount into paise: "₹1,000.50" becomes 1000.5 and then 100050. The rounding is
 * needed because a product such as 4.35 * 100 comes out slightly below 435.
 */
const rupees = (text: string) => Math.round(Number(text.replaceAll(/[₹,]/g, '')) * 100);

async function openClient() {
  await press('Finance');
  await press('Clients');
  await press(CLIENT);
}
async function openBilling(screen: string) {
  await press('Setup');
  await press('Billing');
  await press(screen);
}

/** The client's debt as shown in the summary, in the ledger and by the back end. */
async function owed() {
  const { page } = work;
  const summary = page.getByRole('region', { name: 'Owes now' }).getByText('₹').first();
  const ledger = page.getByRole('row', { name: /Owed now/ }).getByText('₹');
  // The back end is asked separately, so that two places on the screen which share the same wrong
  // figure don't pass as correct.
  const { owedPaise } = await ask(page, 'clientDayBook', clientId, null, null);
  return [rupees(await summary.innerText()), rupees(await ledger.innerText()), owedPaise];
}

it('records a payment once, and shows the same balance everywhere', async () => {
  await openClient();
  const [before = 0, ...others] = await owed();
  expect(others).toEqual([before, before]);
  await press('Record payment');
  // The keys below go to the focused element, so typing must wait for the dialog.
  await work.page.getByRole('dialog').waitFor();
  await work.page.keyboard.type('1,000.50');
  await work.page.keyboard.press('Enter');
  await work.page.keyboard.press('Enter');
  // Enter is pressed twice, but the debt may fall by one payment of ₹1,000.50, which is 100,050
  // paise. A payment recorded twice would lower it by 200,100.
  const after = before - 100_050;
  // The three figures are read one after another and may be updated at different moments, so they
  // are polled until they agree.
  await expect.poll(owed).toEqual([after, after, after]);
  expect(await work.page.getByRole('dialog').count()).toBe(0);
});

it('issues a monthly statement that ends with the balance of the ledger, and issues it again with a reason', async () => {
  const { page } = work;
  await press('Previous month');
  // The balance is kept as the text on the screen, so the statement must match it in its format as
  // well as in its value.
  const balance = await page
    .getByRole('row', { name: /Balance on/ })
    .getByText('₹')
    .innerText();
  const card = page.getByRole('region', { name: 'Statement card' });
  await press('Issue statement');
  await inDialog('Issue statement');
  await card.waitFor();
  expect(await page.getByRole('group', { name: 'Statement figures' }).innerText()).toContain(`Owed at the end\n${balance}`);
  await page.keyboard.press('Escape');
  await press('Issue statement');
  // This first attempt gives no reason on purpose: it must be refused with the message below, and
  // it succeeds once the reason is filled in.
  await inDialog('Issue again');
  await page.getByText('A statement was already issued for this month. Give the reason for issuing it again.').waitFor();
  await page.getByLabel('Reason for issuing again').fill('The first one was lost');
  await page.keyboard.press('Enter');
  await card.getByText('The first one was lost').waitFor();
  const issued = await ask(page, 'clientStatements', clientId);
  // Issuing again adds a second statement with its own number, and the first one stays in the
  // list. The client must have no statements before this test.
  expect(new Set(issued.map(({ number }) => number)).size).toBe(2);
  await page.keyboard.press('Escape');
});

const REASON = 'The tax number was missing';

/** Issues this month's statement, with a reason if it was issued before. Returns it as the server has stored it. */
async function issueThisMonth(): Promise<ClientStatement> {
  const { page } = work;
  await press('Issue statement');
  const month = page.getByRole('combobox', { name: 'Statement month' });
  await month.selectOption({ index: 0 });
  // The month is read back from the form, so that it can be compared with the months of the
  // statements already issued. That decides both whether a reason is needed and which name the
  // dialog's button has.
  const shown = await month.inputValue();
  const isAgain = (await ask(page, 'clientStatements', clientId)).some(issued => issued.month === shown);
  if (isAgain) await page.getByLabel('Reason for issuing again').fill(REASON);
  await inDialog(isAgain ? 'Issue again' : 'Issue statement');
  await page.getByRole('region', { name: 'Statement card' }).waitFor();
  // Relies on the server listing the newest statement last.
  const statement = (await ask(page, 'clientStatements', clientId)).at(-1);
  if (!statement) throw new Error('No statement was issued');
  return statement;
}

/**
 * Gives a line its sign from the client's side: an invoice adds to the debt, and any other kind
 * lowers it. The payment of 100,050 paise therefore counts as -100,050.
 */
const owedBy = ({ kind, amountPaise }: ClientStatement['lines'][number]) =>
  kind === 'patient-invoice' ? amountPaise : -amountPaise;

/** A statement's amounts in paise, in the order in which every copy shows them: first its seven sums, then its lines. */
const moneyIn = (statement: ClientStatement): number[] => [
  statement.openingPaise,
  statement.changesToEarlierPaise,
  statement.billedPaise,
  0 - statement.cancelledPaise,
  0 - statement.paidPaise,
  statement.closingPaise,
  statement.inAdvancePaise,
  ...statement.lines.map(owedBy),
];

it('prints and saves statements that agree to the paisa with the balance and the day books, even when issued again', async () => {
  const { page } = work;
  await page.reload();
  await openClient();
  const [owedPaise, ...others] = await owed();
  expect(others).toEqual([owedPaise, owedPaise]);

  // Both rounds do the same. In the second one, `issueThisMonth` finds the statement of the first
  // and therefore gives a reason.
  for (const _ of ['issued', 'issued again']) {
    const statement = await issueThisMonth();
    const { month, number, reason, openingPaise, changesToEarlierPaise, closingPaise, lines } = statement;
    expect(closingPaise).toBe(owedPaise);
    // This is the payment recorded in the first test.
    expect(lines).toContainEqual(expect.objectContaining({ kind: 'payment', amountPaise: 100_050 }));
    // `issuedAt` is a moment, and which day it falls on depends on the time zone. The day book
    // must end on the lab's day.
    const days = { from: `${month}-01`, to: calendarDate(statement.issuedAt, DEFAULT_TIME_ZONE) };
    const account = await ask(page, 'clientDayBook', clientId, days.from, days.to);
    // The statement shows later changes to earlier months apart from its opening balance, while
    // the day book has both in the amount brought forward.
    expect(openingPaise + changesToEarlierPaise).toBe(account.broughtForwardPaise);
    expect(account.broughtForwardPaise + sum(lines, owedBy)).toBe(account.owedPaise);
    const balances = await ask(page, 'listClientBalances', month);
    // A client who has paid in advance counts as zero here and doesn't lower what the others owe:
    // balances of 500 and -200 give 500, not 300.
    expect((await ask(page, 'dayBook', days)).apart.clientsOwedPaise).toBe(sum(balances, one => Math.max(one.owedPaise, 0)));

    // `moneyIn` subtracts from 0 instead of negating, because `toEqual` tells 0 from -0 and an
    // amount read as "0.00" gives 0.
    const money = moneyIn(statement);
    await press('Print');
    await page.getByText('Opened in the computer’s PDF viewer. Print it from there.').waitFor();
    const printed = outside.opened().at(-1) ?? '';
    expect(basename(printed)).toBe(`Statement ${number}.pdf`);
    // The copy opened for printing and the saved one must pass the same checks.
    for (const pdf of [readFileSync(printed), await saveReport(page, outside, 'PDF')]) {
      const texts = drawnText(pdf).flatMap(runs => runs.map(({ text }) => text));
      expect(texts).toContain(`Statement ${number}`);
      // Picks the texts that consist of an amount alone, such as "1,000.50". Their order and
      // number must match too, so a missing or an additional amount in the PDF fails the test.
      expect(texts.filter(text => /^-?[\d,]+\.\d\d$/.test(text)).map(rupees)).toEqual(money);
      if (reason) expect(texts).toContainEqual(expect.stringContaining(`(${reason})`));
    }
    const workbook = await readXlsx(await saveReport(page, outside, 'Spreadsheet'));
    // After its first row, the sheet must have exactly seven rows, with the statement's sums in
    // the second column. The lines of the statement are not compared here.
    expect(workbook.slice(1).map(([, amount = '']) => rupees(amount))).toEqual(money.slice(0, 7));
    // Closes the card. Otherwise the next round could take the old card for the one it waits for.
    await page.keyboard.press('Escape');
  }
  expect((await ask(page, 'clientStatements', clientId)).at(-1)?.reason).toBe(REASON);
});

it('gives a client a special rate, which the counter charges after the next sync', async () => {
  const { page } = work;
  await tab('Rates');
  await page.getByLabel('Find a test or package').fill('fbs');
  await page.getByRole('option', { name: 'Glucose, fasting' }).waitFor();
  await page.keyboard.press('Enter');
  await page.getByRole('textbox', { name: 'Client’s rate' }).waitFor();
  await page.keyboard.type('41.5');
  await page.keyboard.press('Enter');
  await page.getByRole('cell', { name: '₹41.50' }).waitFor();
  // The new rate must reach this computer before the quote is asked for. The typed 41.5 then comes
  // back as 4150 paise.
  await ask(page, 'syncNow');
  const patientInvoiceChannelId = demoId('channel', 'hospitals');
  const quote = await ask(
    page,
    'quotePatientInvoice',
    draftOf(randomUUID(), ['FBS'], { clientId, patientInvoiceChannelId, clientPays: true }),
  );
  expect(quote).toMatchObject({ items: [{ pricePaise: 4150 }] });
});

it('offers a new payment mode to clients and at the counter, and saves a new phone number of a doctor', async () => {
  const { page } = work;
  await openBilling('Charges and payment');
  await press('Add payment mode');
  await page.keyboard.type('Wallet');
  await page.getByLabel('Code', { exact: true }).fill('wal');
  await page.keyboard.press('Enter');
  await page.getByRole('cell', { name: 'WAL', exact: true }).waitFor();
  await ask(page, 'syncNow');
  // The code was typed as "wal", but it is held in capitals.
  const held = await ask(page, 'invoicingSetup');
  expect(held?.paymentModes).toContainEqual(expect.objectContaining({ code: 'WAL', name: 'Wallet' }));

  await openBilling('Doctors');
  await page.getByLabel('Phone', { exact: true }).fill('0484 555 0199');
  await press('Save');
  await page.getByRole('region', { name: 'Doctor card' }).getByText('0484 555 0199').waitFor();

  await openClient();
  await press('Record payment');
  // Selecting fails if the mode isn't offered, so this line is the check. Escape then leaves the
  // dialog without recording a payment.
  await page.getByRole('combobox', { name: 'Mode' }).selectOption('Wallet');
  await page.keyboard.press('Escape');
});

it('deactivates a client in its own lab if the user changes the lab at once, and shows the other lab’s clients then', async () => {
  const { page, server } = work;
  await ask(page, 'createLab', 'Kayal Hills');
  // Selecting the current lab again loads the new list of labs.
  await ask(page, 'pickLab', server.lab.id);
  await page.reload();
  await openClient();
  // Late answers keep the deactivation under way while the user is already changing the lab.
  await answerLate(page, 300);
  await page.getByRole('button', { name: `More for ${CLIENT}` }).click();
  await page.getByRole('menuitem', { name: 'Deactivate' }).click();
  await press('Anjali Varkala');
  await page.getByRole('button', { name: 'Working lab: ' }).click();
  await page.getByRole('menuitemradio', { name: 'Kayal Hills' }).click();
  await page.getByRole('status', { name: 'Looking at another lab' }).waitFor();
  await press('Clients');
  await page.getByText('No clients yet').first().waitFor();
  expect(await ask(page, 'getClientsSetup')).toMatchObject({ clients: [] });
  // The clients are read for the lab that is currently picked, so the first lab has to be picked
  // again before its client can be checked.
  await ask(page, 'pickLab', server.lab.id);
  const { clients } = await ask(page, 'getClientsSetup');
  expect(clients.find(({ id }) => id === clientId)).toMatchObject({ hidden: true });
});
