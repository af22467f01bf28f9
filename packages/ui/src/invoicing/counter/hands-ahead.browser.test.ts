// Tests a new invoice with users who type on without waiting, on computers that respond late.
import type { PatientInvoiceDraft } from '@orvane/application';
import { describe, expect, test } from 'vitest';
import { composeWord } from '../../../../ui-kit/test/kit.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { letPass, lookUp, openWithOwnClock, type SceneWindow } from '../../../test/scene.ts';

/** Types text quickly, and presses the keys in brackets: "cbc[Enter]". */
async function type(scene: SceneWindow, keys: string) {
  // The group in the pattern makes split keep the bracketed keys: "cbc[Enter]" gives "cbc",
  // "[Enter]" and an empty text, which presses nothing.
  for (const part of keys.split(/(\[[^\]]+\])/)) {
    const key = /^\[(.+)\]$/.exec(part)?.[1];
    // A text is walked through character by character, while a named key is wrapped in an array so
    // that "Enter" is one press and not five.
    for (const pressed of key ? [key] : part) {
      await scene.keyboard.press(pressed);
      await letPass(scene, 60);
    }
  }
}

/**
 * Reduces each save to the patient's id followed by the ids of the tests. Comparing the whole list
 * therefore checks the patient, the tests, their order and the number of saves at once.
 */
const placed = async (scene: SceneWindow) => {
  const calls = await scene.calls('placePatientInvoice');
  return calls.map(([draft]) => {
    const { patientId, items } = draft as PatientInvoiceDraft;
    return [patientId, ...items.map(({ itemId }) => itemId)];
  });
};
/**
 * Polls because the save may still be waiting for late responses when the last key has been
 * pressed.
 */
const saved = (scene: SceneWindow) => expect.poll(() => placed(scene), { timeout: 5000 });

const notice = (scene: SceneWindow) => scene.getByText('Your last keys or clicks may not have been used.');

/**
 * The names are matched to the numbers by position, so a new test must be inserted at the same
 * place in both lists.
 */
const [CBC, TSH, FBS, LIPID, CHECKUP] = [301, 302, 303, 304, 307].map(idOf);

// Keys are 60 ms apart, so a response that is 300 ms late arrives about five keys after the one
// that caused it. With 0 the same keys are tested without that overlap.
describe.each([0, 100, 300])('if responses are %i ms late', ms => {
  async function open(name = 'Counter') {
    const scene = await openWithOwnClock(`invoicing/counter/${name}`);
    // Keys go to whatever has the focus, so typing before a box has it would lose the first
    // letters. Responses are delayed only after this point.
    await scene.locator('input:focus').waitFor();
    await scene.answerLate(ms);
    return scene;
  }

  test('after a name that two patients have, nothing is saved until the user has chosen one', async () => {
    const scene = await open('Namesakes');
    // Everything after the first Enter is typed without knowing that the name is ambiguous. The
    // codes and the age must neither pick one of the two patients nor register a third.
    await type(scene, 'deepa nair[Enter]cbc[Enter]45[Enter][Control+Enter]');
    await scene.getByText('Several patients are called “Deepa Nair”.').first().waitFor();
    await lookUp(scene);
    expect([await placed(scene), await scene.calls('registerPatient')]).toEqual([[], []]);
  });

  test('the arrow keys select the intended patient and test', async () => {
    const scene = await open();
    // One step down from the first match must give patient 502, not 501, and one step down in the
    // matches for "cbc" must give the package, not CBC itself.
    await type(scene, '98470[ArrowDown][Enter]cbc[ArrowDown][Enter]tsh[Enter][Control+Enter]');
    await saved(scene).toEqual([[idOf(502), CHECKUP, TSH]]);
  });

  test('a new patient gets every test that was typed after the age', async () => {
    const scene = await open();
    await type(scene, 'Meera[Enter]');
    await scene.getByRole('dialog').waitFor();
    // The first Enter confirms the age and so registers the patient. The codes follow at once,
    // while the registration may still be running, and have to wait for it.
    await type(scene, '45[Enter]cbc[Enter]tsh[Enter]fbs[Enter]lipid[Enter][Control+Enter]');
    await saved(scene).toEqual([[idOf(599), CBC, TSH, FBS, LIPID]]);
    expect(await scene.calls('registerPatient')).toMatchObject([[{ name: 'Meera', age: { value: 45 } }]]);
  });

  test('nothing is saved while an ordered test is missing', async () => {
    const scene = await open();
    await type(scene, 'Asha[Enter]cbc[Enter]lippid[Enter][Control+Enter]');
    await scene.getByText('No test or package matches “lippid”.').waitFor();
    // Gives a save that was wrongly started time to show up: at 300 ms late this waits 600 ms.
    // Without the wait, the empty list would prove little.
    await letPass(scene, 2 * ms);
    expect(await placed(scene)).toEqual([]);
    // The unknown code is still in the box, so it is selected and typed over. Otherwise the new
    // letters would be added to "lippid".
    await type(scene, '[Control+A]lipid[Enter][Control+Enter]');
    await saved(scene).toEqual([[idOf(501), CBC, LIPID]]);
  });

  test('an unknown code does not mix with the codes typed after it, and stops the save', async () => {
    const scene = await open();
    await type(scene, 'Asha[Enter]lippid[Enter]cbc[Enter]tsh[Enter][Control+Enter]');
    // The unknown code comes back into the box although two more codes were typed after it. Those
    // two are still looked up and added.
    await expect.poll(() => scene.getByLabel('Add a test or package').inputValue(), { timeout: 5000 }).toBe('lippid');
    expect(await placed(scene)).toEqual([]);
    // Three deletions turn "lippid" into "lip", and "id" makes it "lipid". This works only if no
    // letters of the later codes got into the box.
    await type(scene, '[Backspace][Backspace][Backspace]id[Enter][Control+Enter]');
    // The corrected test comes last, because it is added after the two that were found at once.
    await saved(scene).toEqual([[idOf(501), CBC, TSH, LIPID]]);
  });
});

