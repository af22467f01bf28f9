/*
 * Runs one test per entry in a table of forms that have a date field. An entry says how to open
 * its form, which field and button to use, and which request must stay unsent. The test types
 * dates that can't be accepted, tries to save them in several ways, and expects an error message
 * and no request. It then saves a valid date in the same form, which shows that nothing else was
 * stopping the save.
 */
import type { Bridge } from '@orvane/requests';
import { expect, test } from 'vitest';
import { ANALYSER } from '../../page/made-up-sources.ts';
import { openScene, type SceneWindow } from '../../test/scene.ts';

const press = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true }).click();
/**
 * The match is exact because a short label such as "From" could otherwise match part of another
 * field's label.
 */
const box = (scene: SceneWindow, name: string) => scene.getByLabel(name, { exact: true });

type DateForm = {
  form: string;
  address: string;
  open: (scene: SceneWindow) => Promise<unknown>;
  label: string;
  save: string;
  /**
   * The request that a successful save sends. The test looks up the recorded calls under this
   * name.
   */
  request: keyof Bridge;
  /** The error message for a date after today. Undefined if the form accepts such a date. */
  isLater?: string;
  /**
   * The message for an incomplete or impossible date. If it is left out, the test expects
   * NOT_A_DATE.
   */
  isInvalid?: string;
};

const FORMS: DateForm[] = [
  {
    form: 'an expense',
    address: 'finance/day-book/OneDay',
    async open(scene) {
      await press(scene, 'Add an entry for 08-Nov-2026');
      // Goes to whichever field has the focus after the press, as no field is named here.
      await scene.keyboard.type('malabar reagents');
      await box(scene, 'Amount (₹)').fill('500');
    },
    label: 'Date',
    save: 'Save (Enter)',
    request: 'recordEntry',
    isLater: 'The date cannot be in the future.',
  },
  {
    form: 'the opening balance of a vendor',
    address: 'finance/vendors/Office',
    async open(scene) {
      await press(scene, 'More for Cochin Reference Laboratory');
      await scene.getByRole('menuitem', { name: 'Opening balance' }).click();
      await box(scene, 'Amount (₹)').fill('500');
    },
    label: 'Owed as of',
    save: 'Save',
    request: 'setVendorOpeningBalance',
    isLater: 'The date cannot be in the future.',
  },
  {
    form: 'the period of a vendor’s invoice',
    address: 'finance/vendors/Office',
    async open(scene) {
      await press(scene, 'Invoice received');
      await box(scene, 'Amount (₹)').fill('500');
      // The start stays at 1 November, so the valid end date that the test saves last, 5 November,
      // still comes after it.
      await box(scene, 'Period from').fill('2026-11-01');
      await box(scene, 'Period to').fill('2026-11-07');
    },
    label: 'Period to',
    save: 'Save',
    request: 'recordVendorInvoice',
    isLater: 'The date cannot be in the future.',
  },
  {
    form: 'a client’s payment',
    address: 'invoicing/clients/Clients',
    async open(scene) {
      await press(scene, 'Record payment');
      await box(scene, 'Amount (₹)').fill('500');
    },
    label: 'Paid on',
    save: 'Record',
    request: 'recordClientPayment',
    isLater: 'The day paid cannot be after today.',
    isInvalid: 'Enter the day it was paid.',
  },
  {
    form: 'a piece of equipment',
    address: 'catalog/equipment/Equipment',
    open: scene => scene.getByRole('list', { name: 'Equipment' }).getByRole('button', { name: ANALYSER.name }).click(),
    label: 'Warranty until',
    save: 'Save',
    request: 'saveEquipment',
  },
  {
    form: 'an outlab’s rate',
    address: 'catalog/outlab-rates/Rates',
    async open(scene) {
      await press(scene, 'New rate');
      await scene.getByRole('dialog').getByRole('combobox', { name: 'Test' }).fill('cbc');
      await scene.keyboard.press('Enter');
      await box(scene, 'They charge (₹)').fill('450');
    },
    label: 'From',
    save: 'Add rate',
    request: 'addTestSourceRate',
  },
  {
    form: 'the cost of a test',
    address: 'catalog/tests/WhereItRuns',
    async open(scene) {
      await press(scene, '+ Add source');
      await scene.getByRole('textbox', { name: 'Cost (₹)' }).fill('450');
    },
    label: 'From',
    save: 'Save',
    request: 'addTestSourceRate',
  },
];

const NOT_A_DATE = 'The date is incomplete or doesn’t exist. Correct it.';
/**
 * The keys are pressed one at a time, in the order day, month, year: '20122027' is 20 December
 * 2027.
 */
const DATES = [
  { keys: [...'20122027'], isLater: true },
  // 31 November doesn't exist.
  { keys: [...'31112026'], isLater: false },
  // Deletes the day.
  { keys: [...'05112026', 'ArrowLeft', 'ArrowLeft', 'Backspace'], isLater: false },
];

test.each(FORMS)('$form is never saved with another date than the typed one', async fields => {
  const { address, open, label, save, request, isLater, isInvalid = NOT_A_DATE } = fields;
  // Makes 8 November 2026 today, in agreement with the button name in the day book. 5 November is
  // then past and 20 December 2027 is in the future.
  const scene = await openScene(address, { clockAt: '2026-11-08T06:00:00Z' });
  await open(scene);
  const day = box(scene, label);
  const ways = [
    () => scene.keyboard.press('Enter'),
    () => scene.keyboard.press('Control+Enter'),
    () => press(scene, save),
    async () => {
      // Leaves the date field before the click, so anything that the form does on blur happens
      // first. Running the page's clock for 10 ms also fires short timers started by it.
      await scene.keyboard.press('Tab');
      await scene.clock.runFor(10);
      await press(scene, save);
    },
  ];
  for (const date of DATES) {
    const message = date.isLater ? isLater : isInvalid;
    // Skips the future date where the form accepts it, as for a warranty. Such a form gets 2 dates
    // × 4 ways = 8 rounds, the others 12.
    if (!message) continue;
    for (const saveIt of ways) {
      // Each round starts from a valid date. A form that wrongly kept its last valid value would
      // send 5 November, and the check for no calls would fail.
      await day.fill('2026-11-05');
      await day.blur();
      // Focusing the field anew makes the typing start at the day, wherever the previous round
      // left the cursor.
      await day.focus();
      for (const key of date.keys) await scene.keyboard.press(key);
      await saveIt();
      await scene.getByText(message).waitFor();
      expect(await scene.calls(request)).toEqual([]);
    }
  }
  await day.fill('2026-11-05');
  await press(scene, save);
  // The requests have different shapes, so the date is searched for in their JSON. Polling allows
  // for a request that is sent shortly after the click.
  await expect.poll(async () => JSON.stringify(await scene.calls(request))).toContain('2026-11-05');
});
