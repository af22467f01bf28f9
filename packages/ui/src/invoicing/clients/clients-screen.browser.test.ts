/*
 * Drives the clients screen in a browser with made-up data, and checks both what the user sees and
 * which requests were sent. Each test opens its own scene at a fixed time. `hold` keeps back the
 * responses to a call until the test gives one with `answer` or `refuse`, so that it can act while
 * a request is running; `calls` returns the arguments sent so far. A call must therefore be held
 * before the step that sends it. Money is typed in rupees and expected in paise, and percentages
 * are expected in basis points.
 */
import { expect, test } from 'vitest';
import { BLOOD_COUNT, HAEMOGLOBIN } from '../../../page/made-up-catalog.ts';
import { CLIENTS, DAY_BOOK, statement } from '../../../page/made-up-clients.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * This client, Vembanad Nursing Home, is already open when the scene starts. That is why many
 * tests act on it without choosing it first.
 */
const FIRST = idOf(611);
/**
 * The clock makes 8 November 2026 today, so the latest complete month is October. Calls that the
 * screen makes while opening must be named in `held`, because holding them afterwards would be too
 * late.
 */
const open = (held: NonNullable<Parameters<typeof openScene>[1]>['held'] = [], viewport = { width: 1280, height: 800 }) =>
  openScene('invoicing/clients/Clients', { clockAt: '2026-11-08T06:00:00.000Z', held, viewport });
/**
 * The name must match exactly, since "Record" would otherwise also find "Record payment".
 */
const button = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
const tab = (scene: SceneWindow, name: string) => scene.getByRole('tab', { name });
/** True if the element is neither scrolled out of view nor covered by another one. */
const isInSight = (part: Element) => {
  // Looks at a point 20 pixels from the left and 5 above the bottom edge. Outside the window,
  // elementFromPoint returns null, and `contains(null)` is false, so a part whose bottom is cut
  // off counts as out of sight.
  const { left, bottom } = part.getBoundingClientRect();
  return part.contains(document.elementFromPoint(left + 20, bottom - 5));
};
const menu = async (scene: SceneWindow, name: string, item: string) => {
  await button(scene, `More for ${name}`).click();
  await scene.getByRole('menuitem', { name: item }).click();
};
/**
 * The ids of all payment requests, in the order sent. The size of a Set of them tells how many
 * separate payments the server would see.
 */
const ids = async (scene: SceneWindow) =>
  (await scene.calls('recordClientPayment')).map(([, input]) => (input as { id: string }).id);

test('a payment being sent can not be closed or sent twice, and a retry uses the same id', async () => {
  const scene = await open();
  await button(scene, 'Record payment').click();
  // Nothing is clicked before typing, so this also relies on the dialog putting the focus in the
  // amount field.
  await scene.keyboard.type('5000');
  await scene.getByLabel('Mode').selectOption('Bank transfer');
  await scene.getByLabel('Note (optional)').fill(' Ref 44121 ');
  // This day is after the clock's 8 November. The form must refuse it before anything is sent.
  await scene.getByLabel('Paid on').fill('2026-11-30');
  await scene.keyboard.press('Enter');
  await scene.getByText('The day paid cannot be after today.').waitFor();
  await scene.getByLabel('Paid on').fill('2026-11-07');
  await scene.hold('recordClientPayment');
  await scene.keyboard.press('Enter');
  // The first request is still held, so this second Enter must not send another one.
  await scene.keyboard.press('Enter');
  await button(scene, 'Recording…').waitFor();
  await scene.keyboard.press('Escape');
  // While the payment is being sent, Escape and Cancel do nothing and there is no Close button.
  // Otherwise the user could leave without learning whether it was recorded.
  expect(await button(scene, 'Cancel (Esc)').isDisabled()).toBe(true);
  expect(await button(scene, 'Close').count()).toBe(0);
  await scene.refuse('recordClientPayment', 'OFFLINE');
  await scene.getByText('It may be recorded already. Try again here: it will count only once.').waitFor();
  await button(scene, 'Record').click();
  // The two requests are the one refused as offline and the retry. A third would mean that the
  // late day or the second Enter had sent something.
  await expect.poll(async () => (await ids(scene)).length).toBe(2);
  // 5000 rupees are 500,000 paise, the chosen mode is sent as its code, and the spaces around the
  // note are gone.
  const sent = { id: expect.any(String), amountPaise: 500_000, modeCode: 'neft', paidOn: '2026-11-07', note: 'Ref 44121' };
  expect((await scene.calls('recordClientPayment'))[0]).toEqual([FIRST, sent]);
  // Both attempts carry the same id, by which the server can tell that they are one payment.
  expect(new Set(await ids(scene)).size).toBe(1);
  await scene.answer('recordClientPayment', {} as never);
  await expect.poll(() => scene.getByRole('dialog').count()).toBe(0);
  // A newly opened dialog must use a new id. With the old one, a second payment of the same amount
  // would pass for a repeat of the first.
  await button(scene, 'Record payment').click();
  await scene.keyboard.type('5000');
  // Tab moves to the "Previous day" arrow. Enter on it must submit the form, not change the day.
  await scene.keyboard.press('Tab');
  await scene.keyboard.press('Enter');
  await expect.poll(async () => new Set(await ids(scene)).size).toBe(2);
  // The day is still today. If Enter had pressed the arrow, it would be 7 November.
  expect((await scene.calls('recordClientPayment')).at(-1)).toMatchObject([FIRST, { paidOn: '2026-11-08' }]);
});

