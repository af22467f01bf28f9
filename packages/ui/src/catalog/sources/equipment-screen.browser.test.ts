/*
 * Drives the equipment screen in a browser and checks what stays open, what text survives and
 * which requests are sent. Each test opens a scene with made-up equipment and tests and then plays
 * the server's part: calls named in `hold` wait until `answer` or `refuse` settles them, and
 * `calls` returns the arguments that were sent. A hold must be set before the click that sends the
 * call, or the test can't decide when the response arrives. The tests share only the locator
 * helpers and the made-up records, since each one opens its own scene.
 */
import { expect, test } from 'vitest';
import { BLOOD_COUNT, FSH, HAEMOGLOBIN, OLD_TEST } from '../../../page/made-up-catalog.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { ANALYSER, CELL_COUNTER, OLD_ANALYSER } from '../../../page/made-up-sources.ts';
import { openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * Without `exact`, a name also matches as part of a longer one: 'Save' would find 'Save supplier'
 * too, and 'Move' would find 'Move them all'.
 */
const button = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
const box = (scene: SceneWindow, name: string) => scene.getByRole('textbox', { name, exact: true });
const row = (scene: SceneWindow, name: string) =>
  scene.getByRole('list', { name: 'Equipment' }).getByRole('button', { name, exact: true });

test('typed text stays in the form during a search and after a lost connection', async () => {
  const scene = await openScene('catalog/equipment/Equipment');
  await row(scene, CELL_COUNTER.name).click();
  await box(scene, 'Serial').fill('MC5-20832');
  // This search doesn't match the cell counter. Its form stays open only because it has unsaved
  // text.
  await scene.getByRole('searchbox', { name: 'Search equipment' }).fill('pipette');
  expect(await box(scene, 'Serial').inputValue()).toBe('MC5-20832');
  await scene
    .getByRole('list', { name: `Tests on ${CELL_COUNTER.name}` })
    .getByRole('button', { name: /^CBC/ })
    .click();
  // Both calls are held, so the move fails first and the reading of the list fails after it, in a
  // fixed order.
  await scene.hold('setCatalogTestDefaultSource', 'listEquipment');
  await button(scene, 'Move').click();
  await scene.refuse('setCatalogTestDefaultSource', 'OFFLINE');
  await scene.refuse('listEquipment', 'OFFLINE');
  // The typed serial is still there, but it can't be saved while the list can't be read.
  expect([await box(scene, 'Serial').inputValue(), await button(scene, 'Save').isDisabled()]).toEqual(['MC5-20832', true]);
});

test('after the changes in both forms of a piece were discarded, the chosen other piece opens', async () => {
  const scene = await openScene('catalog/equipment/Equipment');
  await row(scene, CELL_COUNTER.name).click();
  await box(scene, 'Serial').fill('MC5-20832');
  await button(scene, '+ Add a test here').click();
  // Now both the piece's own form and the form for adding a test have unsaved text. The single
  // 'Discard changes' below has to clear both, or the other piece wouldn't open.
  await box(scene, 'Cost here (₹, optional)').fill('40');
  await row(scene, ANALYSER.name).click();
  await scene.getByRole('dialog').getByRole('button', { name: 'Discard changes' }).click();
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await box(scene, 'Name').inputValue()).toBe(ANALYSER.name);
});

test('if a search hides the piece that was clicked, no piece is open', async () => {
  const scene = await openScene('catalog/equipment/Equipment');
  // The first piece of the list is open without a click. Only a click makes it the chosen one.
  await row(scene, ANALYSER.name).click();
  // Unlike in the first test, nothing was typed into the form, so the hidden piece is closed and
  // the pane shows its hint.
  await scene.getByRole('searchbox', { name: 'Search equipment' }).fill('pipette');
  await scene.getByText('Choose a machine or tool to see it (↑ ↓ moves)').waitFor();
});