describe('saving is stopped once if an ordered test would be missing', () => {
  test.each([
    ['text left in the box', 'tsh', '“tsh” isn’t on the invoice. Press Enter to add it, or Ctrl+Enter again to save without it.'],
    ['a code that found nothing', 'xyz[Enter]', 'No test or package matches “xyz”. Press Ctrl+Enter again to save without it.'],
  ])('%s', async (_, left, words) => {
    const scene = await openWithOwnClock('invoicing/counter/Counter');
    // The second Ctrl+Enter follows too quickly to be an answer to the warning, so it must not
    // save. The press after lookUp does count as one.
    await type(scene, `Asha[Enter]cbc[Enter]${left}[Control+Enter][Control+Enter]`);
    await scene.getByText(words).waitFor();
    expect(await placed(scene)).toEqual([]);
    await lookUp(scene);
    await scene.keyboard.press('Control+Enter');
    await saved(scene).toEqual([[idOf(501), CBC]]);
  });

  test('after the warning, Enter adds the test and typing continues', async () => {
    const scene = await openWithOwnClock('invoicing/counter/Counter');
    // The first Ctrl+Enter stops at "ts", and "h" completes the code in the same box. The "cbc"
    // left at the end doesn't stop the save, since that test is already on the invoice, and it
    // isn't added twice.
    await type(scene, 'Asha[Enter]cbc[Enter]ts[Control+Enter]h[Enter]cbc[Control+Enter]');
    await saved(scene).toEqual([[idOf(501), CBC, TSH]]);
  });
});

test('a code typed with an IME after an unknown code replaces it', async () => {
  const scene = await openWithOwnClock('invoicing/counter/Counter');
  await type(scene, 'Asha[Enter]xyz[Enter]');
  await scene.getByText('No test or package matches “xyz”.').waitFor();
  // Text from an IME doesn't arrive as ordinary key presses, so replacing the unknown code can't
  // depend on those. The box must not end up with "xyzcbc".
  await composeWord(scene, 'cbc');
  expect(await scene.getByLabel('Add a test or package').inputValue()).toBe('cbc');
});