test('the discount of a client whose patients pay themselves is shown as one that only the client gets', async () => {
  const scene = await open();
  await scene.locator(`[data-row="${idOf(612)}"]`).click();
  // The condition must appear with the discount in both places, because the patients of this
  // client don't get the 10%.
  await scene.getByText('Patient pays · 10% off when the client pays').waitFor();
  await scene.getByText('10% when the client pays', { exact: true }).waitFor();
});

test('a payment in cash says that no drawer’s count expects it', async () => {
  const scene = await open();
  await button(scene, 'Record payment').click();
  const note = scene.getByText('This cash is not part of any drawer’s count. Keep it separate.');
  // No mode has been chosen yet, so the notice shows that cash is the mode a new payment starts
  // with.
  await note.waitFor();
  await scene.getByLabel('Mode').selectOption('Bank transfer');
  expect(await note.count()).toBe(0);
});

test('an opening balance is recorded for a past day, and can be voided with a reason', async () => {
  const scene = await open();
  await menu(scene, 'Vembanad Nursing Home', 'Opening balance');
  // The paise after the point must survive: 9000.50 rupees become 900,050 paise.
  await scene.keyboard.type('9000.50');
  await scene.getByLabel('Note (optional)').fill(' Old books ');
  await scene.getByLabel('Owed as of').fill('2026-10-31');
  await scene.keyboard.press('Enter');
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  const sent = { id: expect.any(String), amountPaise: 900_050, asOf: '2026-10-31', note: 'Old books' };
  expect(await scene.calls('recordClientOpeningBalance')).toEqual([[FIRST, sent]]);

  await button(scene, 'Void opening balance').click();
  await scene.keyboard.type(' Entered twice ');
  await scene.keyboard.press('Enter');
  // The reason is sent without its outer spaces, and the entry is named by the id it has in the
  // made-up data.
  await expect.poll(() => scene.calls('voidClientOpeningBalance')).toEqual([[idOf(631), 'Entered twice']]);
});

// After a server error the reload starts by itself. After OFFLINE the screen first needs a
// successful "Try again", which is what the second function does.
test.each([
  ['SERVER_ERROR', async () => {}],
  ['OFFLINE', (scene: SceneWindow) => button(scene, 'Try again').click()],
])('after %s the whole account is reloaded, because the payment may have been recorded', async (code, reachServer) => {
  const scene = await open();
  const reads = () =>
    Promise.all(
      (['listClientBalances', 'clientDayBook', 'clientStatements', 'clientsOutstanding'] as const).map(
        async name => (await scene.calls(name)).length,
      ),
    );
  await button(scene, 'Record payment').click();
  await scene.keyboard.type('600');
  await scene.hold('recordClientPayment');
  await scene.keyboard.press('Enter');
  // Counted after the payment was sent and before it is refused, so that the requests made while
  // opening the screen don't matter.
  const before = await reads();
  await scene.refuse('recordClientPayment', code);
  await scene.getByText('It may be recorded already.').waitFor();
  await scene.keyboard.press('Escape');
  await reachServer(scene);
  // Balances, day book, statements and debts by age must each be read once more. A part left out
  // could go on showing the account without the payment.
  await expect.poll(reads).toEqual(before.map(count => count + 1));
});

test('clients keep their places in the list after a payment, until the sorting or filter changes', async () => {
  const scene = await open();
  const names = () =>
    scene
      .getByRole('list', { name: 'Clients' })
      .locator('[data-row]')
      .evaluateAll(rows => rows.map(row => row.getAttribute('aria-label')?.split(' ')[0]));
  // The number in the button is the count of clients who owe something. It drops to 2 further
  // down, although the list keeps its three rows.
  await button(scene, 'Owes 3').click();
  expect(await names()).toEqual(['Vembanad', 'Thekkekuttukaranveettil', 'Pampa']);
  await button(scene, 'Record payment').click();
  // This is the whole debt of the first client, who would drop out of the filtered list if it were
  // built again at once.
  await scene.keyboard.type('12450.50');
  await scene.hold('listClientBalances');
  await scene.keyboard.press('Enter');
  const owing = (number: number, owedPaise: number) => ({
    clientId: idOf(number),
    name: '',
    billedThisMonthPaise: 0,
    paidThisMonthPaise: 0,
    owedPaise,
  });
  // The first client now owes nothing, and client 614 owes more than 613. Both the filter and the
  // sorting would change the list, yet the rows must stay where they are.
  await scene.answer('listClientBalances', [owing(611, 0), owing(613, 60_000), owing(614, 70_000)]);
  await button(scene, 'Owes 2').waitFor();
  expect(await names()).toEqual(['Vembanad', 'Thekkekuttukaranveettil', 'Pampa']);
  // A new search is a change of the filter, so now the list is built again: the paid client is
  // gone and the other two have changed places.
  await scene.getByLabel('Search clients').fill('a');
  expect(await names()).toEqual(['Pampa', 'Thekkekuttukaranveettil']);
});

