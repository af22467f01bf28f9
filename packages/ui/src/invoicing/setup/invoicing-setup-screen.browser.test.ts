/*
 * Drives the setup pages in a browser and checks both what the user sees and what is sent to the
 * server. Each test opens its own scene, acts on it, and reads the recorded calls, which are
 * arrays of arguments with one array per call. `hold` keeps back the answers of a method until the
 * test calls `answer` or `refuse`, so that something can happen in between. It therefore has to
 * come before the action that triggers the call.
 */
import { expect, test } from 'vitest';
import { SETUP } from '../../../page/made-up-setup.ts';
import { openScene, type SceneWindow } from '../../../test/scene.ts';

const open = (scene: string) => openScene(`invoicing/setup/${scene}`);
/**
 * Needs the exact name, because "Save" would otherwise also match "Save tax rate".
 */
const button = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
/**
 * The tests of the lists also use a missing name field as the sign that the edited row has closed.
 */
const name = (scene: SceneWindow) => scene.getByLabel('Name', { exact: true });

test('a lost connection closes the edited row and disables all changes until the setup can be loaded', async () => {
  const scene = await open('Charges');
  await button(scene, 'Add tag').click();
  // Typed without clicking a field, so the test also relies on the new row taking the focus. The
  // spaces must be gone in the saved name.
  await scene.keyboard.type(' Camp ');
  await scene.hold('saveTag');
  await scene.keyboard.press('Enter');
  // A second Enter while the first save is still held. The check below expects a single call, so
  // this one must not send the tag again.
  await scene.keyboard.press('Enter');
  await scene.refuse('saveTag', 'OFFLINE');
  expect(await scene.calls('saveTag')).toMatchObject([[{ name: 'Camp', hidden: false }]]);
  await scene.getByText('No connection. Changes are turned off until the server can be reached.').waitFor();
  expect(await name(scene).count()).toBe(0);
  // One button from each of three panels, since a failure in one list must turn off the changes in
  // all of them.
  const changes = ['Add tag', 'Edit Cash', 'Save tax rate'];
  // A function and not a value, so that the poll below reads the buttons afresh each time.
  const areOff = () => Promise.all(changes.map(change => button(scene, change).isDisabled()));
  expect(await areOff()).toEqual([true, true, true]);
  await button(scene, 'Try again').click();
  await expect.poll(areOff).toEqual([false, false, false]);
});

test('saving a row does not scroll the page back if the user has scrolled on', async () => {
  const scene = await open('Charges');
  // A low window makes the page long enough to scroll.
  await scene.setViewportSize({ width: 1024, height: 300 });
  await button(scene, 'Add tag').click();
  await scene.keyboard.type('School');
  await scene.hold('saveTag');
  await scene.keyboard.press('Enter');
  const next = button(scene, 'Edit Cash');
  await next.scrollIntoViewIfNeeded();
  // The box is measured from the window's edge, so a scroll would change it. Payment modes come
  // before tags on the page, so closing the tag's row below doesn't move this button.
  const before = await next.boundingBox();
  await scene.answer('saveTag', SETUP);
  await name(scene).waitFor({ state: 'detached' });
  expect(await next.boundingBox()).toEqual(before);
});

// The saved code is in lower case and must stay so, because invoices refer to it. A new mode typed
// as "upi" would get the code "UPI".
test('a changed payment mode is saved with its old code and all of its fields', async () => {
  const scene = await open('Charges');
  await button(scene, 'Edit UPI').click();
  await name(scene).fill(' UPI apps ');
  await scene.keyboard.press('Enter');
  // `toEqual` also fails on a missing or additional field, unlike the `toMatchObject` used in
  // other tests.
  await expect
    .poll(() => scene.calls('savePaymentMode'))
    .toEqual([[{ code: 'upi', name: 'UPI apps', hidden: false, atCounter: true }]]);
  await scene.getByRole('cell', { name: 'UPI apps', exact: true }).waitFor();
});

test('a new payment mode does not overwrite one with the same code that another computer has just added', async () => {
  const scene = await open('Charges');
  await button(scene, 'Add payment mode').click();
  await scene.keyboard.type('Wallet');
  await scene.getByLabel('Code', { exact: true }).fill('wal');
  // Held only after the page has loaded, so it catches the read that `needFreeCode` makes just
  // before saving.
  await scene.hold('getInvoicingSetup');
  await scene.keyboard.press('Enter');
  // Differs from the typed "wal" in case only, since codes are compared without regard to case.
  const theirs = { code: 'WAL', name: 'Wallet of the bank', hidden: false };
  await scene.answer('getInvoicingSetup', { ...SETUP, paymentModes: [...SETUP.paymentModes, theirs] });
  await scene.getByText('That code is already in the list. Edit its row instead.').waitFor();
  expect(await scene.calls('savePaymentMode')).toEqual([]);
});

