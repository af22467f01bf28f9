/*
 * Drives the field with real keys and a real pointer inside whole pages, then reads either the
 * text left in the box or the calls that saving made. The first tests cover which keys accept a
 * suggestion and which keep the typed text. The later ones check that a shortcut pressed on a
 * highlighted suggestion accepts it and saves in one step.
 */
import { expect, test } from 'vitest';
import { openScene, type SceneWindow } from '../../test/scene.ts';
import { typeOn } from '../../test/type-on.ts';

const KNOWN = 'Dr Nila Karthikappally';

/** Types part of a doctor's name and moves the pointer onto the only suggestion. */
async function typeDoctor(): Promise<{ scene: SceneWindow; doctor: () => Promise<string> }> {
  const scene = await openScene('invoicing/counter/ForAsha');
  const box = scene.getByRole('combobox', { name: 'Doctor' });
  await box.focus();
  await scene.keyboard.type('dr nila');
  await scene.getByRole('option', { name: KNOWN }).hover();
  return { scene, doctor: () => box.inputValue() };
}

// The pointer already rests on the suggestion, so the plain Enter row also proves that hovering
// doesn't choose it. ArrowDown moves the highlight from -1 to 0 and ArrowUp back to -1, after
// which Enter keeps the text. Typing " k" after ArrowDown also drops the highlight.
test.each([
  ['Tab', 'dr nila'],
  ['Enter', 'dr nila'],
  ['ArrowDown Tab', 'dr nila'],
  ['ArrowDown Escape Enter', 'dr nila'],
  ['ArrowDown ArrowUp Enter', 'dr nila'],
  ['ArrowDown Space k Enter', 'dr nila k'],
  ['ArrowDown Enter', KNOWN],
])('after typing "dr nila" and pressing %s, the box contains "%s"', async (keys, left) => {
  const { scene, doctor } = await typeDoctor();
  await typeOn(scene, keys);
  expect([await doctor(), await scene.getByRole('listbox', { name: 'Suggestions' }).count()]).toEqual([left, 0]);
});

test('clicking a suggestion fills it in, and the user can continue typing', async () => {
  const { scene, doctor } = await typeDoctor();
  await scene.getByRole('option', { name: KNOWN }).click();
  // These keys go to whatever has the focus, so they reach the box only if the click didn't take
  // the focus away.
  await scene.keyboard.type(', MD');
  expect(await doctor()).toBe(`${KNOWN}, MD`);
});

test.each(['Control+Enter', 'Control+p'])(
  'in an empty box ↓ selects the first known name, and %s saves the invoice with it',
  async save => {
    const scene = await openScene('invoicing/counter/ForAsha');
    const items = scene.getByRole('searchbox', { name: 'Add a test or package' });
    await items.focus();
    await typeOn(scene, 'tsh Enter');
    await scene.getByRole('combobox', { name: 'Doctor' }).focus();
    // One press both opens the list and highlights index 0, so the save key that follows already
    // has a name to take.
    await typeOn(scene, 'ArrowDown');
    // Another doctor is known, but hidden in the setup.
    expect(await scene.getByRole('listbox', { name: 'Suggestions' }).getByRole('option').allInnerTexts()).toEqual([KNOWN]);
    await typeOn(scene, save);
    await expect.poll(() => scene.calls('placePatientInvoice')).toMatchObject([[{ patientInvoiceDoctorId: expect.any(String) }]]);
  },
);

test('Ctrl+Enter on a highlighted suggestion books the expense to that vendor', async () => {
  const book = await openScene('finance/day-book/OneDay');
  await book.getByRole('button', { name: 'Add expense' }).click();
  await book.getByLabel('Amount (₹)').fill('500');
  await book.getByLabel('Paid to').focus();
  // Typing opens the list without a highlight, so ArrowDown is needed before Ctrl+Enter can take
  // the vendor's name.
  await typeOn(book, 'malabar ArrowDown Control+Enter');
  await expect
    .poll(() => book.calls('recordEntry'))
    .toMatchObject([[{ payee: 'Malabar Reagents', vendorId: expect.any(String) }]]);
});
