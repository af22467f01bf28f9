/*
 * Drives the day book in a browser window through made-up scenes, using the keys, clicks and
 * labels that a user meets. A test opens a scene, may hold chosen requests, and then answers or
 * refuses them in the order it needs, so that a late response or a double Enter can be repeated
 * reliably. What the page sent is read back through scene.calls, where the calls of a test stand
 * in order, so index 2 means the third call. Amounts are typed in rupees and checked in paise.
 */
import type { VoucherEntry } from '@orvane/application';
import { expect, test } from 'vitest';
import { DAY_BOOK, ENTRIES, entry, month, OFFICE_SETUP } from '../../../page/made-up-day-book.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { letPass, lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * `exact` matters here: without it, “Close month” would also match “Close month…”, because a name
 * is otherwise found as a part of longer ones.
 */
const press = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true }).click();
const box = (scene: SceneWindow, name: string) => scene.getByLabel(name, { exact: true });
const row = (scene: SceneWindow, text: string) => scene.getByRole('row').filter({ hasText: text });
/**
 * The payee of the third made-up entry, which the server doesn't have yet. Its length also serves
 * the test that checks whether long names fit.
 */
const UNSENT = 'Kuttanad Electricals and General Repairs, Branch at the Old Bus Stand';

test('an expense can be entered by keyboard and is saved once, and a refused save keeps what was typed', async () => {
  const scene = await openScene('finance/day-book/OneDay');
  await press(scene, 'Add an entry for 08-Nov-2026');
  await scene.keyboard.type('malabar reagents');
  await scene.getByText('Linked to vendor').waitFor();
  // The amount is still empty, so this Enter is refused before a request is sent. The focus stays
  // in “Paid to”, and one Tab leads to the amount.
  await scene.keyboard.press('Enter');
  await scene.getByText('Enter an amount in rupees above zero, such as 350 or 420.50.').waitFor();
  await scene.keyboard.press('Tab');
  await scene.keyboard.type('1,250.50');
  // Only cash can come from the drawer. Choosing "Bank transfer" must therefore clear this box.
  await box(scene, 'From the drawer').check();
  await box(scene, 'Paid by').selectOption('Bank transfer');
  // The request is held, so that the second Enter falls into the time in which the first save is
  // still running. It must not send another: the three calls counted below are this save, the
  // press of the Save button and the last Enter.
  await scene.hold('recordEntry');
  await box(scene, 'Paid by').press('Enter');
  await scene.keyboard.press('Enter');
  await scene.refuse('recordEntry', 'PAYMENT_MODE_NOT_FOUND');
  await scene.getByText('That payment mode is not in the list.').waitFor();
  await box(scene, 'Note (optional)').fill(' Bill 7 ');
  expect(await box(scene, 'Paid to').inputValue()).toBe('malabar reagents');
  // The Save button is disabled during the request. Afterwards it must have the focus again, so that Enter presses it.
  await press(scene, 'Save (Enter)');
  await scene.refuse('recordEntry', 'PAYMENT_MODE_NOT_FOUND');
  await scene.keyboard.press('Enter');
  await scene.answer('recordEntry', { id: '1' });
  // The third call is the one that was answered. ₹1,250.50 arrives as 125050 paise, the spaces
  // around the note are gone, and the drawer is false since the mode changed to bank.
  const sent = await scene.calls('recordEntry');
  expect([sent.length, sent[2]]).toEqual([
    3,
    [
      {
        kind: 'expense',
        labBusinessDay: '2026-11-08',
        categoryId: expect.any(String),
        payee: 'malabar reagents',
        amountPaise: 125_050,
        modeCode: 'bank',
        drawer: false,
        note: 'Bill 7',
        vendorId: expect.any(String),
      },
    ],
  ]);
  expect([await scene.getByRole('dialog').count(), (await scene.calls('reportDraft')).at(-1)]).toEqual([0, [false]]);
});