test('a new piece stays open after saving even if the search doesn’t list it, until the next search', async () => {
  const scene = await openScene('catalog/equipment/Equipment');
  const search = scene.getByRole('searchbox', { name: 'Search equipment' });
  // The new piece's name doesn't contain this word, so after saving the list still leaves it out.
  await search.fill('spinner');
  await button(scene, 'New equipment').click();
  // Nothing is clicked before typing, so this also needs the name field to have the focus when the
  // form opens.
  await scene.keyboard.type('Centrifuge');
  await scene.hold('saveEquipment', 'listEquipment');
  await button(scene, 'Save').click();
  const saved = { ...ANALYSER, id: idOf(919), name: 'Centrifuge' };
  await scene.answer('saveEquipment', saved);
  // The new piece is now in the equipment that was read, but the search still hides it. Only the
  // remembered pane keeps it open.
  await scene.answer('listEquipment', [ANALYSER, saved]);
  const card = scene.getByRole('region', { name: 'Equipment card' });
  await card.getByText('Centrifuge').waitFor();
  // Any new search forgets the remembered pane. 'pipette' doesn't match 'Centrifuge' either, so
  // the card goes away.
  await search.fill('pipette');
  await card.waitFor({ state: 'detached' });
});

test('a new piece is made only once, and the next save changes only what was typed', async () => {
  const scene = await openScene('catalog/equipment/Equipment');
  await button(scene, 'New equipment').click();
  await scene.keyboard.type('Centrifuge');
  await scene.getByRole('combobox', { name: 'Supplier' }).selectOption('New supplier…');
  await box(scene, 'Supplier name').fill('Kaveri Traders');
  await button(scene, 'Save').click();
  await scene.getByText('Save the new supplier first, or choose another.').waitFor();
  // The first request for the supplier gets no usable response, so the user has to press 'Save
  // supplier' again.
  await scene.loseAnswer('saveVendor');
  await button(scene, 'Save supplier').click();
  await scene.getByText('The server had a problem. Try again shortly.').waitFor();
  await button(scene, 'Save supplier').click();
  await box(scene, 'Supplier name').waitFor({ state: 'detached' });
  const [lost, again] = await scene.calls('saveVendor');
  // Both requests must be equal, including the id. A new id on the second try would make it a
  // request for a different supplier.
  expect([lost, again]).toEqual([[expect.objectContaining({ id: expect.any(String), name: 'Kaveri Traders' })], lost]);
  await scene.hold('saveEquipment');
  // The response is held, so the second click comes while the first save is still under way. It
  // must not send another request.
  await button(scene, 'Save').dblclick();
  // This is typed after the request was sent, so the first request has no brand, and the response
  // below has none either. The response must not overwrite the typed text.
  await box(scene, 'Brand').fill('Meridian');
  const saved = { ...ANALYSER, id: idOf(919), name: 'Centrifuge', brand: null, warrantyUntil: null, vendorId: idOf(939) };
  await scene.answer('saveEquipment', saved);
  expect(await box(scene, 'Brand').inputValue()).toBe('Meridian');
  await scene.hold('listEquipment');
  await button(scene, 'Save').click();
  // These notes were never typed into this form. The second request must contain them along with
  // the typed brand, so fields the user didn't touch take their values from the newest list.
  await scene.answer('listEquipment', [{ ...saved, notes: 'Noted at another computer' }]);
  const sent = (await scene.calls('saveEquipment')).flat();
  expect(sent).toMatchObject([
    { name: 'Centrifuge', brand: null, vendorId: idOf(939) },
    { id: saved.id, name: 'Centrifuge', brand: 'Meridian', vendorId: idOf(939), notes: 'Noted at another computer' },
  ]);
  // `toMatchObject` ignores additional properties, so the missing id of a new piece needs its own
  // check.
  expect(sent[0]).not.toHaveProperty('id');
});