test('the Tab key adds the typed test, and leaves the box after an unknown code', async () => {
  const scene = await openWithOwnClock('invoicing/counter/Counter');
  await type(scene, 'Asha[Enter]cbc[Enter]tsh[Tab]lipid[Enter]xyz[Tab]');
  await scene.getByText('No test or package matches “xyz”.').waitFor();
  expect(await scene.getByRole('table').getByRole('row').count()).toBe(4);
  // The first Tab after "xyz" was used to look the code up and kept the focus in the box. This one
  // finds the box unchanged and moves on to the first test in the table.
  await type(scene, '[Tab]');
  expect(await scene.evaluate(() => document.activeElement?.ariaLabel)).toBe('CBC priority: Routine');
});

test('Esc discards only the unknown code that is shown', async () => {
  const scene = await openWithOwnClock('invoicing/counter/Counter');
  const missing = (code: string) => scene.getByText(`No test or package matches “${code}”.`).waitFor();
  // Two unknown codes are waiting, and the later one is shown first. Discarding "tssh" brings back
  // "lippid", which still blocks the save until it is discarded too.
  await type(scene, 'Asha[Enter]cbc[Enter]lippid[Enter]tssh[Enter]');
  await missing('tssh');
  await type(scene, '[Escape]');
  await missing('lippid');
  await type(scene, '[Control+Enter]');
  expect(await scene.getByLabel('Add a test or package').inputValue()).toBe('lippid');
  expect(await placed(scene)).toEqual([]);
  await lookUp(scene);
  await type(scene, '[Escape][Control+Enter]');
  await saved(scene).toEqual([[idOf(501), CBC]]);
});

test('if registering a patient fails, the form opens again at once, and the codes of tests don’t change it', async () => {
  const scene = await openWithOwnClock('invoicing/counter/Counter');
  await type(scene, 'Meera[Enter]');
  await scene.getByRole('dialog').waitFor();
  // Holding the request makes the refusal arrive in the middle of a code: "cb" is typed before it
  // and "c" after it.
  await scene.hold('registerPatient');
  await type(scene, '45[Enter]cb');
  await scene.refuse('registerPatient', 'FORBIDDEN');
  await type(scene, 'c[Enter]tsh[Enter]');
  await notice(scene).waitFor();
  await scene.getByText('You don’t have permission to add patients. Ask your administrator.').waitFor();
  const boxes = ['Name', 'Age'].map(label => scene.getByLabel(label, { exact: true }).inputValue());
  // The single call shows that the Enter keys meant for the tests didn't send the form again, and
  // the boxes show that no letters got into the name or age.
  expect([await Promise.all(boxes), (await scene.calls('registerPatient')).length]).toEqual([['Meera', '45'], 1]);
  await lookUp(scene);
  // Escape leaves the form open here, so the Enter after it sends the registration a second time.
  await scene.keyboard.press('Escape');
  await scene.keyboard.press('Enter');
  await scene.answer('registerPatient', { patientId: idOf(599) });
  // The "cb" typed before the refusal is still in the box for tests, so one "c" completes it. The
  // "c" and "tsh" typed after the refusal were dropped and have to be typed again.
  await type(scene, 'c[Enter]tsh[Enter][Control+Enter]');
  await saved(scene).toEqual([[idOf(599), CBC, TSH]]);
});

test('a code typed when the form for a new patient opens is not taken for the age, which can be typed after the notice', async () => {
  const scene = await openWithOwnClock('invoicing/counter/Counter');
  await scene.locator('input:focus').waitFor();
  // The four keys of "cbc[Enter]" take about 240 ms, so they are all pressed before the response
  // that opens the form.
  await scene.answerLate(700);
  await type(scene, 'Meera[Enter]cbc[Enter]');
  await scene.getByRole('dialog').waitFor();
  // The user may pause to read the next code.
  await letPass(scene, 3000);
  // Even after the pause these digits could belong to a code, so they must not become the age.
  // Escape after the notice is what makes the box accept input again.
  await type(scene, '25[Enter]');
  expect(await scene.getByLabel('Age', { exact: true }).inputValue()).toBe('');
  expect(await scene.calls('registerPatient')).toEqual([]);
  await lookUp(scene);
  await type(scene, '[Escape]45[Enter]');
  await expect.poll(() => scene.calls('registerPatient')).toMatchObject([[{ name: 'Meera', age: { value: 45 } }]]);
});