test('Tab leads from “Paid by” to the note, which stands beside it', async () => {
  const scene = await openScene('finance/day-book/OneDay');
  await press(scene, 'Add an entry for 08-Nov-2026');
  // The first Tab goes to the amount, the second to “Paid by” and the third to the note. If the
  // box for the drawer stood between the last two, “Bill 7” would be typed with the focus on that
  // box, and the note would be missing.
  for (const part of ['malabar reagents', 'Tab', '350', 'Tab', 'Tab', 'Bill 7', 'Enter']) {
    if (part === 'Tab' || part === 'Enter') await scene.keyboard.press(part);
    else await scene.keyboard.type(part);
  }
  // The call follows the key press with a delay, so the check is repeated until it holds. It also
  // covers the number of calls, since toMatchObject requires arrays of the same length.
  await expect.poll(() => scene.calls('recordEntry')).toMatchObject([[{ amountPaise: 35_000, drawer: false, note: 'Bill 7' }]]);
});

test('a payment to a vendor is refused if it names none from the list, and the focus moves to “Paid to” to choose one', async () => {
  const scene = await openScene('finance/day-book/OneDay');
  await press(scene, 'Add an entry for 08-Nov-2026');
  await scene.keyboard.type('malabar');
  await box(scene, 'Category').selectOption('Paid to vendors');
  await box(scene, 'Amount (₹)').fill('350');
  await box(scene, 'Paid by').press('Enter');
  await scene.getByText('For this category, choose the vendor it was paid to.').waitFor();
  // These keys go to wherever the focus is. They can pick the vendor because the refused save
  // moved the focus to “Paid to”; the first Enter takes the suggestion and the next one saves.
  await scene.keyboard.press('ArrowDown');
  await scene.keyboard.press('Enter');
  await scene.getByText('Linked to vendor').waitFor();
  await scene.keyboard.press('Enter');
  await expect.poll(() => scene.calls('recordEntry')).toMatchObject([[{ vendorId: expect.any(String), amountPaise: 35_000 }]]);
});

test('if the user leaves a part of a vendor’s name as the payee, a line offers to link the entry to the vendor', async () => {
  const scene = await openScene('finance/day-book/OneDay');
  await press(scene, 'Add an entry for 08-Nov-2026');
  const told = scene.getByText('Not linked to a vendor, so bills stay open.');
  await scene.keyboard.type('malabar');
  // While the name is being typed, it may still become a vendor's full name, so nothing is said
  // until the field is left.
  expect(await told.count()).toBe(0);
  const save = scene.getByRole('button', { name: 'Save (Enter)' });
  // The line must not push the button away, or a click aimed at Save could miss it. The button's
  // place and size are therefore compared before and after.
  const before = await save.boundingBox();
  await scene.keyboard.press('Tab');
  await scene.keyboard.type('350');
  await told.waitFor();
  expect(await save.boundingBox()).toEqual(before);
  await press(scene, 'Malabar Reagents');
  await scene.getByText('Linked to vendor').waitFor();
  expect(await box(scene, 'Paid to').evaluate(field => field === document.activeElement)).toBe(true);
  // After the user has unlinked the vendor on purpose, the offer stays away, even when a part of
  // the name is entered again.
  await press(scene, 'Unlink');
  await box(scene, 'Paid to').fill('Malabar');
  await box(scene, 'Amount (₹)').focus();
  expect(await told.count()).toBe(0);
});

test('a payee that contains a vendor’s name can be linked to the vendor, and the rest of the text stays', async () => {
  const scene = await openScene('finance/day-book/OneDay');
  await press(scene, 'Add an entry for 08-Nov-2026');
  await scene.keyboard.type('Malabar Reagents, bill 118');
  await scene.keyboard.press('Tab');
  await scene.keyboard.type('350');
  await scene.getByText('Not linked to a vendor, so bills stay open.').waitFor();
  // The offer names the vendor, not the typed text. Pressing it sets the vendor's id and leaves “,
  // bill 118” in the payee.
  await press(scene, 'Malabar Reagents');
  await scene.getByText('Linked to vendor').waitFor();
  await scene.keyboard.press('Enter');
  await expect
    .poll(() => scene.calls('recordEntry'))
    .toMatchObject([[{ payee: 'Malabar Reagents, bill 118', vendorId: idOf(521), amountPaise: 35_000 }]]);
});

