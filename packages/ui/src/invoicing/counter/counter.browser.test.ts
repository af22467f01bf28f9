/*
 * Drives the form for new invoices in a browser, with made-up answers in place of the real bridge.
 * A test opens a scene, types or clicks like a user, and then checks the page and the recorded
 * calls, above all the drafts sent to placePatientInvoice. To control a slow or failing call, a
 * test holds the method before the action that calls it, and answers or refuses the waiting calls
 * later. An index selects one of the waiting calls, the oldest if it is left out. An answered call
 * leaves the queue, so those behind it move up by one.
 */
import type { PatientInvoiceDraft } from '@orvane/application';
import { describe, expect, test } from 'vitest';
import { COUNTER_SETUP, earlierInvoice, findItems, quote } from '../../../page/made-up-counter.ts';
import { idOf, listedPatient } from '../../../page/made-up-lab.ts';
import { letPass, lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

const EMPTY = 'invoicing/counter/Counter';
const FOR_ASHA = 'invoicing/counter/ForAsha';

/** Types codes into the focused test box, each followed by Enter. */
async function addItems(scene: SceneWindow, ...codes: string[]) {
  // The codes go to whatever has the focus, so the test box must have it before the first key and
  // must keep it after each Enter.
  for (const code of codes) {
    await scene.keyboard.type(code);
    await scene.keyboard.press('Enter');
  }
}

const itemBox = (scene: SceneWindow) => scene.getByRole('searchbox', { name: 'Add a test or package' });
const codes = (scene: SceneWindow) => scene.locator('tbody tr td:first-child').allInnerTexts();
/**
 * Reads the last row of the totals, so a row added below the total would break the tests that
 * compare it.
 */
const total = (scene: SceneWindow) => scene.getByRole('group', { name: 'Totals' }).locator('> div').last().innerText();

const ignoredKeysNotice = (scene: SceneWindow) => scene.getByText('Your last keys or clicks may not have been used.');

async function press(scene: SceneWindow, ...keys: string[]) {
  for (const key of keys) await scene.keyboard.press(key);
}

/**
 * Returns the drafts of all attempts to save, including those that are still held or were refused.
 * An empty list therefore means that the form sent nothing, not just that nothing was saved.
 */
async function placed(scene: SceneWindow): Promise<PatientInvoiceDraft[]> {
  return (await scene.calls('placePatientInvoice')).map(([draft]) => draft as PatientInvoiceDraft);
}

/**
 * The type of the options is taken from the second parameter of openScene, so it needn't be
 * repeated here. The test box has the focus when this returns, so a test can type at once.
 */
async function openForAsha(...[options]: Parameters<typeof openScene> extends [string, (infer Options)?] ? [Options?] : never) {
  const scene = await openScene(FOR_ASHA, options);
  await itemBox(scene).focus();
  return scene;
}

describe('saving', () => {
  test('an invoice can be made with the keyboard only, and is paid in cash by default', async () => {
    const scene = await openScene(EMPTY);
    await scene.keyboard.type('asha');
    await scene.keyboard.press('Enter');
    // The focus moves to the test box only once the patient is chosen. Without this wait, the
    // first code could still be typed into the search for patients.
    await itemBox(scene).and(scene.locator(':focus')).waitFor();
    await addItems(scene, 'tsh', 'fbs', 'lip');
    await scene.keyboard.press('Control+P');
    await scene.getByText(`Invoice ${idOf(700)}`).waitFor();
    const [draft, ...others] = await placed(scene);
    expect(others).toEqual([]);
    // The prices are ₹250 for TSH, ₹70 for FBS and ₹500 for LIPID, so the default payment is the
    // whole ₹820, or 82,000 paise. The three letters "lip" are enough for Enter to pick LIPID.
    expect(draft).toMatchObject({
      patientId: idOf(501),
      items: [{ itemId: idOf(302) }, { itemId: idOf(303) }, { itemId: idOf(304) }],
      patientPayments: [{ modeCode: 'cash', amountPaise: 82_000 }],
    });
    // The log keeps the order of the calls: the list of invoices hears of the saved invoice before
    // the shell is told that the status changed. The option "print" comes from Ctrl+P.
    expect((await scene.log()).filter(call => /^(statusChanged|saved)/.test(call))).toEqual([
      `saved("${idOf(700)}", {"print":true})`,
      'statusChanged()',
    ]);
    // The last report must be false, since nothing unsaved is left after saving.
    expect((await scene.calls('reportDraft')).at(-1)).toEqual([false]);
  });

  test('saves a single invoice if the shortcut is pressed twice before the next render', async () => {
    const scene = await openForAsha();
    await addItems(scene, 'TSH');
    await scene.hold('placePatientInvoice');
    // Both events are sent by one script, so the form can't rely on a new render to block the
    // second. They must bubble to reach a handler outside the box, and must be cancelable because
    // the shortcut calls preventDefault.
    await itemBox(scene).evaluate(box => {
      for (const _ of [1, 2]) {
        box.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', ctrlKey: true, bubbles: true, cancelable: true }));
      }
    });
    // A third press, this time while the call is known to be running. The refusal then ends that
    // call, and the single draft shows that none of the extra presses was kept for later.
    await scene.keyboard.press('Control+Enter');
    await scene.refuse('placePatientInvoice', 'PATIENT_NOT_FOUND');
    await scene.getByText('That patient is not on this computer. Find them again.').waitFor();
    expect(await placed(scene)).toHaveLength(1);
  });

  test('waits for a test that is still being looked up, and includes it in the payment', async () => {
    const scene = await openForAsha();
    await addItems(scene, 'TSH');
    await scene.hold('findItems');
    await addItems(scene, 'LIPID');
    await scene.keyboard.press('Control+Enter');
    expect(await placed(scene)).toEqual([]);
    // Each typed letter starts a search, and Enter waits for that of the last letter. For the five
    // letters of LIPID, that is index 4.
    await scene.answer('findItems', findItems('LIPID'), 4);
    await scene.getByText(`Invoice ${idOf(700)}`).waitFor();
    // The payment is 250 + 500 = ₹750. It has to be worked out after the late test was added, or
    // the draft would contain two tests but a payment for TSH alone.
    expect(await placed(scene)).toMatchObject([
      { items: [{}, { itemId: idOf(304) }], patientPayments: [{ modeCode: 'cash', amountPaise: 75_000 }] },
    ]);
  });

  test('shows what is missing, even if a test was still being looked up', async () => {
    const scene = await openScene(EMPTY);
    await scene.hold('findItems');
    await itemBox(scene).fill('TSH');
    await scene.keyboard.press('Enter');
    await scene.keyboard.press('Control+Enter');
    // Answers the waiting searches from the oldest on, until settle reports that there was none
    // left. The test therefore needn't know how many searches the form has started.
    await scene.evaluate(found => {
      while (window.madeUp?.bridge.settle('findItems', 0, { data: found }));
    }, findItems('TSH'));
    await scene.getByText('Find or add the patient first.').waitFor();
  });

  test('shows what is missing, and the shortcuts still work after an error', async () => {
    const scene = await openScene(EMPTY);
    const save = scene.getByRole('button', { name: 'Save invoice' });
    await save.click();
    await scene.getByText('Find or add the patient first.').waitFor();
    await scene.getByRole('searchbox', { name: 'Find or add a patient' }).fill('Asha');
    await scene.keyboard.press('Enter');
    await scene.keyboard.press('Control+Enter');
    // The patient is found now, so the next missing thing is named. The message has to change with
    // each attempt instead of repeating the first one.
    await scene.getByText('Add at least one test or package.').waitFor();
    await addItems(scene, 'TSH');
    // The hold outlasts the refused call, so the second attempt below waits too and is answered
    // separately.
    await scene.hold('placePatientInvoice');
    await save.click();
    await scene.refuse('placePatientInvoice', 'PATIENT_PAYMENT_EXCEEDS_BALANCE');
    await scene.keyboard.press('Control+Enter');
    await scene.answer('placePatientInvoice', {
      patientInvoiceId: idOf(701),
      number: '',
      totals: { grossPaise: 0, discountPaise: 0, taxPaise: 0, totalPaise: 0 },
      balanceDuePaise: 0,
      readyAt: null,
      discountStatus: 'none',
    });
    // After Ctrl+Enter the options are empty. Only the attempt that succeeded is reported, not the
    // refused one.
    expect(await scene.calls('saved')).toEqual([[idOf(701), {}]]);
  });

  test('waits until a new patient is registered or another one is chosen', async () => {
    const scene = await openScene(EMPTY);
    await scene.keyboard.type('Meera');
    await scene.getByRole('group', { name: 'Find a patient' }).getByRole('button', { name: 'New patient' }).click();
    // The shortcut is pressed once with the form for the new patient open and once after Esc.
    // Neither press may lead to the message that a patient is missing.
    await scene.keyboard.press('Control+Enter');
    await scene.keyboard.press('Escape');
    await scene.keyboard.press('Control+Enter');
    expect(await scene.getByText('Find or add the patient first.').count()).toBe(0);
    // The typed name already counts as unsaved input and is reported as the patient's name,
    // although nobody has been registered.
    expect((await scene.calls('summary')).at(-1)).toMatchObject([{ patientName: 'Meera', hasDraft: true }]);
  });

  test.each([
    ['the whole total', 30_000],
    ['a typed amount', 20_000],
  ])('a changed price is shown before %s is paid', async (amount, paidPaise) => {
    // TSH costs ₹250 at first. The refusal makes the form ask for a new quote, which is also held,
    // so the test decides when the new total of ₹300 appears.
    const scene = await openForAsha();
    await addItems(scene, 'TSH');
    await expect.poll(() => total(scene)).toContain('₹250');
    if (amount === 'a typed amount') await scene.getByLabel('Amount received').fill('200');
    await scene.hold('quotePatientInvoice', 'placePatientInvoice');
    await scene.keyboard.press('Control+Enter');
    await scene.refuse('placePatientInvoice', 'PRICE_CHANGED');
    // The new quote is built from the draft that the form has just sent, so that apart from the
    // raised total it fits the invoice.
    const [draft] = (await scene.calls('quotePatientInvoice')).at(-1) ?? [];
    const dearer = quote(draft as PatientInvoiceDraft);
    dearer.totals.totalPaise = 30_000;
    await scene.answer('quotePatientInvoice', dearer);
    // A second press right after the first. It must not accept the new price.
    await scene.keyboard.press('Control+Enter');
    await scene.getByText('A price has changed. Check the new total, then save again.').waitFor();
    // The one draft sent so far names the old total of 25,000 paise, which is what the user saw
    // when pressing the shortcut. The page already shows ₹300.
    expect([await total(scene), await placed(scene)]).toEqual([
      expect.stringContaining('₹300'),
      [expect.objectContaining({ toldTotalPaise: 25_000 })],
    ]);
    await lookUp(scene);
    await scene.keyboard.press('Control+Enter');
    // A payment of the whole total follows the new price and becomes 30,000 paise. A typed amount
    // belongs to the user and stays at 20,000, so the other ₹100 remains due.
    const again = { patientPayments: [{ amountPaise: paidPaise }], toldTotalPaise: 30_000 };
    // The first draft is the refused one, so it is skipped.
    await expect.poll(async () => (await placed(scene)).slice(1)).toMatchObject([again]);
  });

  test('ignores input while it runs and says so, and after an error the focus returns to its field', async () => {
    const scene = await openForAsha();
    await addItems(scene, 'TSH');
    await scene.hold('placePatientInvoice');
    await scene.keyboard.press('Control+Enter');
    await scene.keyboard.type('fbs');
    await scene.keyboard.press('Enter');
    // The typed code is dropped rather than kept for later, so the user has to be told.
    await ignoredKeysNotice(scene).waitFor();
    await expect.poll(() => scene.getByRole('button', { name: 'Change patient' }).isDisabled()).toBe(true);
    await scene.refuse('placePatientInvoice', 'PATIENT_NOT_FOUND');
    // The focus has to be back in a field before the next keys, or "lip" would be lost as well.
    await scene.locator('input:focus').waitFor();
    await scene.keyboard.press('Escape');
    await addItems(scene, 'lip');
    // FBS is missing because it was typed during the save. If the form had stored those keys, it
    // would appear here after the error.
    expect(await codes(scene)).toEqual(['TSH', 'LIPID']);
  });

  // These are habits or side effects of saving, not lost input, so a notice would only confuse.
  // Each case must also lead to a single saved invoice, which matters most for the double click.
  test.each([
    ['Enter after Ctrl+Enter', (scene: SceneWindow) => press(scene, 'Control+Enter', 'Enter')],
    ['Enter for the print dialog', (scene: SceneWindow) => press(scene, 'Control+P', 'Enter')],
    ['Shift, which types nothing', (scene: SceneWindow) => press(scene, 'Control+Enter', 'Shift')],
    ['a double click', (scene: SceneWindow) => scene.getByRole('button', { name: 'Save invoice' }).dblclick()],
  ])('ignores %s without the notice about ignored keys', async (_, save) => {
    const scene = await openForAsha();
    await addItems(scene, 'TSH');
    await scene.hold('placePatientInvoice');
    await save(scene);
    // The answer has only the id, which is enough here, and the cast skips the type check for the
    // other fields.
    await scene.answer('placePatientInvoice', { patientInvoiceId: idOf(701) } as never);
    expect([(await scene.calls('saved')).length, await ignoredKeysNotice(scene).count()]).toEqual([1, 0]);
  });

  test('has its buttons in view on a small, enlarged screen', async () => {
    const scene = await openScene(EMPTY);
    // A screen of 1366 × 768 px at 125 %, less the space of the system's bars and the status bar.
    await scene.setViewportSize({ width: 1093, height: 514 });
    for (const name of ['Save and print', 'Save invoice']) {
      const button = await scene.getByRole('button', { name }).boundingBox();
      // The lower edge of each button has to be inside the window. The height follows from 768 /
      // 1.25, about 614 px, less 100 px for the bars. If a button isn't visible, its box is null
      // and the comparison fails.
      expect(button && button.y + button.height).toBeLessThanOrEqual(514);
    }
  });

  test('sends no payment if the user may not take payments', async () => {
    const scene = await openScene('invoicing/counter/WithoutPayments');
    await itemBox(scene).focus();
    await addItems(scene, 'TSH');
    await scene.getByText('You don’t have permission to take payments.').waitFor();
    await scene.keyboard.press('Control+Enter');
    // The invoice is still saved, with an empty list of payments, so the whole total remains due.
    await expect.poll(() => placed(scene)).toMatchObject([{ patientPayments: [] }]);
  });
});

describe('the price', () => {
  test('is that of the newest request, even if older responses and errors arrive later', async () => {
    const scene = await openForAsha();
    await addItems(scene, 'TSH');
    await expect.poll(() => total(scene)).toContain('₹250');
    await scene.hold('quotePatientInvoice');
    // With the quote for TSH alone, these three additions make four requests, of which the last
    // three are held.
    await addItems(scene, 'LIPID', 'FBS', 'CBC');
    const drafts = async () => (await scene.calls('quotePatientInvoice')).map(([draft]) => draft as PatientInvoiceDraft);
    await expect.poll(async () => (await drafts()).length).toBe(4);
    // Skips the answered first request and the third one. The older draft is the first of those
    // still waiting.
    const [, older, , newest] = await drafts();
    if (!older || !newest) throw new Error('Not asked');
    expect(await total(scene)).toContain('₹250');
    // The newest request is answered first, at index 2 of the three. The next two lines then
    // settle the other two, the older one with a price and the middle one with an error.
    await scene.answer('quotePatientInvoice', quote(newest), 2);
    await scene.answer('quotePatientInvoice', quote(older));
    await scene.refuse('quotePatientInvoice', 'NO_CATALOG');
    // The sum is 250 + 500 + 70 + 350 = ₹1,170, which includes all four tests. A late answer must
    // not replace it, and a late error must not show an alert.
    expect(await total(scene)).toContain('₹1,170');
    expect(await scene.getByRole('alert').count()).toBe(0);
  });

  test('is paid as shown, without another request', async () => {
    const scene = await openForAsha();
    await addItems(scene, 'TSH');
    await expect.poll(() => total(scene)).toContain('₹250');
    await scene.keyboard.press('Control+Enter');
    await expect.poll(() => placed(scene)).toMatchObject([{ patientPayments: [{ amountPaise: 25_000 }] }]);
    // The one quote supplies both the total on the page and the payment. A second request at this
    // point would only delay the save.
    expect(await scene.calls('quotePatientInvoice')).toHaveLength(1);
  });

  test('is not requested again when the patient changes', async () => {
    const scene = await openForAsha();
    await addItems(scene, 'TSH');
    const asked = (await scene.calls('quotePatientInvoice')).length;
    await scene.getByRole('button', { name: 'Change patient' }).click();
    await scene.keyboard.type('Ravi');
    await scene.keyboard.press('ArrowDown');
    await scene.keyboard.press('Enter');
    await scene.getByRole('heading', { name: 'Ravi Pillai' }).waitFor();
    // The tests and the payer are still the same, so the quote at hand remains valid for the next
    // patient.
    expect(await scene.calls('quotePatientInvoice')).toHaveLength(asked);
  });
});

describe('the item box', () => {
  test('accepts the next code at once, however late the last one is found', async () => {
    const scene = await openForAsha();
    await scene.hold('findItems');
    await addItems(scene, 'TSH');
    await scene.keyboard.type('F');
    // Index 2 is the search for the whole code TSH. The letter F has been typed since then, and
    // adding TSH must not clear it from the box.
    await scene.answer('findItems', findItems('TSH'), 2);
    await expect.poll(() => codes(scene)).toEqual(['TSH']);
    expect(await itemBox(scene).inputValue()).toBe('F');
    await scene.keyboard.press('Enter');
    // F was the fourth search, at index 3. Since the one for TSH has been answered, it has moved
    // to index 2.
    await scene.answer('findItems', [], 2);
    await scene.getByText('No test or package matches “F”.').waitFor();
    // A code that isn't found stays in the box, so the user can correct it.
    expect(await itemBox(scene).inputValue()).toBe('F');
  });

  test('adds the highlighted item, refuses a test twice, and Delete removes a test', async () => {
    const scene = await openForAsha();
    await scene.keyboard.type('cbc');
    const matches = scene.getByRole('list', { name: 'Matching tests and packages' }).getByRole('button');
    await expect.poll(() => matches.count()).toBe(2);
    // The first match is highlighted from the start, so the arrow leads to the second one.
    await scene.keyboard.press('ArrowDown');
    await scene.keyboard.press('Enter');
    // This Enter takes the first match, so the two lines with the code CBC are a test and a
    // package. Had both been the same item, the second would have been refused, just like the
    // second TSH.
    await addItems(scene, 'cbc', 'tsh', 'tsh');
    await scene.getByText('TSH is already on this invoice.').waitFor();
    expect(await codes(scene)).toEqual(['CBC', 'CBC', 'TSH']);

    // The name is matched in part, so the button is still found when the priority in its label
    // changes.
    const priority = scene.getByRole('button', { name: 'TSH priority' });
    await priority.focus();
    await scene.keyboard.press('Enter');
    await scene.keyboard.press('Enter');
    expect(await priority.innerText()).toBe('STAT');
    await scene.keyboard.press('Delete');
    expect(await codes(scene)).toEqual(['CBC', 'CBC']);
    // The focused button disappears with its line. The focus must move to the test box, or the
    // next typed code would go nowhere.
    expect(await itemBox(scene).evaluate(box => box === document.activeElement)).toBe(true);
  });
});

test.each([
  { typed: 'rine', is: 'only inside a word of the test’s name' },
  { typed: '24', is: 'a number in the test’s name, which may be a discount or an age' },
])('Enter adds no test for “$typed”, $is, but ↓ leads to it', async ({ typed }) => {
  const scene = await openForAsha({ held: ['findItems'] });
  // The code remains URE, so the typed text matches nothing but the name.
  const found = findItems('URE').map(item => ({ ...item, name: 'Urine protein, 24 hours' }));
  await scene.keyboard.type(typed);
  await scene.keyboard.press('Enter');
  // Each letter starts a search, so "rine" has its newest one at index 3 and "24" at index 1.
  const newest = typed.length - 1;
  await scene.answer('findItems', found, newest);
  await scene.getByText(`No test or package matches “${typed}”.`).waitFor();
  // The answered search has left the queue, and the next one has taken its index. Only after this
  // answer does the text say that a similar test can be picked.
  await scene.answer('findItems', found, newest);
  await scene.getByText(`No test or package matches “${typed}” exactly. ↓ to pick a similar one.`).waitFor();
  await scene.keyboard.press('Enter');
  // A second Enter doesn't pick the similar test either. Someone who types "24" for another box
  // would otherwise add a test without noticing.
  expect(await codes(scene)).toEqual([]);
  for (const key of ['ArrowDown', 'Enter']) await scene.keyboard.press(key);
  expect(await codes(scene)).toEqual(['URE']);
});

test.each([8, 9])('if %i tests match, eight are listed, and a text says if one is left out', async number => {
  const scene = await openForAsha({ held: ['findItems'] });
  await scene.keyboard.type('u');
  const [urine] = findItems('URE');
  // The copies need different ids, because the lines and matches are told apart by kind and id,
  // not by code.
  await scene.answer('findItems', urine ? Array.from({ length: number }, (_, n) => ({ ...urine, itemId: `${n}` })) : []);
  const listed = scene.getByRole('list', { name: 'Matching tests and packages' }).getByRole('button');
  await expect.poll(() => listed.count()).toBe(8);
  // The difference is the expected number of notices: 0 for eight matches and 1 for nine.
  expect(await scene.getByText('These are not all matches. Type more to find others.').count()).toBe(number - 8);
});

test('shortcuts pressed in a dialog neither save the invoice nor print the page', async () => {
  const scene = await openForAsha();
  await addItems(scene, 'TSH');
  await scene.keyboard.press('Alt+D');
  await scene.keyboard.type('20');
  // Ctrl+P must be stopped in the dialog too, since the browser would otherwise print the page.
  // The other shortcuts are left to the dialog, and none of them may save the invoice behind it.
  await scene.keyboard.press('Control+P');
  await scene.keyboard.press('Control+Enter');
  await scene.keyboard.press('Alt+D');
  expect(await placed(scene)).toEqual([]);
  // Ctrl+Enter may already have applied the discount and closed the dialog. The test accepts both,
  // and applies the discount here if the dialog is still open.
  if (await scene.getByRole('dialog').count()) await scene.keyboard.press('Enter');
  await scene.getByText('Waiting for approval: the discount is above your limit of 10%.').waitFor();
  // After the dialog closes, the focus is back in the test box, so typing goes on there.
  await scene.keyboard.type('fb');
  expect(await itemBox(scene).inputValue()).toBe('fb');
  await scene.getByRole('button', { name: 'Clear Discount' }).click();
  // The button that cleared the discount disappears, so the focus goes to the button that adds
  // one.
  await expect.poll(() => scene.evaluate(() => document.activeElement?.textContent)).toBe('+ Add (Alt + D)');
});

test('typing replaces a discount that was already given', async () => {
  const scene = await openForAsha();
  await addItems(scene, 'TSH');
  // The second round opens the dialog with 1% already in it. Typing 5 must give 5%, not 15%.
  for (const percent of ['1', '5']) {
    await scene.keyboard.press('Alt+D');
    await scene.getByRole('dialog').waitFor();
    await scene.keyboard.type(percent);
    await scene.keyboard.press('Enter');
    await scene.getByRole('button', { name: `Discount: ${percent}%, change` }).waitFor();
    await lookUp(scene);
  }
});

test('a discount is sent with its reason and its note', async () => {
  const scene = await openForAsha();
  await addItems(scene, 'TSH');
  await scene.keyboard.press('Alt+D');
  await scene.keyboard.type('5');
  await scene.getByLabel('Discount reason').selectOption('Senior citizen');
  await scene.getByLabel('Discount note').fill(' Card seen ');
  await scene.keyboard.press('Enter');
  // Ctrl+Enter doesn't save while a dialog is open, so the test waits until it is gone.
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  await scene.keyboard.press('Control+Enter');
  // The typed 5% is sent as 500 basis points, the reason as its code, and the note without the
  // spaces around it.
  await expect
    .poll(() => placed(scene))
    .toMatchObject([{ discount: { kind: 'percent', basisPoints: 500, reasonCode: 'senior', note: 'Card seen' } }]);
});

test('a typed discount or service charge is unsaved input, but text in the test box isn’t', async () => {
  const scene = await openScene(EMPTY);
  // Reads the latest summary. CounterScreen uses the same value to decide whether a sync may still
  // reload the setup, so a half-typed code must not count as a draft.
  const hasDraft = async () => (await scene.calls('summary')).at(-1)?.[0];
  await itemBox(scene).fill('TS');
  expect(await hasDraft()).toMatchObject({ hasDraft: false });
  // The shortcut is recognised by the position of the key, so the small letter works like the
  // capital one in the other tests.
  await scene.keyboard.press('Alt+d');
  await scene.getByRole('dialog').getByRole('textbox').first().fill('10');
  await scene.getByRole('dialog').getByRole('button', { name: 'Apply' }).click();
  expect(await hasDraft()).toMatchObject({ hasDraft: true });
});

test('F8 changes who pays, and with it the total and the payment', async () => {
  const scene = await openForAsha();
  await addItems(scene, 'TSH');
  await scene.getByLabel('Channel').selectOption('Hospitals');
  await scene.getByLabel('Client', { exact: true }).selectOption('Vembanad Nursing Home');
  await scene.getByText('This invoice goes on Vembanad Nursing Home’s account.').waitFor();
  await itemBox(scene).focus();
  // With the invoice on the client's account, Alt+D opens no dialog. The keys that were meant for
  // it must not end up in the test box, where Enter would search for "25".
  for (const key of ['Alt+D', '2', '5', 'Enter']) await scene.keyboard.press(key);
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect([await scene.getByRole('dialog').count(), await itemBox(scene).inputValue()]).toEqual([0, '']);
  await scene.keyboard.press('Escape');
  // The client's price for TSH is ₹225. Once F8 makes the patient pay, the total is ₹250 again.
  await expect.poll(() => total(scene)).toContain('₹225');
  await scene.keyboard.press('F8');
  await expect.poll(() => total(scene)).toContain('₹250');
  await scene.getByRole('button', { name: 'UPI' }).click();
  await scene.keyboard.press('Control+Enter');
  // The client stays on the invoice, although the patient pays. Only clientPays changes, and with
  // it the price and the payment.
  await expect
    .poll(() => placed(scene))
    .toMatchObject([{ clientId: idOf(411), clientPays: false, patientPayments: [{ modeCode: 'upi', amountPaise: 25_000 }] }]);
});

test('typing into the clicked amount box replaces the total, even if the total has just changed', async () => {
  const scene = await openForAsha();
  await addItems(scene, 'LIPID');
  await expect.poll(() => total(scene)).toContain('₹500');
  await scene.hold('quotePatientInvoice');
  await addItems(scene, 'TSH');
  const amount = scene.getByLabel('Amount received');
  // The click comes while the box still has the old total of ₹500. The new quote then changes the
  // value to 750 under the selection.
  await amount.click();
  const [draft] = (await scene.calls('quotePatientInvoice')).at(-1) ?? [];
  await scene.answer('quotePatientInvoice', quote(draft as PatientInvoiceDraft));
  await expect.poll(() => amount.inputValue()).toBe('750');
  await scene.keyboard.type('300');
  // If the selection had been lost with the change of the value, the typed digits would have been
  // added to 750.
  expect(await amount.inputValue()).toBe('300');
});

test.each(['Control+Enter', 'Control+P'])('typing replaces a payment that was refused after %s', async save => {
  const scene = await openForAsha();
  await addItems(scene, 'TSH');
  const amount = scene.getByLabel('Amount received');
  await amount.focus();
  // The amount of ₹500 is twice the price of TSH, so the refusal fits what was typed.
  await scene.keyboard.type('500');
  await scene.hold('placePatientInvoice');
  await scene.keyboard.press(save);
  await scene.refuse('placePatientInvoice', 'PATIENT_PAYMENT_EXCEEDS_BALANCE');
  await scene.getByText('The payments add up to more than the invoice. Lower one of them.').waitFor();
  // After the refusal the focus is in the amount box again with its content selected, so 90
  // replaces 500 instead of being added to it.
  await scene.keyboard.type('90');
  expect(await amount.inputValue()).toBe('90');
});

test('without a payment mode, no amount can be typed and the whole total stays due', async () => {
  // openForAsha can't be used here. It focuses the test box, which doesn't exist until the setup
  // has arrived, and the setup is held.
  const scene = await openScene(FOR_ASHA, { held: ['invoicingSetup'] });
  const paymentModes = COUNTER_SETUP.paymentModes.map(mode => ({ ...mode, hidden: true }));
  // The setup may have been requested more than once, so each request gets the same answer, in
  // which every payment mode is hidden.
  for (const _ of await scene.calls('invoicingSetup')) await scene.answer('invoicingSetup', { ...COUNTER_SETUP, paymentModes });
  await itemBox(scene).focus();
  await addItems(scene, 'LIPID');
  const payment = scene.getByRole('group', { name: 'Payment' });
  await expect.poll(() => payment.innerText()).toContain('₹500');
  expect(await payment.getByRole('textbox').count()).toBe(0);
});

test('in a split payment, lowering one amount raises the next', async () => {
  const scene = await openForAsha();
  await addItems(scene, 'LIPID');
  await scene.getByRole('button', { name: 'Split the payment' }).click();
  // The first payment alone is ₹600 for a total of ₹500, so Enter shows the problem instead of
  // closing the dialog.
  await scene.keyboard.type('600');
  await scene.keyboard.press('Enter');
  await scene.getByText('The payments come to ₹600, more than the total of ₹500.').waitFor();
  await scene.getByLabel('Payment 1 amount').fill('300');
  // The second amount is the rest of the total: 500 - 300 = ₹200.
  expect(await scene.getByLabel('Payment 2 amount').inputValue()).toBe('200');
  // No amount is typed for an added payment, and the split below still names just two. A payment
  // without an amount is left out.
  await scene.getByRole('button', { name: 'Add payment' }).press('Enter');
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  await scene.getByRole('button', { name: 'Split: ₹300 Cash + ₹200 UPI, change' }).waitFor();
  await scene.keyboard.press('Control+Enter');
  await expect
    .poll(() => placed(scene))
    .toMatchObject([
      {
        patientPayments: [
          { modeCode: 'cash', amountPaise: 30_000 },
          { modeCode: 'upi', amountPaise: 20_000 },
        ],
      },
    ]);
});

test('in a split payment, Tab leads from one amount to the next, and a deleted amount removes its payment', async () => {
  const scene = await openForAsha();
  await addItems(scene, 'LIPID');
  await scene.getByRole('button', { name: 'Split the payment' }).click();
  await scene.keyboard.type('300');
  await press(scene, 'Tab');
  await scene.keyboard.type('150');
  await press(scene, 'Enter');
  // A split may come to less than the total: 300 + 150 leaves ₹50 due.
  await scene.getByRole('button', { name: 'Split: ₹300 Cash + ₹150 UPI, change' }).click();
  await scene.getByLabel('Payment 2 amount').focus();
  // Tab and Shift+Tab select the amount they reach, so one Delete empties the first box, and 500
  // then replaces the 150 in the second.
  await press(scene, 'Shift+Tab', 'Delete', 'Tab');
  await scene.keyboard.type('500');
  await press(scene, 'Enter');
  await scene.getByRole('button', { name: 'Split: ₹500 UPI, change' }).waitFor();
  await lookUp(scene);
  await press(scene, 'Control+Enter');
  // The emptied cash payment is not sent as an amount of zero but is missing from the list.
  await expect.poll(() => placed(scene)).toMatchObject([{ patientPayments: [{ modeCode: 'upi', amountPaise: 50_000 }] }]);
});

test('Tab needs as many presses to reach the payment with a discount as without', async () => {
  const scene = await openForAsha();
  await addItems(scene, 'TSH');
  const stops = async () => {
    await itemBox(scene).focus();
    // The limit ends the loop after 19 presses if the focus never gets to the button.
    for (let count = 1; count < 20; count++) {
      await press(scene, 'Tab');
      if (await scene.getByRole('button', { name: 'Cash' }).evaluate(mode => mode === document.activeElement)) return count;
    }
    throw new Error('Tab never reached the payment');
  };
  const before = await stops();
  await press(scene, 'Alt+D');
  await scene.keyboard.type('5');
  await press(scene, 'Enter');
  await scene.getByRole('button', { name: 'Clear Discount' }).waitFor();
  await lookUp(scene);
  // With a discount there is also a button to clear it. That button must not make the way to the
  // payment longer for those who use the keyboard.
  expect(await stops()).toBe(before);
});

test('the tests of the last visit are added at the price of today, and not for the next patient', async () => {
  const scene = await openForAsha();
  const repeat = scene.getByRole('button', { name: 'Repeat these tests' });
  await scene.getByText('Owes ₹440 on 2 earlier invoices. Ask for it today?').waitFor();
  await addItems(scene, 'TSH');
  await repeat.click();
  await scene.getByText('Not offered now: Old OLD').waitFor();
  // TSH was already on the invoice and isn't added twice. CBC is new, and the test that is no
  // longer sold is named in the notice instead.
  expect(await codes(scene)).toEqual(['TSH', 'CBC']);

  // Holding both calls keeps the second repeat unfinished while the patient is changed, so its
  // answers come when they are no longer wanted.
  await scene.hold('findItems', 'listPatientInvoices');
  await repeat.click();
  await scene.getByRole('button', { name: 'Change patient' }).click();
  await scene.keyboard.type('Asha');
  await scene.keyboard.press('Enter');
  for (const code of ['CBC', 'OLD', 'TSH']) await scene.answer('findItems', findItems(code));
  expect(await codes(scene)).toEqual(['TSH', 'CBC']);
  await scene.answer('listPatientInvoices', [earlierInvoice(9, { codes: ['FBS'] })]);
});

test('“Repeat these tests” finds tests whose code has changed, and never adds one that got the code later', async () => {
  const scene = await openScene(FOR_ASHA);
  await scene.hold('findItems');
  await scene.getByRole('button', { name: 'Repeat these tests' }).click();
  const [cbc, tsh] = ['CBC', 'TSH'].map(code => findItems(code)[0]);
  if (!cbc || !tsh) throw new Error('Not sold');
  // This test has taken over the code CBC, but its id and name are different, so it isn't the one
  // from the last visit.
  const lipase = { ...cbc, itemId: idOf(350), name: 'Lipase' };
  // The first three answers are for the searches by code. Here the codes CBC and OLD both lead to
  // the wrong test, so neither may be added.
  await scene.answer('findItems', [lipase]);
  await scene.answer('findItems', [{ ...lipase, shortCode: 'OLD' }]);
  // This test was set up anew with the same code and name.
  await scene.answer('findItems', [{ ...tsh, itemId: idOf(351) }]);
  // The remaining two tests are searched for again. CBC is recognised by its id, although its code
  // is now HGRAM, and the other one isn't found.
  await scene.answer('findItems', [{ ...cbc, shortCode: 'HGRAM' }]);
  await scene.answer('findItems', []);
  await scene.getByText('Not offered now: Old OLD').waitFor();
  // The order is that of the last visit. HGRAM comes first, although it was found after TSH.
  expect(await codes(scene)).toEqual(['HGRAM', 'TSH']);
});

test.each<[string, readonly string[]]>([
  ['the patient and then the test are removed', ['Change patient', 'Remove TSH']],
  ['the test and then the patient are removed', ['Remove TSH', 'Change patient']],
])(
  'once %s, the next patient gets neither the client nor the discount of the previous one',
  async (_, [first = '', second = '']) => {
    const scene = await openForAsha();
    await press(scene, 'Alt+D', '5', 'Enter');
    await scene.getByRole('button', { name: 'Discount: 5%, change' }).waitFor();
    await scene.getByLabel('Channel').selectOption('Hospitals');
    await scene.getByLabel('Client').selectOption('Vembanad Nursing Home');
    await scene.getByLabel('Staff family').check();
    await scene.getByLabel('Doctor').fill('Dr Nila');
    await itemBox(scene).focus();
    await addItems(scene, 'TSH');
    // Used twice: for a change of patient while the test remains, and after both have been
    // removed.
    const chooseRavi = async () => {
      await scene.getByRole('searchbox', { name: 'Find or add a patient' }).fill('ravi');
      await press(scene, 'Enter');
      await scene.getByRole('heading', { name: /^Ravi Pillai/ }).waitFor();
    };
    // With a test on the invoice, only the patient changes.
    await scene.getByRole('button', { name: 'Change patient' }).click();
    await chooseRavi();
    expect(await scene.getByLabel('Client', { exact: true }).inputValue()).toBe(idOf(411));
    // The invoice is empty only after the second of these clicks, whichever it is. That is when
    // the client, the discount, the doctor and the tag must be dropped.
    for (const name of [first, second]) await scene.getByRole('button', { name }).click();
    await chooseRavi();
    await addItems(scene, 'FBS');
    await press(scene, 'Control+Enter');
    await expect
      .poll(() => placed(scene))
      .toMatchObject([
        { patientInvoiceChannelId: idOf(401), clientId: null, patientInvoiceDoctorName: null, tags: [], discount: null },
      ]);
  },
);

test('after a sync, a debt that was paid isn’t asked for any more, and the corrected details of the patient are shown', async () => {
  const scene = await openForAsha();
  await scene.getByText('Owes ₹440 on 2 earlier invoices. Ask for it today?').waitFor();
  const box = itemBox(scene);
  await box.fill('ts');
  // The position is compared at the end, because a notice that changes its height would move the
  // box while the user types.
  const before = await box.boundingBox();
  await scene.hold('listPatientInvoices', 'patientRecord');
  await scene.finishSync();
  // The name and the phone were corrected together, so a search for the old ones would find nobody.
  const corrected = { ...listedPatient(501, 'Aisha Pillai', { phone: '90000 00001' }), birthYear: 1992 };
  const patient = { ...corrected, address: null, firstVisitDay: null, visits: 2 };
  await scene.answer('patientRecord', { patient, earlier: [], total: 2, owing: [], olderOnServer: false });
  await scene.getByRole('heading', { name: /^Aisha Pillai/ }).waitFor();
  // The record of the patient has to be read first, because the debts are then searched for with
  // the corrected phone number.
  expect((await scene.calls('listPatientInvoices')).at(-1)).toMatchObject([{ search: '90000 00001', dueOnly: true }]);
  await scene.answer('listPatientInvoices', []);
  // The notice is replaced by another text instead of disappearing, which fits with the box
  // staying where it is.
  await scene.getByText('Owes nothing now.').waitFor();
  expect(await scene.getByText('Ask for it today?').count()).toBe(0);
  expect((await scene.calls('summary')).at(-1)).toMatchObject([{ patientName: 'Aisha Pillai' }]);
  expect([await box.inputValue(), await box.boundingBox()]).toEqual(['ts', before]);
});

test('a new debt of another counter is shown only when it moves no box in which the user is typing', async () => {
  const scene = await openForAsha({ asShipped: true, held: ['listPatientInvoices', 'patientRecord'] });
  // The form reads the invoices twice when it opens. Both answers are empty, so no notice about a
  // debt is shown at first.
  for (let reads = 0; reads < 2; reads++) await scene.answer('listPatientInvoices', []);
  const sync = async () => {
    await scene.finishSync();
    await scene.answer('patientRecord', { patient: null, earlier: [], total: 0, owing: [], olderOnServer: false });
  };
  await itemBox(scene).fill('ts');
  await sync();
  // There are still just the two reads from the start. With text in the test box, the sync leads
  // to no search for debts.
  expect(await scene.calls('listPatientInvoices')).toHaveLength(2);
  await itemBox(scene).fill('');
  await sync();
  // With the box empty, the same sync does read the debts, and the 35,000 paise appear as ₹350.
  await scene.answer('listPatientInvoices', [earlierInvoice(1, { duePaise: 35_000 })]);
  await scene.getByText('Owes ₹350 on R1-001').waitFor();
});

test.each(['Enter', 'a click'])(
  'a patient who was registered elsewhere is found, and %s at that moment has no effect',
  async act => {
    const scene = await openScene(EMPTY);
    await scene.keyboard.type('Ravi Menon');
    await scene.getByText('No patient matches “Ravi Menon”. Press Enter to add them as a new patient.').waitFor();
    // The position is noted before the sync, since the click below is aimed at a place and not at
    // whatever is there by then.
    const { x = 0, y = 0 } = (await scene.getByRole('button', { name: 'Someone new' }).boundingBox()) ?? {};
    await scene.hold('listPatients');
    await scene.finishSync();
    await scene.answer('listPatients', [listedPatient(520, 'Ravi Menon', { sex: 'male' })]);
    // The found patient is now where the button "Someone new" was.
    await (act === 'Enter' ? press(scene, 'Enter') : scene.mouse.click(x + 20, y + 10));
    // The key or click was meant for "Someone new", so it must neither open the form for a new
    // patient nor choose the one who was found.
    await ignoredKeysNotice(scene).waitFor();
    await scene.getByText('1 patient matches “Ravi Menon”').waitFor();
    expect([await scene.getByRole('dialog').count(), await scene.getByLabel('Patient chosen').count()]).toEqual([0, 0]);
    await lookUp(scene);
    // Once the user has seen the changed list, Enter chooses the found patient as usual.
    await press(scene, 'Escape', 'Enter');
    await scene.getByRole('heading', { name: /^Ravi Menon/ }).waitFor();
  },
);

test('if another of several patients is marked after the first Enter, the second one doesn’t choose them', async () => {
  const scene = await openScene(EMPTY, { held: ['listPatients'] });
  // The name is the same for all, so the phone number, made from the id, tells them apart.
  const ravi = (id: number) => listedPatient(id, 'Ravi Menon', { phone: `90000 00${id}` });
  const chosen = scene.getByRole('heading', { name: /^Ravi Menon/ });
  const pressAfterReading = async () => {
    // Lets some time pass first, like a user who reads the list before pressing the key.
    await letPass(scene, 1100);
    await press(scene, 'Enter');
  };
  await scene.keyboard.insertText('ravi menon');
  await scene.answer('listPatients', [ravi(520), ravi(521)]);
  await scene.getByText('Enter twice for the marked one.').waitFor();
  await press(scene, 'Enter');
  await scene.finishSync();
  // The patient 522 is now at the top, where 520 was when Enter was pressed first.
  await scene.answer('listPatients', [ravi(522), ravi(520)]);
  await pressAfterReading();
  // The press before the sync was for another patient, so this one counts as the first again. The
  // one after it chooses the patient.
  expect(await chosen.count()).toBe(0);
  await pressAfterReading();
  await chosen.waitFor();
});

test('a patient who is registered elsewhere while the form for them is open isn’t registered twice', async () => {
  const scene = await openScene(EMPTY);
  await scene.keyboard.type('Ravi Menon');
  await scene.getByText('No patient matches “Ravi Menon”').waitFor();
  await press(scene, 'Enter');
  const form = scene.getByRole('dialog');
  await form.getByLabel('Phone').fill('98470-12345');
  await form.getByLabel('Age', { exact: true }).fill('34');
  await scene.hold('listPatients');
  // The form searches for the patient once more before registering, and that search is held here.
  await press(scene, 'Enter');
  // The second patient has the same name and phone, but another age.
  const father = listedPatient(521, 'Ravi Menon', { age: { value: 61, unit: 'years' } });
  // The father comes first in the list, so taking the first match would be wrong. The other entry
  // must be recognised despite its small letters and the hyphen in the typed phone number.
  await scene.answer('listPatients', [father, listedPatient(520, 'ravi menon')]);
  await scene.getByRole('heading', { name: /^ravi menon/ }).waitFor();
  expect(await scene.calls('registerPatient')).toEqual([]);
  await addItems(scene, 'TSH');
  await press(scene, 'Control+Enter');
  // The invoice goes to the patient who already exists, and no second record is made.
  await expect.poll(() => placed(scene)).toMatchObject([{ patientId: idOf(520) }]);
});

test.each(['baby of asha', '98470 12345'])(
  'after a search for “%s”, the second twin can be registered with the same details',
  async typed => {
    const scene = await openScene(EMPTY, { held: ['listPatients'] });
    const twin = listedPatient(520, 'Baby of Asha', { age: { value: 2, unit: 'days' } });
    // The text arrives as one input and starts one search, so a single answer is enough.
    await scene.keyboard.insertText(typed);
    await scene.answer('listPatients', [twin]);
    // The first twin was already listed when the user chose this button. That makes it a
    // deliberate choice, unlike a patient who appears only while the form is open.
    await scene.getByRole('button', { name: /Someone new/ }).click();
    const form = scene.getByRole('dialog');
    await form.getByLabel('Name').fill('Baby of Asha');
    await form.getByLabel('Phone').fill('98470 12345');
    await form.getByLabel('Age', { exact: true }).fill('2');
    await form.getByLabel('Days', { exact: true }).check();
    await press(scene, 'Enter');
    await scene.answer('listPatients', [twin]);
    // The search before registering finds the same twin again, but this must not stop the
    // registration.
    await expect.poll(() => scene.calls('registerPatient')).toHaveLength(1);
  },
);

test('an old visit isn’t called the last one if newer ones may have left this computer', async () => {
  const scene = await openScene('invoicing/counter/ForAshaAfterRemoval');
  // The text names the visit by its date, beginning with a digit, and makes no claim that it was
  // the last.
  await scene.getByText(/^Visit \d/).waitFor();
});

test('saving waits for the tests of the last visit, and stops if one is no longer sold', async () => {
  const scene = await openScene(FOR_ASHA);
  await scene.hold('findItems');
  await scene.getByRole('button', { name: 'Repeat these tests' }).click();
  await scene.keyboard.press('Control+Enter');
  // The last visit had three tests, which are searched for by code. The one that isn't found is
  // then searched for by its name, hence the fourth answer.
  for (const code of ['CBC', 'OLD', 'TSH', 'Old OLD']) await scene.answer('findItems', findItems(code));
  await scene.getByText('Not offered now: Old OLD').waitFor();
  // The waiting save is dropped, so the user can read what is missing. A second press then saves
  // the two tests that were found.
  expect(await placed(scene)).toEqual([]);
  await scene.keyboard.press('Control+Enter');
  await expect.poll(() => placed(scene)).toMatchObject([{ items: [{}, {}] }]);
});

test('if this computer has no setup or no invoice code, the form says so', async () => {
  const scene = await openScene('invoicing/counter/WithoutCode');
  await scene.getByText('This computer has no invoice code yet.').waitFor();
  // Without a code the form is shown but can't save. Without a setup there is no form at all, only
  // the notice.
  expect(await scene.getByRole('button', { name: 'Save invoice' }).isDisabled()).toBe(true);
  const other = await openScene('invoicing/counter/WithoutSetup');
  await other.getByText('This computer has no invoicing setup yet.').waitFor();
});

test('tests can be typed and saved before the search for the patient has ended', async () => {
  const scene = await openScene(EMPTY, { held: ['listPatients'] });
  await scene.locator('input:focus').waitFor();
  // The name is inserted at once, because a busy computer also handles several key presses together.
  await scene.keyboard.insertText('Asha');
  await scene.keyboard.press('Enter');
  // The focus moves on to the test box while the search for the patient is still running, so these
  // codes don't end up in the name.
  await addItems(scene, 'tsh', 'fbs');
  await scene.keyboard.press('Control+Enter');
  expect(await codes(scene)).toEqual(['TSH', 'FBS']);
  expect(await placed(scene)).toEqual([]);
  await scene.answer('listPatients', [listedPatient(501, 'Asha Pillai')]);
  // The shortcut isn't pressed again. The earlier press has waited for the patient and saves as
  // soon as one is found.
  await expect.poll(() => placed(scene)).toMatchObject([{ patientId: idOf(501), items: [{}, {}] }]);
});

test('after a new patient is registered, the next key goes to the test box', async () => {
  const scene = await openScene(EMPTY);
  await scene.getByRole('group', { name: 'Find a patient' }).getByRole('button', { name: 'New patient' }).click();
  await scene.getByLabel('Name', { exact: true }).fill('Leela Menon');
  await scene.getByLabel('Age', { exact: true }).fill('45');
  // The observer runs right after the dialog is removed, before any timer or effect could still move the focus.
  const focused = scene.evaluate(
    () =>
      new Promise(resolve => {
        // Without the option subtree, the observer reports only changes to the body's own
        // children, so the dialog or the element around it has to be one of them.
        new MutationObserver(() => {
          if (!document.querySelector('dialog')) resolve(document.activeElement?.getAttribute('aria-label'));
        }).observe(document.body, { childList: true });
      }),
  );
  // The promise isn't awaited yet, because the dialog can close only after the next two steps.
  // Holding the call makes sure that the observer is in place by then.
  await scene.hold('registerPatient');
  await scene.keyboard.press('Enter');
  await scene.answer('registerPatient', { patientId: idOf(599) });
  expect(await focused).toBe('Add a test or package');
});

test('a screen reader announces once what Enter would pick and what was added', async () => {
  const scene = await openScene(EMPTY);
  await scene.evaluate(() => {
    const line = document.querySelector('[role=status]');
    const said: string[] = [];
    // Collects each text that the status line gets, since a text that is soon replaced would be
    // missed by reading the line later. An emptied line isn't counted.
    if (line)
      new MutationObserver(() => line.textContent && said.push(line.textContent)).observe(line, {
        subtree: true,
        childList: true,
        characterData: true,
      });
    Object.assign(window, { said });
  });
  // Empties the list while reading it, so each check sees only what was announced since the one
  // before.
  const news = () => scene.evaluate<string[]>('said.splice(0)');
  await scene.keyboard.type('Zara');
  await expect.poll(news).toEqual(['No patient matches “Zara”. Press Enter to add them as a new patient.']);
  await scene.keyboard.press('Escape');
  await scene.keyboard.type('98470');
  await scene.keyboard.press('ArrowDown');
  // The arrow has moved from the first match to the second, and the announcement names the patient
  // whom Enter would pick.
  await expect.poll(news).toEqual(['Ravi Pillai · 34 years female, 2 of 2']);
  await scene.keyboard.press('Enter');
  await expect.poll(news).toEqual(['Ravi Pillai · 34 years female · 98470 12345']);
  // The letters come quickly one after the other, and the matches are expected to be announced
  // once, not after each letter.
  await scene.keyboard.type('cbc', { delay: 20 });
  await expect.poll(news).toEqual(['CBC · Complete blood count · ₹350, 1 of 2']);
  await scene.keyboard.press('Enter');
  await addItems(scene, 'fbs');
  await expect.poll(news).toContain('FBS · Glucose, fasting');
  for (const key of ['Tab', 'Delete', 'Escape']) await scene.keyboard.press(key);
  // That nothing is announced can't be waited for, so the test gives a late message some time to
  // appear.
  await scene.waitForTimeout(600);
  expect(await news()).toEqual([]);
});

test('a test that a package on the invoice already has is marked for as long as both are there', async () => {
  const scene = await openForAsha();
  const marked = () => scene.locator('tbody tr', { hasText: /In \S+ already/ }).allInnerTexts();
  await addItems(scene, 'cbc', 'basic', 'tsh');
  // The mark comes from includedIn in the quote. It is only a hint, as the line keeps its price of
  // ₹350.
  await expect.poll(marked).toEqual([expect.stringMatching(/^CBC\s.*In BASIC already.*₹350/s)]);
  // The total includes CBC in full: 350 + 250 for the two tests leaves ₹400 for the package.
  expect(await total(scene)).toContain('₹1,000');
  await scene.getByRole('button', { name: 'Remove BASIC' }).click();
  await expect.poll(marked).toEqual([]);
});

test('a test is marked if the patient must prepare for it, and the mark has the whole text', async () => {
  const scene = await openForAsha();
  await addItems(scene, 'tsh', 'fbs', 'lip', 'ure');
  // Two of the four tests need a preparation. The short word is the text of the mark, and the
  // whole instruction is in its title.
  const marks = scene.locator('tbody td:nth-child(2) > span[title]');
  await expect.poll(() => marks.count()).toBe(2);
  expect(await marks.evaluateAll(all => all.map(mark => [mark.textContent, mark.getAttribute('title')]))).toEqual([
    ['Fasting', 'Nothing but water for eight hours.'],
    ['Preparation', 'Midstream urine, brought within an hour.'],
  ]);
});

test('an exact alias picks its test, even if the codes of others begin with it', async () => {
  const scene = await openForAsha({ held: ['findItems'] });
  await addItems(scene, 'cb');
  // The package gets another code and the alias CB, while the test keeps the code CBC. The typed
  // "cb" is therefore a whole alias of one and just the beginning of the other.
  const found = findItems('cb').map(item => (item.kind === 'package' ? { ...item, shortCode: 'ALL', matchedAlias: 'CB' } : item));
  await scene.answer('findItems', found, 1);
  await expect.poll(() => codes(scene)).toEqual(['ALL']);
});

test('without tests, the Tab key skips the hidden table', async () => {
  const scene = await openForAsha();
  await scene.keyboard.press('Tab');
  // The result is null if the focused element is outside the hidden part.
  expect(await scene.evaluate(() => document.activeElement?.closest('.sr-only'))).toBe(null);
});

test('the Tab key moves from the test box to its neighbours and back', async () => {
  const scene = await openForAsha();
  await addItems(scene, 'TSH');
  const focused = () => scene.evaluate(() => document.activeElement?.getAttribute('aria-label'));
  await scene.keyboard.press('Tab');
  expect(await focused()).toBe('TSH priority: Routine');
  await scene.keyboard.press('Shift+Tab');
  expect(await focused()).toBe('Add a test or package');
  await scene.keyboard.press('Shift+Tab');
  // Going back from the test box leads to the last field before it, so the order is the same in
  // both directions.
  expect(await scene.getByLabel('Staff family').evaluate(box => box === document.activeElement)).toBe(true);
});

test('an empty invoice uses the settings of the latest sync, and a started one keeps its own', async () => {
  const scene = await openScene('invoicing/counter/WithoutCode');
  const noCode = scene.getByText('This computer has no invoice code yet.');
  await noCode.waitFor();
  await scene.hold('invoicingSetup');
  // Without an invoice code nothing can be saved, so the form still follows the syncs and asks for
  // the setup again.
  await scene.finishSync();
  await scene.answer('invoicingSetup', COUNTER_SETUP);
  await noCode.waitFor({ state: 'detached' });

  await itemBox(scene).focus();
  await addItems(scene, 'TSH');
  const asked = await scene.calls('invoicingSetup');
  await scene.finishSync();
  // The form now has a code and a test on it, so CounterScreen no longer listens for syncs. A new
  // setup could otherwise change the channels or clients in the middle of an invoice.
  expect(await scene.calls('invoicingSetup')).toEqual(asked);
});

test('the tests on the invoice are visible if the text is twice as large', async () => {
  const scene = await openForAsha({ viewport: { width: 956, height: 430 } });
  await addItems(scene, 'TSH', 'FBS');
  const table = scene.getByRole('table', { name: 'Tests and packages on this invoice' });
  // Row 0 is the heading, so this waits for the second test.
  await table.getByRole('row').nth(2).waitFor();
  const [box = 0, heading = 0, line = 0] = await table.evaluate(table =>
    [table.parentElement, ...table.querySelectorAll('tr')].map(part => part?.clientHeight ?? 0),
  );
  // The element around the table must have room for the heading and at least one whole line below
  // it.
  expect(box - heading).toBeGreaterThanOrEqual(line);
});
