/*
 * Drives the vendors page in a real browser against a scene whose server calls the test controls.
 * `hold` makes the named calls wait, `answer` and `refuse` end a waiting call, and `calls` returns
 * the arguments that were sent. Holding a read lets a test type or click at an exact moment
 * between a save and the reload after it. The checks then cover both what the page shows and what
 * it sent.
 */
import { expect, test } from 'vitest';
import { idOf } from '../../../page/made-up-lab.ts';
import { VENDOR_TAB, VENDORS } from '../../../page/made-up-vendors.ts';
import { openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * The name must match exactly: by default Playwright ignores case and accepts part of a name, so
 * `Invoice received` would also find `Void invoice received of 2026-11-02`.
 */
const press = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true }).click();
/**
 * Exact for the same reason: `Note` would otherwise also match a longer label that contains it.
 */
const box = (scene: SceneWindow, name: string) => scene.getByLabel(name, { exact: true });
/**
 * Narrows a search to the card, as the vendor's name also stands in the list.
 */
const card = (scene: SceneWindow) => scene.getByRole('region', { name: 'Vendor card' });
/**
 * The order of the made-up vendors matters: the first is the one open when the page starts, and
 * the fourth must be retired. The third is skipped.
 */
const [cochin, malabar, , retired] = VENDORS;
// Rules out undefined for the types, and stops at once if the made-up list gets shorter.
if (!cochin || !malabar || !retired) throw new Error('There are no made-up vendors.');

test('an invoice is recorded for the vendor named in the dialog, and appears after the sync that sends it', async () => {
  const scene = await openScene('finance/vendors/Office');
  await card(scene).getByText(cochin.name).waitFor();
  // Held before the void, so that the reload it causes is still waiting when the invoice dialog
  // opens.
  await scene.hold('vendors');
  await press(scene, 'Void invoice received of 2026-11-02');
  // No field is clicked, so this also checks that the dialog puts the focus in the reason field.
  await scene.keyboard.type('Wrong vendor');
  await scene.keyboard.press('Enter');
  await press(scene, 'Invoice received');
  // The list reloaded after the void now has another vendor at the top.
  await scene.answer('vendors', [{ ...cochin, owedPaise: 0 }, malabar]);
  await scene.getByRole('dialog', { name: `Invoice received from ${cochin.name}` }).waitFor();
  const onlyToday = scene.getByText('Choose today’s date.');
  // The prefilled date comes from the running clock, so it is read here and put back later instead
  // of being written out.
  const today = await box(scene, 'Invoice date').inputValue();
  await box(scene, 'Invoice date').fill('2026-10-31');
  await onlyToday.waitFor();
  await box(scene, 'Invoice date').fill(today);
  await onlyToday.waitFor({ state: 'detached' });
  await box(scene, 'Period from').fill('2026-10-01');
  // A period with only one end is refused, even though the rest of the form is filled in.
  await box(scene, 'Period to').fill('');
  // The grouping comma is accepted, and rupees are sent as paise: 10,500 × 100 = 1,050,000.
  await box(scene, 'Amount (₹)').fill('10,500');
  await scene.keyboard.press('Enter');
  await scene.getByText('Give both days of the period, the first on or before the last.').waitFor();
  // The date field still has the focus, so the future date hasn't been corrected yet.
  await box(scene, 'Period to').fill('2099-10-31');
  await scene.keyboard.press('Enter');
  await scene.getByText('The date cannot be in the future.').waitFor();
  // Filling the next field takes the focus away, and the year 0026 is then corrected: the request
  // carries 2026-10-31.
  await box(scene, 'Period to').fill('0026-10-31');
  // The spaces around the invoice number and the note must be gone in the request.
  await box(scene, 'Invoice no (optional)').fill(' CRL/119 ');
  await box(scene, 'Note (optional)').fill(' By courier ');
  await scene.keyboard.press('Enter');
  await expect.poll(() => scene.getByRole('dialog').count()).toBe(0);
  expect(await scene.calls('recordVendorInvoice')).toEqual([
    [
      {
        vendorId: cochin.id,
        labBusinessDay: expect.any(String),
        amountPaise: 1_050_000,
        note: 'By courier',
        invoiceNumber: 'CRL/119',
        periodFrom: '2026-10-01',
        periodTo: '2026-10-31',
        forTests: true,
      },
    ],
  ]);
  expect(await card(scene).innerText()).toContain(cochin.name);
  // Counts the ledger reads so far, so the loop can tell whether a sync caused another one.
  const reads = async () => (await scene.calls('vendorTab')).length;
  // The first two syncs each read the ledger once more. The third finds nothing left to wait for
  // and must not read it.
  for (const isRead of [true, true, false]) {
    const before = await reads();
    await scene.finishSync();
    if (isRead) await expect.poll(reads).toBe(before + 1);
    else expect(await reads()).toBe(before);
  }
});