test('an expense recorded before its vendor was added is linked by a correction, but only on purpose', async () => {
  const scene = await openScene('finance/day-book/OneDay');
  // The vendor list is held until the form is open, so the vendor named like the entry's payee
  // arrives while the user is already correcting.
  await scene.hold('invoicingSetup');
  await press(scene, 'Correct Tea and snacks · Ponnu Tea Stall');
  const [vendor] = OFFICE_SETUP.vendors ?? [];
  if (!vendor) throw new Error('The made-up lab has no vendor');
  await scene.answer('invoicingSetup', { ...OFFICE_SETUP, vendors: [{ ...vendor, name: 'Ponnu Tea Stall' }] });
  const link = scene.getByText('Linked to vendor');
  // Changing another field must not link the entry, although its payee now equals a vendor's name.
  await box(scene, 'Amount (₹)').fill('530');
  expect(await link.count()).toBe(0);
  await box(scene, 'Paid to').fill('ponnu');
  await scene.keyboard.press('ArrowDown');
  await scene.keyboard.press('Enter');
  await link.waitFor();
  await press(scene, 'Unlink');
  expect(await link.count()).toBe(0);
  await press(scene, 'Cancel');

  await press(scene, 'Correct Tea and snacks · Ponnu Tea Stall');
  await box(scene, 'Category').selectOption('Paid to vendors');
  await press(scene, 'Ponnu Tea Stall');
  await link.waitFor();
  await box(scene, 'Reason for the correction').fill('It pays a bill');
  await scene.keyboard.press('Enter');
  await expect
    .poll(() => scene.calls('correctEntry'))
    .toMatchObject([[ENTRIES[0]?.id, 'It pays a bill', { payee: 'Ponnu Tea Stall', vendorId: vendor.id }]]);
});

test('a payment to a name that two vendors have is linked to neither, and a line says why', async () => {
  const scene = await openScene('finance/day-book/SharedVendorName');
  await press(scene, 'Add an entry for 08-Nov-2026');
  await scene.keyboard.type('malabar reagents');
  await scene.getByText(/^Several vendors have this name/).waitFor();
  // “Paid to vendors” would demand a vendor from the list, so another category is needed to save
  // without a link.
  await box(scene, 'Category').selectOption('Tea and snacks');
  await box(scene, 'Amount (₹)').fill('350');
  await box(scene, 'Paid by').press('Enter');
  await expect.poll(() => scene.calls('recordEntry')).toMatchObject([[{ payee: 'malabar reagents', vendorId: null }]]);
});

test('a payee that contains a name that two vendors have can be linked to neither, and a line says why', async () => {
  const scene = await openScene('finance/day-book/SharedVendorName');
  await press(scene, 'Add an entry for 08-Nov-2026');
  await scene.keyboard.type('Malabar Reagents, bill 118');
  await scene.keyboard.press('Tab');
  // Two vendors share the name, so more than one button can match, and a click on several matches
  // would fail. Pressing one still links nothing, because the name doesn't tell which of the two
  // vendors is meant.
  await scene.getByRole('button', { name: 'Malabar Reagents', exact: true }).first().click();
  await scene.getByText(/^Several vendors have this name/).waitFor();
  expect(await scene.getByText('Linked to vendor').count()).toBe(0);
});

test('while the name of a retired vendor is typed, a line says that their bills stay open, and the form doesn’t move', async () => {
  const scene = await openScene('finance/day-book/RetiredVendor');
  const told = scene.getByText('A retired vendor has this name.');
  await press(scene, 'Add expense');
  const save = scene.getByRole('button', { name: 'Save (Enter)' });
  await scene.keyboard.type('malabar reagent');
  const before = await save.boundingBox();
  expect(await told.count()).toBe(0);
  await scene.keyboard.type('s');
  await told.waitFor();
  expect(await save.boundingBox()).toEqual(before);
  await scene.keyboard.type(', Kollam');
  await told.waitFor({ state: 'detached' });

  await box(scene, 'Paid to').fill('Malabar Reagents');
  await box(scene, 'Category').selectOption('Rent received (income)');
  expect(await told.count()).toBe(0);
  await box(scene, 'Category').selectOption('Tea and snacks');
  await told.waitFor();
  await box(scene, 'Amount (₹)').fill('350');
  await box(scene, 'Amount (₹)').press('Enter');
  await expect.poll(() => scene.calls('recordEntry')).toMatchObject([[{ payee: 'Malabar Reagents', vendorId: null }]]);

  // A colleague restores the vendor while the day book is open.
  await scene.hold('invoicingSetup');
  // The form opens before the new list arrives. Once it is there, the name typed next links to the
  // restored vendor, so the form must not keep working with the older list.
  await press(scene, 'Add expense');
  await scene.answer('invoicingSetup', OFFICE_SETUP);
  await scene.keyboard.type('malabar reagents');
  await scene.getByText('Linked to vendor').waitFor();
});

