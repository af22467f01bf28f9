import { expect, test } from 'vitest';
import { openScene, type SceneWindow } from '../../test/scene.ts';
import { typeOn } from '../../test/type-on.ts';

const KNOWN = 'Dr Nila Karthikappally';

/** With the pointer resting on the one suggestion. */
async function typeDoctor(): Promise<{ scene: SceneWindow; doctor: () => Promise<string> }> {
  const scene = await openScene('invoicing/counter/ForAsha');
  const box = scene.getByRole('combobox', { name: 'Doctor' });
  await box.focus();
  await scene.keyboard.type('dr nila');
  await scene.getByRole('option', { name: KNOWN }).hover();
  return { scene, doctor: () => box.inputValue() };
}

test.each([
  ['Tab', 'dr nila'],
  ['Enter', 'dr nila'],
  ['ArrowDown Tab', 'dr nila'],
  ['ArrowDown Escape Enter', 'dr nila'],
  ['ArrowDown ArrowUp Enter', 'dr nila'],
  ['ArrowDown Space k Enter', 'dr nila k'],
  ['ArrowDown Enter', KNOWN],
])('a name that is typed and left by %s is %s', async (keys, left) => {
  const { scene, doctor } = await typeDoctor();
  await typeOn(scene, keys);
  expect([await doctor(), await scene.getByRole('listbox', { name: 'Suggestions' }).count()]).toEqual([left, 0]);
});

test('a click takes a suggestion, and the typing goes on in the box', async () => {
  const { scene, doctor } = await typeDoctor();
  await scene.getByRole('option', { name: KNOWN }).click();
  await scene.keyboard.type(', MD');
  expect(await doctor()).toBe(`${KNOWN}, MD`);
});

test.each(['Control+Enter', 'Control+p'])(
  'in a box reached by Tab the first arrow leads to the first known name, and %s saves with it',
  async save => {
    const scene = await openScene('invoicing/counter/ForAsha');
    const items = scene.getByRole('searchbox', { name: 'Add a test or package' });
    await items.focus();
    await typeOn(scene, 'tsh Enter');
    await scene.getByRole('combobox', { name: 'Doctor' }).focus();
    await typeOn(scene, 'ArrowDown');
    // One more is known, and hidden.
    expect(await scene.getByRole('listbox', { name: 'Suggestions' }).getByRole('option').allInnerTexts()).toEqual([KNOWN]);
    await typeOn(scene, save);
    await expect.poll(() => scene.calls('placePatientInvoice')).toMatchObject([[{ patientInvoiceDoctorId: expect.any(String) }]]);
  },
);

test('Ctrl+Enter after an arrow books to the vendor whom the suggestion names', async () => {
  const book = await openScene('finance/day-book/OneDay');
  await book.getByRole('button', { name: 'Add expense' }).click();
  await book.getByLabel('Amount (₹)').fill('500');
  await book.getByLabel('Paid to').focus();
  await typeOn(book, 'malabar ArrowDown Control+Enter');
  await expect
    .poll(() => book.calls('recordEntry'))
    .toMatchObject([[{ payee: 'Malabar Reagents', vendorId: expect.any(String) }]]);
});