test('if the ledger shows a newer balance than the summary, the summary is reloaded', async () => {
  const scene = await open();
  const summary = scene.getByRole('group', { name: 'Client summary' });
  await summary.getByText('₹12,450.50').waitFor();
  await summary.getByText('₹1,350 billed this month').waitFor();
  await scene.hold('clientDayBook', 'listClientBalances');
  await button(scene, 'Previous month').click();
  // The ledger now says ₹12,800.50 while the summary still says ₹12,450.50. This difference is
  // what makes the screen read the balances again.
  await scene.answer('clientDayBook', { ...DAY_BOOK, owedPaise: 1_280_050, lines: [] });
  const ledgers = (await scene.calls('clientDayBook')).length;
  const balance = { clientId: FIRST, name: '', billedThisMonthPaise: 170_000, paidThisMonthPaise: 0, owedPaise: 1_280_050 };
  await scene.answer('listClientBalances', [balance]);
  await summary.getByText('₹12,800.50').waitFor();
  // Both sides now agree, so the ledger is not read again. Otherwise the two could keep reloading
  // each other.
  expect((await scene.calls('clientDayBook')).length).toBe(ledgers);

  // The reverse case: another change reloads the list, whose balance is then newer than the ledger's.
  await menu(scene, 'Vembanad Nursing Home', 'Deactivate');
  await scene.answer('listClientBalances', [{ ...balance, owedPaise: 1_300_050 }]);
  // There is a day book request to answer here only because the newer balance made the ledger
  // reload.
  await scene.answer('clientDayBook', { ...DAY_BOOK, owedPaise: 1_300_050 });
  await summary.getByText('₹13,000.50').waitFor();
});

test('undoing a deactivation keeps changes saved since, and asks before it discards typed text', async () => {
  const scene = await open();
  await menu(scene, 'Vembanad Nursing Home', 'Deactivate');
  await scene.getByText('Client deactivated.').waitFor();
  // Deactivating sends the client's other values along with `hidden`. Undo must therefore not send
  // this same record back, as it would bring back the old 12.5%.
  expect((await scene.calls('saveClient'))[0]).toEqual([
    {
      id: FIRST,
      patientInvoiceChannelId: idOf(602),
      name: 'Vembanad Nursing Home',
      clientPays: true,
      percentOffBp: 1250,
      hidden: true,
    },
  ]);
  await tab(scene, 'Details').click();
  await scene.getByLabel('Percent off').fill('20');
  await scene.keyboard.press('Control+s');
  // The disabled button shows that the save is complete. The phone number typed after it is then
  // the only unsaved input.
  await expect.poll(() => button(scene, 'Save').isDisabled()).toBe(true);
  await scene.getByLabel('Phone', { exact: true }).fill('1');
  await button(scene, 'Undo').click();
  await button(scene, 'Keep editing').click();
  // "Keep editing" cancels the undo and leaves the typed text as it was.
  expect(await scene.getByLabel('Phone', { exact: true }).inputValue()).toBe('1');
  await button(scene, 'Undo').click();
  await scene.getByRole('dialog').getByRole('button', { name: 'Discard changes' }).click();
  await expect.poll(() => scene.getByLabel('Phone', { exact: true }).inputValue()).toBe('0484 555 0112');
  // Undo changes only `hidden`: the 20% saved in between is kept as 2000 basis points, not set
  // back to 1250.
  expect((await scene.calls('saveClient')).at(-1)).toMatchObject([{ percentOffBp: 2000, hidden: false }]);
});

test('the next client opens once this one is saved, with a question only for unsaved or refused input', async () => {
  const scene = await open();
  const next = scene.locator(`[data-row="${idOf(612)}"]`);
  await tab(scene, 'Details').click();
  const phone = scene.getByLabel('Phone', { exact: true });
  await phone.fill('1');
  await scene.hold('saveClient');
  await phone.press('Enter');
  await next.click();
  // While the save is running, the click on the next client just waits. It needs no question yet,
  // since the save may well succeed.
  expect(await scene.getByRole('dialog').count()).toBe(0);
  await scene.refuse('saveClient', 'NOT_FOUND');
  // The save was refused, so this client stays open with its input instead of giving way to the
  // next one.
  expect(await next.getAttribute('aria-current')).toBe(null);
  await scene.keyboard.press('Escape');
  await lookUp(scene);
  await phone.press('Enter');
  // The save that is running holds "1", so "12" is unsaved even when that save succeeds. That is
  // why the question comes this time.
  await phone.fill('12');
  await next.click();
  await scene.answer('saveClient', CLIENTS);
  await button(scene, 'Keep editing').click();
  await scene.hold('saveClient');
  await phone.press('Enter');
  await next.click();
  await scene.answer('saveClient', CLIENTS);
  // Nothing was typed during this last save, so the next client opens without a question.
  await expect.poll(() => next.getAttribute('aria-current')).toBe('true');
});