test('without the server, the day book says from which day on it is complete', async () => {
  const scene = await openScene('finance/day-book/OldDayWithoutSales');
  await scene.getByText('Entries from before 09-Nov-2026 may be missing on this computer.').waitFor();
});

test('without the server, the totals of a long range say which days they cover', async () => {
  const scene = await openScene('finance/day-book/WithoutSales', { clockAt: '2026-12-12T06:30:00Z' });
  // The limit counts both ends: 21 days of October, 30 of November and 11 of December make 62.
  const leftOut = scene.getByText('Only the last 62 days are listed and added up here: 11-Oct-2026 to 11-Dec-2026.');
  await scene.getByRole('radio', { name: 'Custom' }).check();
  await box(scene, 'To').fill('2026-12-11');
  await box(scene, 'From').fill('2026-10-11');
  await row(scene, 'Kollam Gas').waitFor();
  // At exactly 62 days nothing is left out, so the notice is missing and the total has its plain
  // label. One day more, from 10 October, changes both.
  expect([await leftOut.count(), await row(scene, 'Total').innerText()]).toEqual([0, expect.stringContaining('₹1,934.50')]);
  await box(scene, 'From').fill('2026-10-10');
  await leftOut.waitFor();
  await row(scene, 'Total since 11-Oct-2026').waitFor();

  await press(scene, 'Add expense');
  // This day lies in the chosen range but before the 62 days that are listed, so the notice has to
  // call it outside the days shown.
  await box(scene, 'Date').fill('2026-10-10');
  await scene.getByLabel('Paid to').fill('Kollam Gas');
  await box(scene, 'Category').selectOption('Tea and snacks');
  await box(scene, 'Amount (₹)').fill('20');
  await box(scene, 'Amount (₹)').press('Enter');
  await scene.getByText('Saved for 10-Oct-2026, outside the days shown').waitFor();
});

test('without a connection the day book shows this computer’s entries, until a later read reaches the server', async () => {
  const scene = await openScene('finance/day-book/OneDay');
  await row(scene, `Not sent yet · ${UNSENT}`).waitFor();
  const source = scene.getByText('Sales and the balance show when the server can be reached.');
  await scene.hold('dayBook');
  await scene.finishSync();
  await scene.refuse('dayBook', 'OFFLINE');
  await source.waitFor();
  expect(await row(scene, 'Alappuzha Stationers · Printer paper').filter({ visible: true }).innerText()).toContain(
    'Voided: Typed twice',
  );
  // A background reload starts without an error. That must not look as if the server could be reached again.
  await scene.finishSync();
  // Waits until the second reload has been requested. It is still unanswered while the message is
  // checked, so a page that forgot the last failure at the start of a reload would fail here.
  await expect.poll(async () => (await scene.calls('dayBook')).length).toBeGreaterThan(2);
  expect(await source.isVisible()).toBe(true);
  // The response names the ids of this computer's entries as counted elsewhere, so they no longer
  // appear as unsent beside the server's figures.
  await scene.answer('dayBook', { ...DAY_BOOK, countedElsewhere: ENTRIES.map(({ id }) => id) });
  await source.waitFor({ state: 'hidden' });
  expect([await row(scene, '₹3,250 Dr').isVisible(), await scene.getByText('Not sent yet').count()]).toEqual([true, 0]);
});

test('while the user works at another lab, no entry can be added and no month closed, since both would affect this computer’s lab', async () => {
  const scene = await openScene('finance/day-book/OtherLab');
  await scene.getByRole('radio', { name: 'Month' }).click();
  // Waits for a loaded line first, because the buttons would also be missing while the page is
  // still empty.
  await row(scene, 'Ponnu Tea Stall').waitFor();
  const steps = scene.getByRole('button', { name: /^(Add|Close month|Correct|More actions)/ });
  expect(await steps.count()).toBe(0);
  expect(await scene.calls('entriesForDay')).toEqual([]);
});