test('the input for one new patient is not used for the next one', async () => {
  const scene = await openWithOwnClock('invoicing/counter/Counter');
  await type(scene, 'Yusuf[Enter]');
  const dialog = scene.getByRole('dialog', { name: 'Register a patient' });
  await dialog.waitFor();
  // If the first form's input survived, the age would become 1245 or the name would still contain
  // "Yusuf".
  await type(scene, '12[Escape]Sita[Enter]');
  await dialog.waitFor();
  await type(scene, '45[Enter]cbc[Enter][Control+Enter]');
  await saved(scene).toEqual([[idOf(599), CBC]]);
  expect(await scene.calls('registerPatient')).toMatchObject([[{ name: 'Sita', age: { value: 45 } }]]);
});

test('the form for a new patient does not open over another invoice', async () => {
  const scene = await openWithOwnClock('front-desk/invoices/DayOfMaker');
  await scene.locator('input:focus').waitFor();
  await scene.answerLate(300);
  // Ctrl+N comes before the search for "Yusuf" has been answered. The answer that nobody matches
  // then arrives while another invoice is open, and must not put a form over it.
  await type(scene, 'Yusuf[Enter][Control+n]asha[Enter]');
  await scene.getByRole('heading', { name: 'Asha Pillai' }).waitFor();
  expect([await scene.getByRole('dialog').count(), await scene.calls('registerPatient')]).toEqual([0, []]);
  await scene.getByRole('list', { name: 'Invoices' }).getByRole('button', { name: 'Yusuf', exact: true }).click();
  await scene.getByText('No patient matches “Yusuf”. Press Enter to add them as a new patient.').waitFor();
  // The name was kept with its own invoice, so Enter there opens the form that was held back, with
  // nothing from the other invoice in it.
  await scene.keyboard.press('Enter');
  const dialog = scene.getByRole('dialog', { name: 'Register a patient' });
  expect(await dialog.getByLabel('Name', { exact: true }).inputValue()).toBe('Yusuf');
  expect(await dialog.getByLabel('Age', { exact: true }).inputValue()).toBe('');
});

describe('while saving waits for the lookup of a test', () => {
  async function open() {
    const scene = await openWithOwnClock('invoicing/counter/Counter');
    await scene.locator('input:focus').waitFor();
    // The delay has to be longer than the keys that follow Ctrl+Enter take, so that they are
    // pressed while the lookup is still running.
    await scene.answerLate(700);
    return scene;
  }

  test('text that was meant for the saved invoice adds no test', async () => {
    const scene = await open();
    // The "p" comes after Ctrl+Enter, so it isn't part of the order. It is dropped with a notice,
    // and the save goes on with the two tests.
    await type(scene, 'Asha[Enter]cbc[Enter]tsh[Enter][Control+Enter]p[Enter]');
    await notice(scene).waitFor();
    await saved(scene).toEqual([[idOf(501), CBC, TSH]]);
  });

  test('Enter still adds the test that was typed before', async () => {
    const scene = await open();
    // Enter here belongs to the "tsh" that was in the box before Ctrl+Enter, so the test is added
    // and the save includes it.
    await type(scene, 'Asha[Enter]cbc[Enter]tsh[Control+Enter][Enter]');
    await saved(scene).toEqual([[idOf(501), CBC, TSH]]);
  });

  test('Esc does not discard the test that was typed before', async () => {
    const scene = await open();
    // Escape is pressed before the warning can be seen, so it must not throw "tsh" away. The save
    // stops and the notice reports the unused key.
    await type(scene, 'Asha[Enter]cbc[Enter]tsh[Control+Enter][Escape]');
    await scene.getByText('“tsh” isn’t on the invoice.').waitFor();
    expect([await notice(scene).count(), await placed(scene)]).toEqual([1, []]);
  });
});

test.each(['Escape', 'ArrowUp', 'ArrowDown'])(
  'if a test was left in the box, %s right after Ctrl+Enter shows that the invoice is still open',
  async key => {
    const scene = await openWithOwnClock('front-desk/invoices/DayOfMaker');
    // The user believes the invoice is saved and types the next one. None of that may land on this
    // invoice, so FBS is missing from the expected result.
    await type(scene, `Asha[Enter]cbc[Enter]tsh[Control+Enter][${key}]fbs[Enter][Control+Enter]`);
    await notice(scene).waitFor();
    // Escape ends the notice, Enter adds the "tsh" still in the box, and then the save can go
    // through.
    await type(scene, '[Escape][Enter][Control+Enter]');
    await saved(scene).toEqual([[idOf(501), CBC, TSH]]);
  },
);