test('after a lost response, a retry doesn’t make the new piece twice', async () => {
  const scene = await openScene('catalog/equipment/Equipment');
  await button(scene, 'New equipment').click();
  await scene.keyboard.type('Centrifuge');
  await scene.loseAnswer('saveEquipment');
  await button(scene, 'Save').click();
  await scene.getByText('The server had a problem. Try again shortly.').waitFor();
  await button(scene, 'Save').click();
  await scene.getByRole('region', { name: 'Equipment card' }).getByText('Centrifuge').waitFor();
  // Save was pressed twice, but only the first press sent a request. The second one must end with
  // the piece open without making it again.
  expect(await scene.calls('saveEquipment')).toHaveLength(1);
});

test('after a test was moved to other equipment, the first remaining test has the focus', async () => {
  const scene = await openScene('catalog/equipment/Equipment');
  // A locator looks up its elements each time it is used. It can therefore be made before the
  // piece is open, and after the move `first()` means the first of the remaining tests.
  const rows = scene.getByRole('list', { name: `Tests on ${CELL_COUNTER.name}` }).getByRole('button');
  await row(scene, CELL_COUNTER.name).click();
  await rows.last().click();
  await button(scene, 'Move').press('Enter');
  await scene.getByText(`runs on ${ANALYSER.name} from now on.`).waitFor();
  // The focus moves some time after the message appears, so the check is repeated until it holds.
  await expect.poll(() => rows.first().evaluate(first => first === document.activeElement)).toBe(true);
});

test('if one of several tests can’t be moved, moving stops there, and the list shows which tests were moved', async () => {
  const scene = await openScene('catalog/equipment/RetiredWithTests');
  await row(scene, 'Old analyser').click();
  await scene.getByText('4 tests still run here by default, though the piece is retired.').waitFor();
  await scene.hold('setCatalogTestDefaultSource', 'listCatalogTests');
  // Counted before the move, so that the reads the move causes can be told apart from the earlier
  // ones.
  const reads = (await scene.calls('listEquipment')).length;
  await button(scene, 'Move them all').click();
  // Another administrator has just moved one of the tests.
  const onOld = [BLOOD_COUNT, HAEMOGLOBIN, FSH].map(test => ({ ...test, defaultSourceId: OLD_ANALYSER.sourceId }));
  // The tests are read again before any is moved. Of the 4 tests announced above, 3 still run on
  // the old analyser, and OLD_TEST no longer does.
  await scene.answer('listCatalogTests', [...onOld, OLD_TEST]);
  // The response to a move doesn't have these three fields of a listed test, so they are taken
  // out.
  const { masterContent: _, outsourced: __, defaultSourceName: ___, ...moved } = BLOOD_COUNT;
  await scene.answer('setCatalogTestDefaultSource', moved);
  await scene.refuse('setCatalogTestDefaultSource', 'SOURCE_RETIRED');
  await scene.getByText('That equipment or outlab is retired. Choose one in use.').waitFor();
  // Blood count was moved and FSH was refused. Haemoglobin also still runs on the old piece, but
  // no request is sent for it, because the refusal ends the run.
  expect((await scene.calls('setCatalogTestDefaultSource')).map(([id]) => id)).toEqual([BLOOD_COUNT.id, FSH.id]);
  // Equipment is read once more even though moving stopped halfway. Otherwise the screen would
  // still show the state before the first move.
  expect((await scene.calls('listEquipment')).length).toBe(reads + 1);
});