test('an entry saved before the day book has loaded is confirmed by a notice', async () => {
  const scene = await openScene('finance/day-book/OneDay', { held: ['dayBook'] });
  await press(scene, 'Add expense');
  await scene.keyboard.type('malabar reagents');
  await box(scene, 'Amount (₹)').fill('350');
  await scene.keyboard.press('Enter');
  const told = scene.getByText('Saved. It will show when the day book loads.');
  await told.waitFor();
  // Saving the entry triggered another read of the day book, and only the newest response is used.
  for (const _ of await scene.calls('dayBook')) await scene.answer('dayBook', DAY_BOOK);
  await told.waitFor({ state: 'detached' });
});

test('voiding or correcting an entry requires a reason, which is sent with the entry’s id', async () => {
  const scene = await openScene('finance/day-book/OneDay');
  // A payment to a vendor still shows its amount, although it doesn't count in the result.
  expect(await row(scene, 'Voided: Paid twice').innerText()).toContain('₹400');
  await row(scene, UNSENT)
    .getByRole('button', { name: /^More actions/ })
    .click();
  await scene.getByRole('menuitem', { name: 'Void' }).click();
  // Two spaces are not a reason. They stay in the field when the real reason is typed behind them,
  // and the check below shows that it is sent trimmed.
  await scene.keyboard.type('  ');
  await scene.keyboard.press('Enter');
  await scene.getByText('Give the reason.').waitFor();
  await scene.keyboard.type('Typed twice');
  await scene.keyboard.press('Enter');
  await expect.poll(() => scene.getByRole('dialog').count()).toBe(0);
  expect(await scene.calls('voidEntry')).toEqual([
    [{ target: 'voucher-entry', targetId: ENTRIES[2]?.id, reason: 'Typed twice' }],
  ]);

  await press(scene, 'Correct Tea and snacks · Ponnu Tea Stall');
  await box(scene, 'Amount (₹)').fill('530');
  await box(scene, 'Category').selectOption('Rent received (income)');
  await box(scene, 'Note (optional)').fill('For November');
  await box(scene, 'Date').fill('2026-11-07');
  await press(scene, 'Save correction');
  await scene.getByText('Give the reason.').waitFor();
  await box(scene, 'Reason for the correction').fill('Digits turned round');
  await scene.keyboard.press('Enter');
  await expect.poll(() => scene.getByRole('dialog').count()).toBe(0);
  // The category decides the kind, so the expense becomes an income. ₹530 arrives as 53000 paise,
  // and the drawer stays as the old entry had it.
  expect(await scene.calls('correctEntry')).toEqual([
    [
      ENTRIES[0]?.id,
      'Digits turned round',
      expect.objectContaining({
        labBusinessDay: '2026-11-07',
        kind: 'income',
        categoryId: idOf(503),
        payee: 'Ponnu Tea Stall',
        amountPaise: 53_000,
        drawer: true,
        note: 'For November',
      }),
    ],
  ]);

  await press(scene, 'Correct Tea and snacks · Ponnu Tea Stall');
  await box(scene, 'Paid by').selectOption('Bank transfer');
  await box(scene, 'Reason for the correction').fill('Not in cash');
  await scene.keyboard.press('Enter');
  await expect.poll(async () => (await scene.calls('correctEntry'))[1]?.[2]).toMatchObject({ modeCode: 'bank', drawer: false });

  // Corrects an entry that was paid in cash, but not from the drawer.
  await press(scene, `Correct Tea and snacks · ${UNSENT}`);
  await box(scene, 'Reason for the correction').fill('Typed wrong');
  await scene.keyboard.press('Enter');
  await expect.poll(async () => (await scene.calls('correctEntry'))[2]?.[2]).toMatchObject({ modeCode: 'cash', drawer: false });
});