describe('a user who starts the next invoice before seeing that saving failed is taken back', () => {
  async function open(ms: number) {
    const scene = await openWithOwnClock('front-desk/invoices/DayOfMaker');
    await scene.locator('input:focus').waitFor();
    await scene.answerLate(ms);
    return scene;
  }

  test.each([0, 300])('if a test was left in the box, with responses %i ms late', async ms => {
    const scene = await open(ms);
    // The digits are meant for the next invoice's patient. The user is brought back to Asha's
    // invoice, where "tsh" is still waiting in the box.
    await type(scene, 'Asha[Enter]cbc[Enter]tsh[Control+Enter][Control+n]98470');
    await notice(scene).waitFor();
    await scene.getByText('“tsh” isn’t on the invoice.').waitFor();
    await type(scene, '[Escape][Enter]');
    await lookUp(scene);
    await type(scene, '[Control+Enter]');
    await saved(scene).toEqual([[idOf(501), CBC, TSH]]);
  });

  test('if the server refused the invoice, and the next one keeps its input', async () => {
    const scene = await open(0);
    await type(scene, 'Asha[Enter]cbc[Enter]');
    // Holding the save lets the next invoice get a patient and a test before the refusal arrives.
    await scene.hold('placePatientInvoice');
    await type(scene, '[Control+Enter][Control+n]Ravi[Enter]fbs[Enter]');
    await scene.refuse('placePatientInvoice', 'PATIENT_NOT_FOUND');
    await notice(scene).waitFor();
    await scene.getByText('That patient is not on this computer. Find them again.').waitFor();
    // Typed after the user was taken back, so it must reach neither invoice. Both labels below
    // still say one test, where an added one would give "2 tests".
    await type(scene, 'tsh[Enter][Escape]');
    const drafts = scene.getByRole('list', { name: 'Invoices' }).getByRole('button', { name: /· 1 test$/ });
    expect(await drafts.evaluateAll(rows => rows.map(row => row.ariaLabel))).toEqual([
      'Asha Pillai · 1 test',
      'Ravi Pillai · 1 test',
    ]);
  });

  test('but not while the next patient is being registered: the unsaved invoice then stays in the list', async () => {
    const scene = await open(0);
    await type(scene, 'Asha[Enter]cbc[Enter]');
    await scene.hold('placePatientInvoice');
    await type(scene, '[Control+Enter][Control+n]Meera[Enter]');
    await scene.getByRole('dialog').waitFor();
    await scene.refuse('placePatientInvoice', 'PATIENT_NOT_FOUND');
    // The open form keeps the focus, so the digits reach the age of the new patient. The refusal
    // is shown once the user opens Asha's invoice from the list.
    await type(scene, '45');
    expect([await scene.getByLabel('Age', { exact: true }).inputValue(), await notice(scene).count()]).toEqual(['45', 0]);
    await type(scene, '[Escape]');
    await scene.getByRole('button', { name: 'Asha Pillai · 1 test' }).click();
    await scene.getByText('That patient is not on this computer. Find them again.').waitFor();
  });
});

test('the Down key does not open another invoice while tests are being added', async () => {
  const scene = await openWithOwnClock('front-desk/invoices/DayOfMaker');
  await scene.getByRole('button', { name: 'New invoice' }).click();
  // Waits until this box itself has the focus, because the keys would otherwise still go to the
  // button that was clicked.
  await scene.getByRole('searchbox', { name: 'Find or add a patient' }).and(scene.locator(':focus')).waitFor();
  await type(scene, 'asha[Enter]cbc[Enter][ArrowDown]tsh[Enter]');
  // If the Down key had moved to another invoice, "tsh" would have been typed there and this table
  // would show only CBC.
  await expect.poll(() => scene.locator('tbody tr td:first-child').allInnerTexts()).toEqual(['CBC', 'TSH']);
});
