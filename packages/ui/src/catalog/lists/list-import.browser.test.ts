/*
 * Runs imports and exports of the price and rate lists on their screens, and checks messages,
 * focus and the requests that were sent. `hold` keeps the named requests waiting until the test
 * settles them with `answer` or `refuse`, so a click can be placed between a request and its
 * response. Requests that aren't held are answered by the scene itself. A save takes a second
 * preview first, so tests that hold previews have to answer again before anything is applied.
 */
import { expect, test } from 'vitest';
import { BLOOD_COUNT, FSH } from '../../../page/made-up-catalog.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { letPass, lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

const button = (scene: SceneWindow, name: string | RegExp) => scene.getByRole('button', { name, exact: true });
/**
 * Returns right after the menu click, without waiting for the file or its preview, so that callers
 * can still answer, refuse or outrun those requests.
 */
async function importFile(scene: SceneWindow) {
  await button(scene, /^Price list/).click();
  await scene.getByRole('menuitem', { name: 'Import a list…' }).click();
}
const hasKeyboard = (scene: SceneWindow, name: string) => button(scene, name).evaluate(one => one === document.activeElement);
/**
 * All three rows of the scene's file, in paise: 125_050 is ₹1,250.50. The unchanged row is among
 * them, since an import sends the file's rows and not just those that change.
 */
const SENT = [
  { shortCode: 'CBC', pricePaise: 45_000 },
  { shortCode: 'HB', pricePaise: 42_000 },
  { shortCode: 'FSH', pricePaise: 125_050 },
];

test('an imported price list is previewed, saved once, and then updates the price of the open test', async () => {
  const scene = await openScene('catalog/tests/PriceFile');
  await scene.getByRole('tab', { name: 'Details' }).click();
  // The unsaved 999 makes the import ask about discarding first. The end of the test checks that
  // it is gone.
  await scene.getByRole('textbox', { name: 'Price (₹)' }).fill('999');
  await importFile(scene);
  await button(scene, 'Discard changes').last().click();
  await scene.getByText('2 rows change · 1 unchanged · 0 refused').waitFor();
  // The scene has answered the first preview itself. From here on the test decides which old price
  // each preview reports.
  await scene.hold('previewPrices');
  const line = { testId: BLOOD_COUNT.id, name: 'CBC', afterPaise: 45_000, state: 'changed', problem: null } as const;
  const answerPreview = (beforePaise: number) =>
    scene.answer('previewPrices', { lines: [{ ...line, shortCode: 'CBC', beforePaise }], changed: 1, refused: 0 });
  // Another administrator changes the price of CBC twice, so the import has to be previewed again each time.
  for (const beforePaise of [60_000, 61_000]) {
    // The pattern fits both rounds: the label is “Set 2 prices” after the scene's preview, and
    // “Set 1 price” after the first held answer, which has `changed: 1`.
    await button(scene, /^Set \d prices?$/).click();
    await answerPreview(beforePaise);
    await scene.getByText('Someone changed the lab’s list, so nothing is saved yet.').waitFor();
    expect(await hasKeyboard(scene, 'Set 1 price')).toBe(true);
    await lookUp(scene);
  }
  // The double click must not apply the list twice either, which the recorded `applyPrices` calls
  // below confirm.
  await button(scene, 'Set 1 price').dblclick();
  // 61_000 is the old price that the last preview showed, so nothing has changed meanwhile and the
  // save goes ahead.
  await answerPreview(61_000);
  await scene.getByRole('status').filter({ hasText: '2 prices set. The counters take them with the next sync.' }).waitFor();
  expect(await hasKeyboard(scene, 'Close')).toBe(true);
  expect(await scene.calls('applyPrices')).toEqual([[SENT]]);

  await lookUp(scene);
  await button(scene, 'Close').click();
  await scene.getByRole('tab', { name: 'Details' }).click();
  expect(await scene.getByRole('textbox', { name: 'Price (₹)' }).inputValue()).toBe('450.00');
});

test('nothing can be saved while a row is refused, and a late response doesn’t reopen a closed import', async () => {
  const scene = await openScene('catalog/tests/PriceFile');
  await scene.hold('openTableFile', 'previewPrices');
  await importFile(scene);
  // “Title” becomes the key “title”, which neither wanted column accepts, so the message names
  // both columns.
  await scene.answer('openTableFile', { name: 'old.csv', rows: [['Title'], ['CBC', '1']] });
  await scene
    .getByText('old.csv has no short_code or price_rupees column. Save the price list from here to see the columns it needs.')
    .waitFor();
  await importFile(scene);
  await scene.refuse('openTableFile', 'NOT_A_WORKBOOK');
  await scene.getByText('That Excel file couldn’t be read. Save it again in your spreadsheet program, then choose it.').waitFor();
  // Saving the list to a file removes the error message of the failed import.
  await button(scene, /^Price list/).click();
  await scene.getByRole('menuitem', { name: /CSV/ }).click();
  await scene.getByText('That Excel file couldn’t be read.').waitFor({ state: 'detached' });
  const rows = [
    ['code', 'price'],
    ['CBC', '450'],
    ['HB', 'free'],
  ];
  await importFile(scene);
  await scene.answer('openTableFile', { name: 'new.csv', rows });
  // The preview refuses nothing, so the “1 refused” below comes from the file's “free” price
  // alone. That is enough to disable the button.
  const answer = {
    lines: [
      { shortCode: 'CBC', testId: BLOOD_COUNT.id, name: 'CBC', beforePaise: 1, afterPaise: 2, state: 'changed', problem: null },
    ],
    changed: 1,
    refused: 0,
  } as const;
  await scene.answer('previewPrices', { ...answer, lines: [...answer.lines] });
  await scene.getByText('Row 3: HB: the price is not an amount in rupees.').waitFor();
  await scene.getByText('1 row changes · 0 unchanged · 1 refused').waitFor();
  expect(await button(scene, 'Set 1 price').isDisabled()).toBe(true);

  await importFile(scene);
  await scene.answer('openTableFile', { name: 'third.csv', rows });
  await button(scene, `FSH ${FSH.content.name}`).click();
  await scene.answer('previewPrices', { ...answer, lines: [...answer.lines] });
  await scene.getByRole('region', { name: 'Test card' }).getByText(FSH.content.name).waitFor();
  expect(await scene.getByText('third.csv').count()).toBe(0);
});