test('after saving, the form shows the saved record and keeps what was typed in the meantime', async () => {
  const scene = await open();
  await tab(scene, 'Details').click();
  await scene.getByLabel('Percent off').fill('20');
  // Saving reads the setup before it sends the client and again afterwards. Holding it lets the
  // test change the record at each of these points.
  await scene.hold('getClientsSetup');
  await button(scene, 'Save').click();
  await button(scene, 'Saving…').waitFor();
  const [first, ...others] = CLIENTS.clients;
  if (!first) throw new Error('No client is made up');
  // Builds a setup in which only the first client differs, by the given terms.
  const heldWith = (terms: Partial<typeof first>) => ({ ...CLIENTS, clients: [{ ...first, ...terms }, ...others] });
  // Another computer has changed who pays, while the form was open.
  await scene.answer('getClientsSetup', heldWith({ clientPays: false }));
  // Typed while the first save is still running, so it belongs to the second save and must survive
  // the reload.
  await scene.getByLabel('Contact person').fill('Ravi');
  await scene.answer('getClientsSetup', heldWith({ clientPays: false, percentOffBp: 2000 }));
  await button(scene, 'Save').click();
  // This answers the read before the second save. Someone else has set 30% by then, and since the
  // user hasn't touched that field again, 3000 is what must be sent.
  await scene.answer('getClientsSetup', heldWith({ clientPays: false, percentOffBp: 3000 }));
  // Each save puts the user's own changes on top of the latest record. The first one sends
  // `clientPays: false` from the other computer together with the typed 20%.
  expect(await scene.calls('saveClient')).toMatchObject([
    [{ clientPays: false, percentOffBp: 2000, contactPerson: 'Sheela George' }],
    [{ clientPays: false, percentOffBp: 3000, contactPerson: 'Ravi' }],
  ]);
});

test('a new client typed offline can be saved later, and input typed while saving is kept', async () => {
  const scene = await open();
  await button(scene, 'New client').click();
  await scene.keyboard.type('Sai Hospital');
  await scene.hold('saveClient');
  await scene.keyboard.press('Enter');
  await scene.refuse('saveClient', 'OFFLINE');
  // The form is locked until "Try again" has reached the server, so the details can't change after
  // an attempt whose result is unknown.
  expect(await scene.getByLabel('Name', { exact: true }).isDisabled()).toBe(true);
  await button(scene, 'Try again').click();
  await button(scene, 'Save').click();
  await scene.hold('getClientsSetup');
  await scene.answer('saveClient', CLIENTS);
  const [[first], [second]] = (await scene.calls('saveClient')) as [{ id: string }][] as [[{ id: string }], [{ id: string }]];
  // The second attempt uses the first one's id, so that it can't create a second client if the
  // first was saved after all.
  expect(first.id).toBe(second.id);
  const [one] = CLIENTS.clients;
  if (!one) throw new Error('No client is made up');
  await scene.getByLabel('Address').fill('Beach Road');
  // The client was saved, but reloading the list fails.
  await scene.refuse('getClientsSetup', 'OFFLINE');
  await button(scene, 'Try again').click();
  await scene.answer('getClientsSetup', {
    ...CLIENTS,
    clients: [...CLIENTS.clients, { ...one, id: first.id, name: 'Sai Hospital' }],
  });
  // The card appears only for a saved client, so it shows that the new client has been found in
  // the reloaded list.
  await scene.getByRole('region', { name: 'Client card' }).getByText('Sai Hospital').waitFor();
  expect(await tab(scene, 'Details').getAttribute('aria-selected')).toBe('true');
  expect(await scene.getByLabel('Address').inputValue()).toBe('Beach Road');
  // The address was typed after the save was sent, so the screen must still report unsaved input.
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([true]);
  await button(scene, 'Discard changes').click();
  // Discarding goes back to the saved record, not to the empty form that the client started from.
  expect(await scene.getByLabel('Name', { exact: true }).inputValue()).toBe('Sai Hospital');
});

test('changing the dates reloads statements that had failed, and ignores late responses for the old dates', async () => {
  const scene = await open(['clientStatements', 'clientDayBook']);
  // React's strict mode sends each request twice. Index 1 is the second request, whose response counts.
  await scene.refuse('clientStatements', 'SERVER_ERROR', 1);
  await scene.getByText('The server had a problem. Try again shortly.').waitFor();
  await button(scene, 'Previous month').click();
  await scene.getByText('Reading the ledger…').waitFor();
  await scene.answer('clientStatements', [], 1);
  // Three day book requests are waiting: two for November and one for October. Index 1 is the
  // November one that would count, so the ledger must go on waiting. Once it is answered, index 1
  // is the request for October.
  await scene.answer('clientDayBook', DAY_BOOK, 1);
  await scene.getByText('Reading the ledger…').waitFor();
  await scene.answer('clientDayBook', { ...DAY_BOOK, lines: [] }, 1);
  await scene.getByText('Balance on 31 Oct 2026').waitFor();
  // The last request covers the whole previous month, from its first day to its last.
  expect((await scene.calls('clientDayBook')).at(-1)).toEqual([FIRST, '2026-10-01', '2026-10-31']);
});

// The second value lists the requests expected after the lost one. For September there are none:
// the statement exists already and is simply opened. August is a different month and needs its own
// request.
test.each([
  ['September 2026', []],
  ['August 2026', [[FIRST, '2026-08', null]]],
])('if the response for the statement of September is lost, a retry for %s issues %j', async (month, issued) => {
  const scene = await open();
  await button(scene, 'Issue statement').click();
  await scene.getByLabel('Statement month').selectOption('September 2026');
  // The statement is issued, but the screen doesn't get to know it and shows an error.
  await scene.loseAnswer('issueClientStatement');
  const issue = scene.getByRole('dialog').getByRole('button', { name: 'Issue statement' });
  await issue.click();
  await scene.getByText('The server had a problem. Try again shortly.').waitFor();
  await scene.getByLabel('Statement month').selectOption(month);
  await issue.click();
  await scene.getByRole('region', { name: 'Statement card' }).waitFor();
  expect(await scene.calls('issueClientStatement')).toEqual([[FIRST, '2026-09', null], ...issued]);
});