test('adding a test first saves its cost, and can be retried if a later step fails', async () => {
  // 19:00 UTC is 00:30 on the next day in Kolkata, which is 5:30 ahead. The cost must therefore
  // start on 2026-02-04, not on the UTC day 2026-02-03.
  const scene = await openScene('catalog/equipment/Equipment', { clockAt: '2026-02-03T19:00:00Z', timezoneId: 'Asia/Kolkata' });
  await row(scene, ANALYSER.name).click();
  await button(scene, '+ Add a test here').click();
  const form = scene.getByRole('group', { name: `Add a test to ${ANALYSER.name}` });
  expect(await form.getByRole('combobox', { name: 'Test' }).evaluate(box => box === document.activeElement)).toBe(true);
  // Without the default and without a cost, there would be nothing to save, so the form asks for
  // one of them.
  await form.getByRole('checkbox').uncheck();
  await form.getByRole('combobox', { name: 'Test' }).selectOption({ label: 'HB · Haemoglobin' });
  await button(scene, 'Add test').click();
  await form.getByText('Enter what it costs here, or run it here by default.').waitFor();
  await form.getByRole('textbox', { name: 'Cost here (₹, optional)' }).fill('95.5');
  await form.getByRole('checkbox').check();
  // The cost is sent before the default is changed, so this failure stops the first try before its
  // second step.
  await scene.loseAnswer('addTestSourceRate');
  await button(scene, 'Add test').click();
  await form.getByText('The server had a problem. Try again shortly.').waitFor();
  await scene.hold('setCatalogTestDefaultSource');
  await button(scene, 'Add test').click();
  await button(scene, 'Adding…').waitFor();
  expect(await form.getByRole('button', { name: 'Cancel' }).isDisabled()).toBe(true);
  // This time the cost was accepted and the second step fails. The next press starts again with
  // the cost.
  await scene.refuse('setCatalogTestDefaultSource', 'NOT_FOUND');
  await form.getByText('That is no longer there.').waitFor();
  await button(scene, 'Add test').click();
  const { masterContent: _, outsourced: __, defaultSourceName: ___, ...moved } = HAEMOGLOBIN;
  await scene.answer('setCatalogTestDefaultSource', moved);
  await scene.getByText(/^Haemoglobin runs on Biochemistry analyser from now on\./).waitFor();
  // The button that opened the form has the focus again.
  expect(await button(scene, '+ Add a test here').evaluate(opener => opener === document.activeElement)).toBe(true);
  const cost = { testId: HAEMOGLOBIN.id, equipmentId: ANALYSER.id, costPaise: 9550, fromDay: '2026-02-04', note: null };
  // There is one cost request for each of the three tries: the lost one, the one with the refused
  // default and the one that succeeded. They are all equal, with 95.5 rupees sent as 9550 paise.
  expect(await scene.calls('addTestSourceRate')).toEqual([[cost], [cost], [cost]]);
});

test('before another piece opens, a dialog asks about a test that is being added', async () => {
  const scene = await openScene('catalog/equipment/Equipment');
  await row(scene, ANALYSER.name).click();
  await button(scene, '+ Add a test here').click();
  await scene.getByRole('textbox', { name: 'Cost here (₹, optional)' }).fill('95');
  await row(scene, CELL_COUNTER.name).click();
  await button(scene, 'Keep editing').click();
  expect(await scene.getByRole('textbox', { name: 'Cost here (₹, optional)' }).inputValue()).toBe('95');
  // The shell was told that there is unsaved text, so it also knows about the draft.
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([true]);

  await scene.hold('setCatalogTestDefaultSource');
  await scene.getByLabel('Test', { exact: true }).selectOption(HAEMOGLOBIN.id);
  await button(scene, 'Add test').click();
  // The test is already being added, so no dialog asks about it. The click is remembered, and the
  // cell counter opens once the response is there.
  await row(scene, CELL_COUNTER.name).click();
  expect(await scene.getByRole('dialog').count()).toBe(0);
  const { masterContent: _, outsourced: __, defaultSourceName: ___, ...moved } = HAEMOGLOBIN;
  await scene.answer('setCatalogTestDefaultSource', moved);
  await scene.getByRole('region', { name: 'Equipment card' }).getByText(CELL_COUNTER.name).waitFor();
});

test('the number of tests on a piece is hidden from users who may not see tests', async () => {
  const scene = await openScene('catalog/equipment/Equipment', { held: ['listCatalogTests'] });
  await scene.refuse('listCatalogTests', 'FORBIDDEN');
  await scene.refuse('listCatalogTests', 'FORBIDDEN');
  const card = scene.getByRole('region', { name: 'Equipment card' });
  // The card must be drawn before the next check. On an empty page, the missing text would prove
  // nothing.
  await card.getByText('Warranty').waitFor();
  expect(await card.innerText()).not.toContain('Runs by default');
});