test.each([
  ['with', 'Water', ['Courier', 'Gas']],
  ['without', 'Gas', ['Courier', 'Water', 'Gas']],
])(
  '%s the server, the lines move after the first one was voided, so clicks are ignored for half a second',
  async (way, first, left) => {
    // The clock stands still, so that a slow computer can't make half a second pass.
    const scene = await openScene('finance/day-book/OneDay', {
      held: ['dayBook', 'entriesForDay'],
      asShipped: true,
      clockAt: '2026-11-08T12:00:00Z',
    });
    // With the server these stand in this order, without it in reverse. In both cases Courier is
    // second and becomes first when the line above it is voided, so a click aimed at one line
    // could hit another.
    const slips = [entry(1, 'Water'), entry(2, 'Courier'), entry(3, 'Gas')];
    /** Answers the reads of this computer's entries, which the server doesn't have yet. */
    async function answerReads(entries: VoucherEntry[]) {
      await scene.answer('entriesForDay', entries);
      if (way === 'with') await scene.answer('dayBook', { ...DAY_BOOK, days: [], voided: [] });
      else await scene.refuse('dayBook', 'OFFLINE');
    }
    await answerReads(slips);
    // A full second is longer than the half second for which clicks are ignored, so nothing from
    // the first load is left to block the next click.
    await letPass(scene, 1000);
    await press(scene, `More actions for ${first}`);
    await letPass(scene, 1000);
    await scene.getByRole('menuitem', { name: 'Void' }).click();
    await scene.keyboard.type('Typed twice');
    await scene.keyboard.press('Enter');
    await expect.poll(() => scene.getByRole('dialog').count()).toBe(0);
    await letPass(scene, 1000);
    // With the server, the voided slip leaves the list; without it, the slip moves to the end.
    await answerReads(
      slips.map(slip => (slip.payee === first ? { ...slip, void: { reason: 'Typed twice', at: slip.recordedAt } } : slip)),
    );
    const names = await scene.getByRole('cell', { name: /^(Not sent yet · )?(Water|Courier|Gas)/ }).allInnerTexts();
    expect(names.map(name => name.match(/Water|Courier|Gas/)?.[0])).toEqual(left);

    // On the stopped clock no time has passed since the lines moved, so this click is ignored and
    // a message says so. After a second, the same click opens the menu.
    await press(scene, 'More actions for Courier');
    await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
    expect(await scene.getByRole('menu').count()).toBe(0);
    await letPass(scene, 1000);
    await press(scene, 'More actions for Courier');
    await scene.getByRole('menu').waitFor();
  },
);

test('a late entry is found on its own day, and the reason of its void is shown in the buttons’ column', async () => {
  const scene = await openScene('finance/day-book/OneDay');
  const late = row(scene, 'Late · for 20 Oct');
  const known = await late.getByText('Voided: The owner paid for the bike himself').boundingBox();
  const place = await late.getByRole('cell').last().boundingBox();
  // If the cell has no box, the comparison with NaN fails, whereas a 0 in its place would let the
  // test pass unnoticed.
  expect(known?.x).toBeGreaterThanOrEqual(place?.x ?? Number.NaN);
});

/**
 * Leaves the dialog open with the request not yet sent. The button on the page ends in “…”, the
 * one in the dialog doesn't.
 */
async function askToCloseOctober(): Promise<SceneWindow> {
  const scene = await openScene('finance/day-book/October');
  await scene.getByRole('radio', { name: 'Month' }).click();
  await press(scene, 'Close month…');
  return scene;
}

test('closing a month can’t be cancelled once the request runs, and an older response doesn’t offer to close it again', async () => {
  const scene = await askToCloseOctober();
  // This computer's unsent entry is listed too, because the month's figures don't include it.
  expect(await scene.getByRole('list', { name: 'Before closing' }).getByRole('listitem').allInnerTexts()).toEqual([
    'This computer · 1 entry not sent yet',
    'Collection room · never synced',
    '1 open flag',
  ]);
  // The sync asks for the months before the closing, and that read stays unanswered until the
  // month is closed. Its response then still says “closable”, which must not bring the button
  // back.
  await scene.hold('closeMonth', 'moneyMonths', 'closedMonth');
  await scene.finishSync();
  await press(scene, 'Close month');
  // During the request, Escape must do nothing. The refusal below can be read because the dialog
  // is still there.
  await scene.keyboard.press('Escape');
  expect(await scene.getByRole('button', { name: 'Cancel' }).isDisabled()).toBe(true);
  await scene.refuse('closeMonth', 'MONTH_NOT_CLOSABLE');
  await scene.getByText(/^This month can’t be closed now/).waitFor();
  await press(scene, 'Close month');
  await scene.answer('closeMonth', month('2026-10', 'closed'));
  await scene.answer('moneyMonths', [month('2026-10', 'closable')]);
  await scene.getByText('Closed on 3 Nov by Suresh Panicker').waitFor();
  // The button that opened the dialog is gone, so the focus can't return to it and goes to the
  // choice of the month.
  expect(await scene.getByLabel('Month shown').evaluate(box => box === document.activeElement)).toBe(true);
  expect([await scene.getByRole('dialog').count(), await scene.getByRole('button', { name: 'Close month…' }).count()]).toEqual([
    0, 0,
  ]);
});