test('an older statement is not mistaken for the one being issued, even if the list is still loading', async () => {
  const scene = await open();
  // This statement has the same reason as the one typed below. Comparing reasons alone would take
  // it for the result of the new request.
  const earlier = [statement(5, { reason: 'Payment missing' })];
  const reads = async () => (await scene.calls('clientStatements')).length;
  const before = await reads();
  await scene.hold('clientStatements', 'issueClientStatement');
  await button(scene, 'Issue statement').click();
  // Strict mode makes the form send its request twice. Both wait for a response.
  await expect.poll(reads).toBe(before + 2);
  await scene.getByRole('dialog').getByRole('button', { name: 'Issue statement' }).click();
  // Indexes 0 and 1 are the form's own two requests, which stay unanswered. Index 2 is the read
  // that the click on the button started.
  await scene.answer('clientStatements', earlier, 2);
  // Without its list the form can't know that October was issued before, so it sends no reason and
  // learns of it from this refusal.
  await scene.refuse('issueClientStatement', 'REASON_REQUIRED');
  await scene.getByLabel('Reason for issuing again').fill('Payment missing');
  await scene.keyboard.press('Enter');
  await scene.answer('clientStatements', earlier, 2);
  // The second request must go out although a statement with the same reason is in the list.
  await expect
    .poll(() => scene.calls('issueClientStatement'))
    .toEqual([
      [FIRST, '2026-10', null],
      [FIRST, '2026-10', 'Payment missing'],
    ]);
});

test('a month that was already issued on another computer is issued again with a reason', async () => {
  const scene = await open();
  await button(scene, 'Issue statement').click();
  // The made-up data already has a statement for October, the month offered first, so the form
  // asks for a reason right away.
  await button(scene, 'Issue again').waitFor();
  await scene.getByLabel('Reason for issuing again').fill('For October');
  await scene.getByLabel('Statement month').selectOption('September 2026');
  await scene.hold('issueClientStatement');
  await scene.getByRole('dialog').getByRole('button', { name: 'Issue statement' }).click();
  // The list doesn't show September as issued, so the first request had no reason. "For October"
  // must not be sent with it, because it was typed for another month.
  await scene.refuse('issueClientStatement', 'REASON_REQUIRED');
  await scene.getByLabel('Reason for issuing again').fill(' Payment missing ');
  await scene.keyboard.press('Enter');
  await scene.answer('issueClientStatement', statement(2));
  expect(await scene.calls('issueClientStatement')).toEqual([
    [FIRST, '2026-09', null],
    [FIRST, '2026-09', 'Payment missing'],
  ]);
  await scene.getByRole('region', { name: 'Statement card' }).waitFor();
  const focused = () => scene.evaluate(() => document.activeElement?.ariaLabel ?? document.activeElement?.textContent);
  // Opening the statement removes the dialog, and the focus must move to the way back instead of
  // getting lost.
  await expect.poll(focused).toContain('Back to');
  await scene.keyboard.press('Escape');
  await scene.getByRole('region', { name: 'Client card' }).waitFor();
  // When the statement closes, the focus goes to the selected tab.
  await expect.poll(focused).toBe('Ledger');
});

test('a rate can be added by keyboard, and a removed rate is restored by Undo during a reload', async () => {
  const scene = await open();
  await tab(scene, 'Rates').click();
  await scene.getByLabel('Find a test or package').fill('cbc');
  await scene.getByRole('option', { name: /Already priced/ }).waitFor();
  // Enter on a test that already has a rate adds nothing, but it must make room for the next code.
  // Otherwise "hb" would be added to "cbc" and find nothing.
  await scene.keyboard.press('Enter');
  await scene.keyboard.type('hb');
  await scene.getByRole('option', { name: 'Haemoglobin' }).waitFor();
  await scene.keyboard.press('Enter');
  await scene.getByRole('textbox', { name: 'Client’s rate' }).waitFor();
  await scene.keyboard.type('400');
  await scene.keyboard.press('Enter');
  await expect
    .poll(() => scene.calls('saveRate'))
    .toMatchObject([[{ clientId: FIRST, rate: { kind: 'price', pricePaise: 40_000 } }]]);

  // Keeps the reload after the removal unfinished, so that Undo is pressed while it is still
  // running.
  await scene.hold('listClientBalances');
  await button(scene, 'Remove the rate for CBC · Complete blood count').click();
  await scene.getByText('Removed CBC rate').waitFor();
  await button(scene, 'Undo').click();
  // Undo saves the rate just as it was, as 12.5% and not as the price that this came to.
  await expect
    .poll(async () => (await scene.calls('saveRate')).at(-1))
    .toMatchObject([{ rate: { kind: 'percent-off', basisPoints: 1250 } }]);
});

/** Adds a rate for haemoglobin, which has none yet. */
async function addRate(scene: SceneWindow, typed: string) {
  await scene.getByLabel('Find a test or package').fill('hb');
  await scene.getByRole('option', { name: 'Haemoglobin' }).waitFor();
  await scene.keyboard.press('Enter');
  // The row must be there before the rate is typed, since earlier keys would not reach its field.
  await scene.getByRole('row', { name: /^New rate for HB/ }).waitFor();
  await scene.keyboard.type(typed);
  await scene.keyboard.press('Enter');
}