test('a list is read again before it is saved as a file', async () => {
  const prices = await openScene('catalog/tests/PriceFile');
  await prices.hold('listCatalogTests');
  await button(prices, /^Price list/).click();
  await prices.getByRole('menuitem', { name: 'Save as CSV' }).click();
  // One test with a new price is returned, so a saved row with 450.00 shows that the file was
  // built from this response and not from the list on screen.
  await prices.answer('listCatalogTests', [{ ...BLOOD_COUNT, pricePaise: 45_000 }]);
  await expect
    .poll(() => prices.calls('saveTableFile'))
    .toMatchObject([[{ rows: [['CBC', 'Complete blood count', 'Haematology', '450.00', 'Cell counter', 'Yes']] }]]);

  const rates = await openScene('catalog/outlab-rates/Rates');
  await rates.hold('getInvoicingSetup');
  await button(rates, /^Rate list/).click();
  await rates.getByRole('menuitem', { name: 'Save as CSV' }).click();
  await rates.refuse('getInvoicingSetup', 'OFFLINE');
  await rates.getByText('There is no connection, so nothing was changed.').waitFor();
  expect(await rates.calls('saveTableFile')).toEqual([]);
});

test('if a price list can’t be saved, it stays open, although the user has clicked a test meanwhile', async () => {
  const scene = await openScene('catalog/tests/PriceFile');
  await importFile(scene);
  await scene.hold('applyPrices');
  await button(scene, /^Set \d prices$/).click();
  // Waits until the save has been sent, so that the click on the other test falls between the
  // request and its refusal.
  await expect.poll(() => scene.calls('applyPrices')).toHaveLength(1);
  await button(scene, `FSH ${FSH.content.name}`).click();
  await scene.refuse('applyPrices', 'FORBIDDEN');
  await scene.getByText('You don’t have permission to do that.').waitFor();
  expect(await button(scene, /^Set \d prices$/).isEnabled()).toBe(true);
});

test('a user who has left a slow import can open one test after the other without waiting again', async () => {
  const scene = await openScene('catalog/tests/PriceFile', { clockAt: '2026-11-08T07:00:00Z' });
  await importFile(scene);
  // This request is never answered, so the user gets away from the import through “Leave” and not
  // through a finished save.
  await scene.hold('applyPrices');
  await button(scene, /^Set \d prices$/).click();
  await button(scene, `CBC ${BLOOD_COUNT.content.name}`).click();
  await letPass(scene, 4000);
  await button(scene, 'Leave').click();
  await letPass(scene, 1000);
  const next = button(scene, `FSH ${FSH.content.name}`);
  await next.click();
  await expect.poll(() => next.getAttribute('aria-current')).toBe('true');
});

test('if a rate list can’t be saved, a message says so although its import was closed', async () => {
  const scene = await openScene('catalog/outlab-rates/Rates');
  await scene.hold('previewRates', 'applyRates');
  const row = { shortCode: 'FSH', outlab: 'Anchor Labs', costPaise: 24_000, fromDay: '2026-02-01', testId: FSH.id };
  const line = { ...row, testName: 'FSH', vendorId: idOf(933), state: 'new', problem: null } as const;
  // `currentPaise` decides the outcome: the save goes ahead if the second preview repeats the
  // first one's 25_050, and stops if it differs.
  const answerPreview = (currentPaise: number) =>
    scene.answer('previewRates', { added: 1, refused: 0, lines: [{ ...line, currentPaise }] });
  async function saveAndLeave() {
    await button(scene, /^Rate list/).click();
    await scene.getByRole('menuitem', { name: 'Import a list…' }).click();
    await answerPreview(25_050);
    await button(scene, 'Add 1 rate').click();
    await button(scene, `CBC ${BLOOD_COUNT.content.name}`).click();
  }
  await saveAndLeave();
  await answerPreview(25_050);
  await scene.refuse('applyRates', 'FORBIDDEN');
  await scene.getByText('Outlab rates.csv: You don’t have permission to change outlab rates.').waitFor();
  await saveAndLeave();
  // 26_000 isn't the 25_050 shown before, so this round ends before `applyRates`. The one call
  // counted below is from the first round.
  await answerPreview(26_000);
  await scene.getByText('Outlab rates.csv: Someone changed the lab’s list, so nothing is saved yet.').waitFor();
  expect(await scene.calls('applyRates')).toHaveLength(1);
});