test('the dialog for closing a month stays open until the user answers it, even if the connection is lost', async () => {
  const scene = await askToCloseOctober();
  const dialog = scene.getByRole('dialog', { name: 'Close October 2026' });
  await scene.hold('closeMonth', 'dayBook', 'moneyMonths');
  await press(scene, 'Close month');
  // The failed reads change the page behind the dialog to its view without the server. The dialog,
  // with its running request, must survive that change.
  await scene.finishSync();
  await scene.refuse('dayBook', 'OFFLINE');
  await scene.refuse('moneyMonths', 'OFFLINE');
  await scene.getByText('Sales and the balance show when the server can be reached.').waitFor();
  expect(await dialog.getByRole('button', { name: 'Closing…' }).isVisible()).toBe(true);
  await scene.refuse('closeMonth', 'OFFLINE');
  await dialog.getByRole('alert').waitFor();
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await scene.finishSync();
  await scene.answer('dayBook', DAY_BOOK);
  await row(scene, '₹3,250 Dr').waitFor();
  expect(await dialog.count()).toBe(0);
});

test('forms warn about the days of a month as soon as it was closed on this computer', async () => {
  const scene = await askToCloseOctober();
  await scene.hold('moneyMonths');
  const before = (await scene.calls('moneyMonths')).length;
  await press(scene, 'Close month');
  await expect.poll(() => scene.getByRole('dialog').count()).toBe(0);
  const since = (await scene.calls('moneyMonths')).slice(before);
  for (const _ of since) await scene.answer('moneyMonths', [month('2026-10', 'closed')]);
  await press(scene, 'Add expense');
  await box(scene, 'Date').fill('2026-10-20');
  await scene.getByText(/^October 2026 is closed. This entry will be counted today/).waitFor();
  await scene.keyboard.press('Escape');
  // A correction changes the old entry, so the warning names that entry's day, 12 October, and
  // says “This change”. The form for voiding shows the same text.
  const changed = scene.getByText(/^October 2026 is closed. This change will be counted today, marked late for 12 Oct/);
  await lookUp(scene);
  await press(scene, 'Correct Tea and snacks · Kollam Gas');
  await changed.waitFor();
  await scene.keyboard.press('Escape');
  await row(scene, 'Kollam Gas')
    .getByRole('button', { name: /^More actions/ })
    .click();
  await scene.getByRole('menuitem', { name: 'Void' }).click();
  await changed.waitFor();
});

test('a form warns about a day in a closed month, and a notice confirms an entry saved outside the shown days', async () => {
  const scene = await openScene('finance/day-book/OneDay');
  await press(scene, 'Add expense');
  await box(scene, 'Date').fill('2026-09-20');
  await scene
    .getByText(
      'September 2026 is closed. This entry will be counted today, marked late for 20 Sep. September 2026’s closed figures stay as they are.',
    )
    .waitFor();
  // An income category turns “Paid to” into “Received from”, so the category has to be chosen
  // before that field can be found.
  await box(scene, 'Category').selectOption('Rent received (income)');
  await box(scene, 'Received from').fill('Ponnu');
  await box(scene, 'Amount (₹)').fill('20');
  // A slip in the year, 1226 for 2026, is refused. The single call expected at the end shows that
  // this attempt sent nothing.
  await box(scene, 'Date').fill('1226-09-20');
  await box(scene, 'Amount (₹)').press('Enter');
  await scene.getByText('The date lies before the year 2000. Check its year.').waitFor();
  await box(scene, 'Date').fill('2026-09-20');
  await box(scene, 'Amount (₹)').press('Enter');
  await scene.getByText('Saved for 20-Sep-2026, outside the days shown').waitFor();
  const sent = { kind: 'income', labBusinessDay: '2026-09-20', categoryId: idOf(503), payee: 'Ponnu' };
  expect(await scene.calls('recordEntry')).toMatchObject([[sent]]);
});