const ignoredKeysNotice = (scene: SceneWindow) => scene.getByText('Your last keys or clicks may not have been used.');

test('the next code can be typed while a rate is being saved, but Enter picks it only afterwards', async () => {
  const scene = await open();
  await tab(scene, 'Rates').click();
  const search = scene.getByLabel('Find a test or package');
  await search.focus();
  // The first code matches nothing and the second already has a rate, so neither opens a row.
  for (const typed of ['lippid', 'cbc']) {
    await scene.keyboard.type(typed);
    await scene.keyboard.press('Enter');
  }
  await scene.getByText('CBC already has a rate. Change it in the list.').waitFor();
  await scene.hold('saveRate');
  await addRate(scene, '250');
  // Both the code and the number after it are typed during the save. Enter can't pick a test then,
  // so "300" has no rate field to go to and must not end up behind "crpp".
  for (const typed of ['crpp', '300']) {
    await scene.keyboard.type(typed);
    await scene.keyboard.press('Enter');
  }
  await ignoredKeysNotice(scene).waitFor();
  await scene.answer('saveRate', CLIENTS);
  // One request for ₹250: the keys typed during the save didn't start another.
  expect(await scene.calls('saveRate')).toMatchObject([[{ itemId: HAEMOGLOBIN.id, rate: { pricePaise: 25_000 } }]]);
  expect(await search.inputValue()).toBe('crpp');

  // The client would be billed the list price for the item that was typed but not added.
  await scene.clock.runFor(1000);
  const next = scene.locator(`[data-row="${idOf(612)}"]`);
  await next.click();
  await button(scene, 'Keep editing').click();
  await search.press('Enter');
  // The earlier "lippid" is named too, because that test was not added either and would be easy to
  // forget.
  await scene.getByText('No test or package matches “lippid” or “crpp”.').waitFor();
  await search.press('Escape');
  // Escape has cleared the codes that were not found, so this click needs no question.
  await next.click();
  await expect.poll(() => next.getAttribute('aria-current')).toBe('true');
});

test('leaving asks about an unconfirmed rate, and about one that is still being saved after three seconds', async () => {
  const scene = await open();
  await tab(scene, 'Rates').click();
  const next = scene.locator(`[data-row="${idOf(612)}"]`);
  await button(scene, 'Edit rate').first().click();
  await scene.getByLabel('Client’s rate').fill('10');
  // The new rate was typed but not confirmed, so leaving has to ask.
  await next.click();
  await button(scene, 'Keep editing').click();
  await scene.hold('saveRate');
  await scene.getByLabel('Client’s rate').press('Enter');
  await next.click();
  // During the first seconds of a save, the click neither opens the next client nor needs an
  // answer.
  expect(await next.getAttribute('aria-current')).toBe(null);
  await scene.clock.runFor(3000);
  // After three seconds without a response, the user may decide to leave instead of waiting any
  // longer.
  await button(scene, 'Leave').click();
  await expect.poll(() => next.getAttribute('aria-current')).toBe('true');
});

test('a unit typed with a rate is used: "10%" is 10 per cent, not ₹10', async () => {
  const scene = await open();
  await tab(scene, 'Rates').click();
  await addRate(scene, '10%');
  // 10% is sent as 1000 basis points. The same number without the sign would be a price of 1000
  // paise for this new rate.
  await expect.poll(() => scene.calls('saveRate')).toMatchObject([[{ rate: { kind: 'percent-off', basisPoints: 1000 } }]]);
});

test('a rate with a wrong comma or a minus is refused, and a code typed after a refusal does not change it', async () => {
  const scene = await open();
  await tab(scene, 'Rates').click();
  await addRate(scene, '8,5');
  const rate = scene.getByLabel('Client’s rate');
  // The refused text stays in the field, so that the user can correct it.
  expect(await rate.inputValue()).toBe('8,5');
  for (const refused of ['1,5%', '-5']) {
    await rate.fill(refused);
    await rate.press('Enter');
  }
  // None of the three refused texts was sent, not even as a rounded or shortened number.
  expect(await scene.calls('saveRate')).toEqual([]);
  await rate.fill('900');
  // Imitates a user who goes on with the next code without noticing the refusal. The field must
  // still say 900, not "900cbc90".
  for (const typed of ['cbc', '90']) {
    await scene.keyboard.press('Enter');
    await scene.keyboard.type(typed);
  }
  await scene.getByRole('alert').filter({ hasText: 'Press Esc, then continue' }).waitFor();
  expect(await rate.inputValue()).toBe('900');
});

test('the typed rate can’t be changed while it is being saved, and the next client opens once it is saved', async () => {
  const scene = await open();
  await tab(scene, 'Rates').click();
  const rate = scene.getByRole('textbox', { name: 'Client’s rate' });
  await button(scene, 'Edit rate').first().click();
  await rate.fill('10');
  await scene.hold('saveRate');
  await scene.keyboard.press('Enter');
  await expect.poll(() => scene.calls('saveRate')).toHaveLength(1);
  // The field is read-only during the save, so these keys are dropped and the notice tells the
  // user.
  await scene.keyboard.type('99');
  await ignoredKeysNotice(scene).waitFor();
  expect(await rate.inputValue()).toBe('10');

  await scene.clock.runFor(1000);
  const next = scene.locator(`[data-row="${idOf(612)}"]`);
  await next.click();
  // The click is remembered, but the next client must wait for the response.
  expect(await next.getAttribute('aria-current')).toBe(null);
  await scene.answer('saveRate', CLIENTS);
  await expect.poll(() => next.getAttribute('aria-current')).toBe('true');
});