// Only the name is typed here. The charge has to come from the list read again before saving, not
// from the row as it was when editing began.
test('renaming a channel keeps a service charge that another computer has changed in the meantime', async () => {
  const scene = await open('Channels');
  const [channel, ...others] = SETUP.patientInvoiceChannels;
  if (!channel) throw new Error('No channel is made up');
  await button(scene, `Edit ${channel.name}`).click();
  await name(scene).fill('Walk-in, ferry');
  await scene.hold('getInvoicingSetup');
  await scene.keyboard.press('Enter');
  await scene.answer('getInvoicingSetup', {
    ...SETUP,
    patientInvoiceChannels: [{ ...channel, serviceChargePaise: 8000 }, ...others],
  });
  await expect
    .poll(() => scene.calls('savePatientInvoiceChannel'))
    .toMatchObject([[{ id: channel.id, name: 'Walk-in, ferry', serviceChargePaise: 8000 }]]);
});

// The field takes rupees and the server gets paise, so 50.50 becomes 5050.
test('a channel is saved with the service charge typed', async () => {
  const scene = await open('Channels');
  await button(scene, `Edit ${SETUP.patientInvoiceChannels[0]?.name}`).click();
  await scene.getByLabel('Service charge (₹, optional)').fill('50.50');
  await scene.keyboard.press('Enter');
  await expect.poll(() => scene.calls('savePatientInvoiceChannel')).toMatchObject([[{ serviceChargePaise: 5050 }]]);
});

// The server stores hundredths of a per cent: 12.5 is sent as 1250, and 5.50 as 550.
test('the tax rate is typed in per cent, and typed text is kept when a new rate is loaded', async () => {
  const scene = await open('Charges');
  const rate = scene.getByLabel('Tax rate (%)');
  expect(await rate.inputValue()).toBe('12.5');
  await rate.fill('100.5');
  await rate.press('Enter');
  await scene.getByText('Enter the rate as 0 to 100, such as 5.').waitFor();
  // A percent sign after the number is accepted.
  await rate.fill('12.5 %');
  await rate.press('Enter');
  await scene.getByText('Saved.').waitFor();
  await rate.fill('5.50');
  await rate.press('Enter');
  // The field shows the saved rate and not the typed text, so the last zero disappears.
  await expect.poll(() => rate.inputValue()).toBe('5.5');
  expect(await scene.getByText('Saved.').count()).toBe(0);
  // Editing a payment mode reloads the whole setup, including the tax rate.
  await rate.fill('6');
  await button(scene, 'Edit UPI').click();
  await scene.hold('getInvoicingSetup');
  await scene.keyboard.press('Enter');
  // The first answer is for the read before the save, the second for the reload after it. Only the
  // second has a new rate: 700, shown as 7%.
  await scene.answer('getInvoicingSetup', SETUP);
  await scene.answer('getInvoicingSetup', { ...SETUP, taxRateBp: 700 });
  await scene.getByText('The rate now is 7%.').waitFor();
  expect(await rate.inputValue()).toBe('6');
  // The refused 100.5 and the unsaved 6 must not have been sent.
  expect(await scene.calls('setTaxRate')).toEqual([[1250], [550]]);
});

test('only the expense category of the built-in outlab category can change', async () => {
  const scene = await open('VendorCategories');
  await button(scene, 'Edit Outlab').click();
  // The row is open at this point, but it offers no field for the name.
  expect(await name(scene).count()).toBe(0);
  await scene.getByLabel('Default expense category', { exact: true }).selectOption('Rent');
  await button(scene, 'Save').click();
  await expect.poll(() => scene.calls('saveVendorCategory')).toMatchObject([[{ name: 'Outlab', retired: false }]]);
});