test('a sale opens to show its invoices, whichever way the rows are sorted', async () => {
  const scene = await openScene('finance/day-book/OneDay');
  await press(scene, 'Sales paid by patients · 3 invoices');
  await row(scene, '1 more invoice is not in this lab’s statement for these days.').waitFor();
  // Each pass presses the heading once, which turns the order. Sorted by their own amounts, the
  // invoices could part from their sale.
  for (const _ of ['rising', 'falling']) {
    await scene.getByRole('columnheader', { name: 'Credit · in' }).getByRole('button').click();
    const rows = (await scene.getByRole('table', { name: 'Day book' }).getByRole('row').allInnerTexts()).map(text => text.trim());
    const sale = rows.findIndex(text => text.includes('3 invoices'));
    // Of the sale's three invoices, two are in the statement, so two rows and one note have to
    // follow it directly.
    expect(rows.slice(sale + 1, sale + 4)).toEqual([
      expect.stringContaining('R1-001'),
      expect.stringContaining('Cancelled'),
      expect.stringContaining('1 more invoice'),
    ]);
  }
  // The day's sales don't include the cancelled invoice, so its amount is crossed out.
  const decorationOf = (number: string, amount: string) =>
    row(scene, number)
      .getByText(amount)
      .evaluate(text => getComputedStyle(text).textDecorationLine);
  expect([await decorationOf('R1-001', '₹350'), await decorationOf('R1-002', '₹700')]).toEqual(['none', 'line-through']);
});

test('an expense entered after midnight belongs to the new day, even if the form was opened before midnight', async () => {
  const scene = await openScene('finance/day-book/Office', { clockAt: '2026-11-20T18:20:00Z' });
  // 18:20 UTC is 23:50 in India, and “20:00” means twenty minutes, so it is now 00:10 on 21
  // November there.
  await scene.clock.fastForward('20:00');
  await press(scene, 'Add expense');
  expect(await box(scene, 'Date').inputValue()).toBe('2026-11-21');
  await box(scene, 'Category').selectOption('Tea and snacks');
  await box(scene, 'Paid to').fill('Night tea');
  await box(scene, 'Amount (₹)').fill('20');
  // It is ten seconds past midnight, so the page hasn't reloaded anything yet.
  await scene.clock.setSystemTime('2026-11-21T18:30:10Z');
  // 18:30:10 UTC is ten seconds into 22 November in India. Setting the clock fires no timers, so
  // the page may still take the 21st for today. The save has to go by the clock, or the new day
  // would count as a future one.
  await box(scene, 'Date').fill('2026-11-22');
  await box(scene, 'Date').press('Enter');
  expect(await scene.calls('recordEntry')).toMatchObject([[{ labBusinessDay: '2026-11-22' }]]);
});

test('large amounts and long names fit into their cells in the narrowest window', async () => {
  const scene = await openScene('finance/day-book/OneDay', { held: ['dayBook'], viewport: { width: 1024, height: 700 } });
  const [{ day = '', lines: [sale] = [] } = {}] = DAY_BOOK.days;
  // The negative balance of 1234567833 paise is written as ₹1,23,45,678.33 Dr, with Indian
  // grouping, which makes a long text for its column.
  const wide = { ...sale, plusPaise: 234_567_850, minusPaise: 198_765_433, balancePaise: -1_234_567_833 };
  const byCategory = DAY_BOOK.byCategory.map(one => ({ ...one, name: `${UNSENT} ${UNSENT}` }));
  const book = { ...DAY_BOOK, ...wide, byCategory, days: [{ day, lines: [wide] }] } as typeof DAY_BOOK;
  for (const _ of await scene.calls('dayBook')) await scene.answer('dayBook', book);
  await row(scene, '₹1,23,45,678.33 Dr').waitFor();
  // A range measures the words themselves, not the cell. Right-aligned text that is too wide
  // sticks out on the left, so that side is compared with the cell, while the cell's right side is
  // compared with the edge of the window.
  const runOut = await scene.locator('td, dd').evaluateAll(
    places =>
      places.filter(place => {
        const words = document.createRange();
        words.selectNodeContents(place);
        const { left, right } = place.getBoundingClientRect();
        return place.textContent !== '' && (words.getBoundingClientRect().left < left || right > innerWidth);
      }).length,
  );
  expect(runOut).toBe(0);
});