test.each(['SERVER_ERROR', 'OFFLINE'])(
  'after the error %s, a rate stays in its row until it is saved or cancelled',
  async code => {
    const scene = await open();
    await tab(scene, 'Rates').click();
    await scene.hold('saveRate');
    await addRate(scene, '250');
    // The focus is back in the search box after Enter, so this goes there and not into the rate.
    await scene.keyboard.type('crp');
    await scene.refuse('saveRate', code);
    // This Enter ends the code "crp" but arrives just after the refusal. The row must still be
    // there with its 250.
    await scene.keyboard.press('Enter');
    const rate = scene.getByRole('row', { name: /^New rate for HB/ }).getByLabel('Client’s rate');
    expect(await rate.inputValue()).toBe('250');
    await scene.clock.runFor(1000);
    await scene.locator(`[data-row="${idOf(612)}"]`).click();
    await button(scene, 'Keep editing').click();
    // When offline, the server has to be reached again before the rate can be saved.
    if (code === 'OFFLINE') await button(scene, 'Try again').click();
    await rate.press('Enter');
    await scene.answer('saveRate', CLIENTS);
    await rate.waitFor({ state: 'detached' });
  },
);

test('saving, removing or restoring a rate does not overwrite a change by someone else', async () => {
  const scene = await open();
  await tab(scene, 'Rates').click();
  // Saves a rate without using the screen, which therefore still shows the old one, as after a
  // change on another computer. These calls are counted in `asked` too.
  const setElsewhere = (rupees: number) =>
    scene.evaluate(
      ([clientId, itemId, pricePaise]) =>
        window.madeUp?.bridge.api.saveRate({ clientId, itemKind: 'test', itemId, rate: { kind: 'price', pricePaise } }),
      [FIRST, BLOOD_COUNT.id, rupees * 100] as const,
    );
  const asked = async () => [await scene.calls('saveRate'), await scene.calls('removeRate')].map(({ length }) => length);

  await button(scene, 'Edit rate').first().click();
  await scene.getByRole('textbox', { name: 'Client’s rate' }).fill('10');
  await setElsewhere(301);
  await scene.keyboard.press('Enter');
  await scene.getByText('Someone else set this rate to ₹301, so yours is not saved yet.').waitFor();
  // A second press right after the first is ignored, because the user can't have read the message yet.
  await scene.keyboard.press('Enter');
  // The one save is the change made elsewhere. The user's own rate has not been sent yet.
  expect(await asked()).toEqual([1, 0]);
  await scene.clock.runFor(500);
  await scene.keyboard.press('Enter');
  await scene.getByRole('textbox', { name: 'Client’s rate' }).waitFor({ state: 'detached' });
  // "10" without a unit means 10% here, because the edited rate was a percentage before.
  expect((await scene.calls('saveRate')).at(-1)).toMatchObject([{ rate: { kind: 'percent-off', basisPoints: 1000 } }]);

  const remove = button(scene, 'Remove the rate for CBC · Complete blood count');
  await setElsewhere(302);
  await remove.click();
  await scene.getByText('Someone else changed this rate, so it was not removed.').waitFor();
  await scene.getByText('₹302').waitFor();
  await remove.click();
  // Three saves so far: ₹301 from elsewhere, the user's 10%, and ₹302 from elsewhere. Nothing is
  // removed, since the second click came too soon after the message.
  expect(await asked()).toEqual([3, 0]);
  await scene.clock.runFor(500);
  await remove.click();
  await scene.getByText('Removed CBC rate').waitFor();

  await setElsewhere(303);
  await button(scene, 'Undo').click();
  await scene.getByText('Someone else set a new CBC rate, so the removed one was not put back.').waitFor();
  await scene.getByText('₹303').waitFor();
  // The fourth save is ₹303 from elsewhere. Undo added none, so the newer rate stays.
  expect(await asked()).toEqual([4, 1]);
});

// Both texts come from the empty table in ClientRates. The second scene's client has a general
// discount, which must be mentioned as applying when the client pays.
test.each([
  ['NoRates', 'No custom rates yet. This client pays list price for every test.'],
  ['NoRatesButPercentOff', 'No custom rates yet. When this client pays, every test and package is 12.5% off.'],
])('the scene %s says what the client pays', async (scene, words) => {
  await (await openScene(`invoicing/clients/${scene}`)).getByText(words).waitFor();
});

test('a narrow window shows the main buttons below the details, and all search results', async () => {
  const scene = await open(['listCatalogTests'], { width: 1024, height: 768 });
  await tab(scene, 'Details').click();
  for (const name of ['Save', 'Issue statement', 'Record payment'])
    expect(await button(scene, name).evaluate(isInSight)).toBe(true);
  await tab(scene, 'Rates').click();
  await scene.getByLabel('Find a test or package').fill('haemo');
  // Twelve matching tests are more than the list shows. They need different ids to count as
  // separate results.
  const tests = Array.from({ length: 12 }, (_, at) => ({ ...HAEMOGLOBIN, id: idOf(700 + at) }));
  // React's strict mode loads the catalog twice.
  for (let time = 0; time < 2; time++) await scene.answer('listCatalogTests', tests);
  const options = scene.getByRole('listbox', { name: 'Found' }).getByRole('option');
  await expect.poll(() => options.count()).toBe(10);
  // The last of the ten results shown must not be cut off by the window or lie behind the main
  // buttons.
  expect(await options.last().evaluate(isInSight)).toBe(true);
});