test('text typed in the details survives a reload of the list, and opening another vendor asks for confirmation', async () => {
  const scene = await openScene('finance/vendors/Office');
  await scene.getByRole('tab', { name: 'Details' }).click();
  await box(scene, 'Phone').fill('0484 1');
  // The search drops the open vendor from the list, yet its card must stay, because its details
  // hold unsaved text.
  await box(scene, 'Search vendors').fill('malabar');
  expect(await card(scene).innerText()).toContain(cochin.name);
  await scene.getByRole('list', { name: 'Vendors' }).getByText(malabar.name).click();
  await press(scene, 'Keep editing');
  // The line break is sent as a space, as the expected note `Courier at 7` shows.
  await box(scene, 'Note').fill('Courier\nat 7');
  await scene.hold('vendors');
  await scene.keyboard.press('Control+s');
  // The vendor's name and email were changed on another computer.
  const theirs = { name: 'Cochin Labs', email: 'new@cochin.example' };
  // Saving first reads the list again, so the request combines the typed phone and note with the
  // name and email changed elsewhere. The second answer is the reload after the save.
  await scene.answer('vendors', [{ ...cochin, ...theirs }]);
  await scene.answer('vendors', [{ ...cochin, ...theirs, owedPaise: 5, phone: '0484 1', note: 'Courier at 7' }]);
  // The empty defaults make `sent` undefined if nothing was saved, so the next check fails with a
  // clear message.
  const [[sent] = []] = await scene.calls('saveVendor');
  expect(sent).toMatchObject({ id: cochin.id, phone: '0484 1', note: 'Courier at 7', ...theirs });
  // A category the user didn't touch is left out of the request.
  expect(sent).not.toHaveProperty('categoryId');
  // The last report must say that no draft is left, or the shell would go on treating the page as
  // unsaved.
  await expect.poll(async () => (await scene.calls('reportDraft')).at(-1)).toEqual([false]);
});

test('retiring a vendor sends only the required fields, and Undo restores the vendor', async () => {
  const scene = await openScene('finance/vendors/Office');
  await press(scene, `More for ${cochin.name}`);
  await scene.hold('vendors');
  await scene.getByRole('menuitem', { name: 'Retire' }).click();
  // Another user changes the vendor's phone number before each of the two requests.
  await scene.answer('vendors', [{ ...cochin, phone: '0484 2' }, malabar]);
  await scene.answer('vendors', [{ ...cochin, retired: true, phone: '0484 2' }, malabar]);
  await card(scene).getByText('0484 2').waitFor();
  await scene.getByText('2 tests still go here by default, though the outlab is retired.').waitFor();
  await press(scene, 'Undo');
  await scene.answer('vendors', [{ ...cochin, retired: true, phone: '0484 3' }, malabar]);
  const fields = { id: cochin.id, name: cochin.name, note: cochin.note };
  // Each request takes the phone from the list read just before it: 0484 2 for retiring and 0484 3
  // for Undo. Undo therefore turns back only `retired` and keeps the other user's change.
  await expect
    .poll(() => scene.calls('saveVendor'))
    .toEqual([[{ ...fields, phone: '0484 2', retired: true }], [{ ...fields, phone: '0484 3', retired: false }]]);
});

test('an invoice saved without a connection is confirmed by a notice until the list can be reloaded', async () => {
  const scene = await openScene('finance/vendors/Office');
  await press(scene, 'Invoice received');
  await box(scene, 'Amount (₹)').fill('500');
  // Only the reload is held. The invoice itself goes through, and the refusal that follows hits
  // the list.
  await scene.hold('vendors');
  await scene.keyboard.press('Enter');
  await scene.refuse('vendors', 'OFFLINE');
  const saved = scene.getByText('Saved. It will be sent, and shows here, once the server can be reached.');
  await saved.waitFor();
  // The sync makes the page ask for the list again, and the answer to that read removes the
  // notice.
  await scene.finishSync();
  await scene.answer('vendors', VENDORS);
  await saved.waitFor({ state: 'detached' });
});

test('an outlab’s invoice for something other than tests is booked under the selected category', async () => {
  const scene = await openScene('finance/vendors/Office');
  await press(scene, 'Invoice received');
  await scene.getByRole('radio', { name: 'Not for tests' }).click();
  await scene.getByRole('combobox', { name: 'Category' }).selectOption('Tea and snacks');
  await box(scene, 'Amount (₹)').fill('500');
  await scene.keyboard.press('Enter');
  // The category goes out as its id, not as the label chosen in the box.
  await expect
    .poll(() => scene.calls('recordVendorInvoice'))
    .toMatchObject([[{ forTests: false, voucherEntryCategoryId: idOf(501) }]]);
});