test('a doctor with unsaved input stays open, and after saving the form shows the saved record', async () => {
  const scene = await open('Doctors');
  const keys = scene.getByRole('list', { name: 'Form keys' });
  expect(await keys.count()).toBe(0);
  await scene.getByLabel('Phone', { exact: true }).fill('222');
  await keys.getByText('Ctrl+S').waitFor();
  // This search doesn't match the open doctor, who stays open because the new phone number isn't
  // saved yet.
  await scene.getByLabel('Search doctors').fill('anil');
  expect(await name(scene).inputValue()).toBe('Dr Latha Kurup');
  await scene.getByLabel('Phone', { exact: true }).press('Enter');
  // A disabled button shows that the form has settled and counts nothing as unsaved.
  await expect.poll(() => button(scene, 'Save').isDisabled()).toBe(true);
  expect(await scene.getByLabel('Phone', { exact: true }).inputValue()).toBe('222');
  await button(scene, 'Dr Anil Thomas').click();
  await expect.poll(() => name(scene).inputValue()).toBe('Dr Anil Thomas');
  // The registration number wasn't touched, but is sent along with the changed phone.
  expect(await scene.calls('savePatientInvoiceDoctor')).toMatchObject([[{ phone: '222', registrationNumber: 'TCMC 1122' }]]);
});

test('changing a phone number keeps a name that another computer has corrected in the meantime', async () => {
  const scene = await open('Doctors');
  await scene.getByLabel('Phone', { exact: true }).fill('222');
  await scene.hold('getInvoicingSetup');
  await button(scene, 'Save').click();
  // Every doctor gets a new name on the server while the save waits for the fresh list. The form
  // puts the fresh record over its old values and the typed changes over both, so the new name and
  // the typed phone are sent.
  const patientInvoiceDoctors = SETUP.patientInvoiceDoctors.map(one => ({ ...one, name: `${one.name} K` }));
  await scene.answer('getInvoicingSetup', { ...SETUP, patientInvoiceDoctors });
  await expect.poll(() => scene.calls('savePatientInvoiceDoctor')).toMatchObject([[{ name: 'Dr Latha Kurup K', phone: '222' }]]);
});

// Nothing is typed in the form here, so the search may open another doctor. The user's own choice
// is remembered and returns once the search is empty.
test('a chosen doctor who is hidden by a search opens again after the search', async () => {
  const scene = await open('Doctors');
  await button(scene, 'Dr Anil Thomas').click();
  await scene.getByLabel('Search doctors').fill('latha');
  expect(await name(scene).inputValue()).toBe('Dr Latha Kurup');
  await scene.getByLabel('Search doctors').fill('');
  expect(await name(scene).inputValue()).toBe('Dr Anil Thomas');
});

test('if the response for a new doctor is lost, saving again does not create a second one', async () => {
  const scene = await open('Doctors');
  await button(scene, 'New doctor').click();
  await scene.keyboard.type('Dr Mary');
  await scene.hold('savePatientInvoiceDoctor');
  await scene.keyboard.press('Enter');
  // The server may have saved the doctor before the connection was lost, and the form can't tell.
  await scene.refuse('savePatientInvoiceDoctor', 'OFFLINE');
  // The typed name is kept, but can't be edited until the setup has been loaded again.
  expect([await name(scene).inputValue(), await name(scene).isDisabled()]).toEqual(['Dr Mary', true]);
  await button(scene, 'Try again').click();
  await button(scene, 'Save').click();
  await scene.answer('savePatientInvoiceDoctor', SETUP);
  await expect.poll(() => name(scene).inputValue()).toBe('Dr Latha Kurup');
  const [lost, saved] = await scene.calls('savePatientInvoiceDoctor');
  expect(lost).toMatchObject([{ id: expect.any(String) }]);
  // Both calls carry the same id, so the server can recognize the second as the same doctor.
  expect(saved).toEqual(lost);
});

test('the form for the next new doctor opens once the last one is saved, and drops a half typed name', async () => {
  const scene = await open('Doctors');
  await button(scene, 'New doctor').click();
  await scene.keyboard.type('Dr Mary');
  await scene.hold('savePatientInvoiceDoctor');
  await scene.keyboard.press('Enter');
  // Asks for the next form while the first doctor is still being saved.
  await button(scene, 'New doctor').click();
  await scene.keyboard.type('Dr ');
  await scene.answer('savePatientInvoiceDoctor', SETUP);
  await expect.poll(() => name(scene).inputValue()).toBe('');
  // The user may still be typing the rest of "Dr John" when the empty form appears. Those letters
  // must not end up in it, or the name would be just "John".
  await scene.keyboard.type('John');
  expect(await name(scene).inputValue()).toBe('');
  // After Escape, typing reaches the name field again.
  await scene.keyboard.press('Escape');
  await scene.keyboard.type('Dr John');
  expect(await name(scene).inputValue()).toBe('Dr John');
});