test('the open client stays open during a search, and changing the dates collapses all days', async () => {
  const scene = await open();
  await button(scene, 'Vembanad Nursing Home').click();
  // This search doesn't match the open client, whose card must stay all the same.
  await scene.getByLabel('Search clients').fill('kayal');
  await scene.getByRole('region', { name: 'Client card' }).getByText('Vembanad Nursing Home').waitFor();
  await button(scene, 'Show the invoices of 5 Nov 2026').click();
  await button(scene, 'Previous month').click();
  await scene.getByText('Balance on 31 Oct 2026').waitFor();
  await button(scene, 'Next month').click();
  // The button says "Show" again, so the day that was opened before is closed after going to
  // October and back.
  await button(scene, 'Show the invoices of 5 Nov 2026').waitFor();
});

test('if the debts by age could not be loaded, no zeros are shown in their place', async () => {
  const scene = await open(['clientsOutstanding']);
  await scene.refuse('clientsOutstanding', 'SERVER_ERROR');
  // Waits for the ledger first. Before that, the group would be missing simply because nothing had
  // been drawn yet.
  await scene.getByRole('table', { name: 'Vembanad Nursing Home ledger' }).waitFor();
  expect(await scene.getByRole('group', { name: 'Owed by age' }).count()).toBe(0);
});

test('a user who may not see the whole catalog finds the tests that this computer sells', async () => {
  const scene = await openScene('invoicing/clients/Rates', { held: ['listPackages', 'findItems'] });
  const search = scene.getByLabel('Find a test or package');
  await search.fill('h');
  // React's strict mode loads the catalog twice.
  await scene.refuse('listPackages', 'FORBIDDEN');
  await scene.refuse('listPackages', 'FORBIDDEN');
  const esr = { kind: 'test' as const, itemId: idOf(1), shortCode: 'ESR', name: 'Sedimentation', pricePaise: 9000 };
  const found = [{ ...esr, fasting: null, preparation: '', matchedAlias: null }];
  await scene.answer('findItems', found);
  await scene.getByRole('option', { name: 'ESR Sedimentation ₹90' }).click();
  await scene.getByRole('row', { name: 'New rate for ESR · Sedimentation' }).waitFor();
  // A rate typed before the search has found its test is not used, and the notice says so.
  await scene.keyboard.press('Escape');
  await search.fill('esr');
  // The results are still held, so Enter waits for them, and the "80" typed meanwhile has no field
  // to go to.
  await scene.keyboard.press('Enter');
  await scene.keyboard.type('80');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  await scene.answer('findItems', found);
  await scene.getByLabel('Client’s rate').waitFor();
  // Escape only confirms the notice here. The row stays open, and the "90" typed next goes into
  // its field.
  await scene.keyboard.press('Escape');
  await scene.keyboard.type('90');
  expect([await search.inputValue(), await scene.getByLabel('Client’s rate').inputValue()]).toEqual(['', '90']);
});

test('the tests of this computer are not offered for a client of another lab', async () => {
  const scene = await openScene('invoicing/clients/RatesOfAnotherLab', { held: ['listPackages'] });
  await scene.getByLabel('Find a test or package').fill('h');
  await scene.refuse('listPackages', 'SERVER_ERROR');
  await scene.refuse('listPackages', 'SERVER_ERROR');
  await scene.getByText('This lab’s tests can’t be read now.').waitFor();
  // `findItems` would offer this computer's tests, which the other lab may not sell, so the
  // failure must not lead to it.
  expect(await scene.calls('findItems')).toEqual([]);
  // Typing again after the failure reads the catalog once more, and this time it succeeds.
  await scene.getByLabel('Find a test or package').fill('hb');
  await scene.answer('listPackages', []);
  await scene.getByRole('option', { name: 'Haemoglobin' }).waitFor();
});

test('pressing Down and Enter before the search results arrive picks the same test as afterwards', async () => {
  const scene = await open();
  await tab(scene, 'Rates').click();
  const search = scene.getByLabel('Find a test or package');
  await search.focus();
  await scene.keyboard.press('h');
  const found = scene.getByRole('listbox', { name: 'Found' });
  await found.waitFor();
  await scene.keyboard.press('ArrowDown');
  // The first line of the selected result is its code. It records which test Down leads to when
  // the results are already there.
  const [code = ''] = (await found.getByRole('option', { selected: true }).innerText()).split('\n');
  await scene.keyboard.press('Escape');
  // From here on the responses come late, so Down and Enter are pressed before there is a list to
  // choose from.
  await scene.answerLate(300);
  await scene.keyboard.press('h');
  await scene.keyboard.press('ArrowDown');
  await scene.keyboard.press('Enter');
  await scene.clock.runFor(1000);
  // The row must be for the code noted above. A different one would mean that the result depends
  // on how fast the user types.
  await scene
    .getByRole('row', { name: `New rate for ${code}` })
    .getByRole('textbox', { name: 'Client’s rate' })
    .waitFor();
});