test('an opening balance is sent with its own date, and refused if the year was mistyped', async () => {
  const scene = await openScene('finance/vendors/Office');
  await press(scene, `More for ${cochin.name}`);
  await scene.getByRole('menuitem', { name: 'Opening balance' }).click();
  // Typed without clicking a field, so the dialog must start in the amount. 300 rupees become
  // 30,000 paise.
  await scene.keyboard.type('300');
  await box(scene, 'Owed as of').fill('1226-11-08');
  // Pressing Enter in the amount moves the focus out of the date field first.
  await box(scene, 'Amount (₹)').press('Enter');
  await scene.getByText('The date lies before the year 2000. Check its year.').waitFor();
  // The mistyped year must be stopped on the page, before any request.
  expect(await scene.calls('setVendorOpeningBalance')).toEqual([]);
  await box(scene, 'Owed as of').fill('2026-10-31');
  await box(scene, 'Note (optional)').fill('Old books');
  await scene.keyboard.press('Enter');
  const sent = { vendorId: cochin.id, asOf: '2026-10-31', amountPaise: 30_000, note: 'Old books' };
  await expect.poll(() => scene.calls('setVendorOpeningBalance')).toEqual([[sent]]);
});

test('the summary shows the ledger’s current balance after another user has paid the vendor', async () => {
  const scene = await openScene('finance/vendors/Office');
  await card(scene).getByText('₹10,500').waitFor();
  // Waits until the first ledger has been read, so that the calls held next are those caused by
  // changing the month.
  await scene.getByRole('row', { name: 'Owed now' }).waitFor();
  await scene.hold('vendorTab', 'vendors');
  await press(scene, 'Previous month');
  // The ledger now says 50,000 paise (₹500) while the list still says ₹10,500. That difference
  // makes the page read the list again, which is the second answer.
  await scene.answer('vendorTab', { ...VENDOR_TAB, owedPaise: 50_000 });
  await scene.answer('vendors', [{ ...cochin, owedPaise: 50_000 }, malabar]);
  await card(scene).getByText('₹500').waitFor();
});

test('a retired vendor can’t get an invoice, and the hint about paying in the day book is hidden', async () => {
  const scene = await openScene('finance/vendors/Office');
  await press(scene, 'Retired 1');
  await scene.getByRole('list', { name: 'Vendors' }).getByText(retired.name).click();
  await scene.getByText('Retired. To pay them or enter an invoice, restore them first.').waitFor();
  // Checked only after the retired text has appeared, since a count of 0 would also be true before
  // the pane had loaded.
  expect(await scene.getByText('To pay them, add an expense').count()).toBe(0);
  expect(await scene.getByRole('button', { name: 'Invoice received', exact: true }).isDisabled()).toBe(true);
  await press(scene, `More for ${retired.name}`);
  expect(await scene.getByRole('menuitem', { name: 'Opening balance' }).isDisabled()).toBe(true);
});

test('a new vendor is saved under the same id after a refusal, and text typed during the save is kept', async () => {
  const scene = await openScene('finance/vendors/Office');
  await press(scene, 'New vendor');
  await scene.keyboard.type('Kochi Press');
  await press(scene, 'Save');
  await scene.getByText('Choose a category from the list.').waitFor();
  await scene.getByRole('combobox', { name: 'Category' }).selectOption('Reagents');
  await scene.hold('saveVendor');
  await press(scene, 'Save');
  await scene.refuse('saveVendor', 'SERVER_ERROR');
  await press(scene, 'Save');
  await expect.poll(async () => (await scene.calls('saveVendor')).length).toBe(2);
  const [[first] = [], [second] = []] = (await scene.calls('saveVendor')) as { id: string }[][];
  // The id is chosen before the first attempt and kept for the next. Both requests are equal, so a
  // retry can't create a second vendor.
  expect(second).toEqual(first);
  // Keeps the reload waiting, so the phone is typed after the save has succeeded but before the
  // new vendor is in the list.
  await scene.hold('vendors');
  await scene.answer('saveVendor', { id: '', name: '', phone: null, retired: false });
  await box(scene, 'Phone').fill('0484 3');
  await scene.answer('vendors', [...VENDORS, { ...malabar, id: second?.id ?? '', name: 'Kochi Press' }]);
  await card(scene).getByText('Kochi Press').waitFor();
  // The reloaded vendor arrives with malabar's phone, which must not replace the typed one.
  expect(await box(scene, 'Phone').inputValue()).toBe('0484 3');
});

test('only the ledger of the selected days is shown, and the statement opens for the period of an invoice', async () => {
  const scene = await openScene('finance/vendors/Office');
  const table = scene.getByRole('table', { name: `${cochin.name} ledger` });
  await table.waitFor();
  await scene.hold('vendorTab');
  await press(scene, 'Previous month');
  await scene.getByText('Reading the ledger…').waitFor();
  // Two reads are now waiting. The first answer belongs to the month already left, so it must not
  // bring up a table; only the second is for the selected days.
  await press(scene, 'Previous month');
  await scene.answer('vendorTab', { ...VENDOR_TAB, lines: [] });
  expect(await table.count()).toBe(0);
  await scene.answer('vendorTab', VENDOR_TAB);
  await press(scene, 'Open statement');
  await scene.getByText('Invoice cancelled').waitFor();
  // The statement is asked for with the period of the invoice, the whole of October, and not with
  // the days selected for the ledger.
  expect((await scene.calls('vendorOutlabStatement')).at(-1)).toEqual([cochin.id, { from: '2026-10-01', to: '2026-10-31' }]);
});
