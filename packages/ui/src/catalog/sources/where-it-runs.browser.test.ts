/*
 * Runs the “Where it runs” section and the form for enabling a master test in a browser, with
 * made-up data. Each test opens a scene, acts on it as a user would, and then reads the page or
 * the arguments that the scene recorded for a back-end function. The recordings show what was sent
 * and how often, which the page alone can't prove. Waits for visible texts come before such reads,
 * because the page changes some time after the action.
 */
import { expect, test } from 'vitest';
import { BLOOD_COUNT, OFFERS } from '../../../page/made-up-catalog.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { ANALYSER, CELL_COUNTER, OUTLAB } from '../../../page/made-up-sources.ts';
import { openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * The match is exact because Playwright otherwise also accepts buttons whose longer name merely
 * contains the text.
 */
const button = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
/**
 * Reads the bold names from top to bottom, so a comparison checks the order of the sources as well
 * as their presence.
 */
const rows = (scene: SceneWindow) => scene.getByRole('table', { name: 'Sources' }).locator('tbody b').allInnerTexts();
/** Half past midnight in India, where the new day has begun but not yet in UTC. */
const clockAt = '2026-02-03T19:00:00Z';

test('a new outlab can be added while its cost is entered, and a refused cost stays in the row as typed', async () => {
  const scene = await openScene('catalog/tests/WhereItRuns', { clockAt, timezoneId: 'Asia/Kolkata' });
  await button(scene, '+ Add source').click();
  await scene.getByRole('combobox', { name: 'Equipment or outlab' }).selectOption('New outlab…');
  await scene.getByRole('dialog', { name: 'New outlab' }).waitFor();
  // Nothing is clicked first, so the name arrives only if the dialog has put the focus in its text
  // box.
  await scene.keyboard.type('Anchor Labs');
  await scene.loseAnswer('saveVendor');
  await scene.keyboard.press('Enter');
  await scene.getByText('The server had a problem. Try again shortly.').waitFor();
  await scene.keyboard.press('Enter');
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  const [lost, sent] = await scene.calls('saveVendor');
  // `lost` is also the expected value for `sent`, so the second request must repeat the first one
  // exactly. A retry with a newly made id would fail here.
  expect([lost, sent]).toEqual([[expect.objectContaining({ id: expect.any(String), name: 'Anchor Labs' })], lost]);
  const cost = scene.getByRole('textbox', { name: 'Cost (₹)' });
  await cost.fill('12.345');
  await cost.press('Enter');
  await scene.getByText('Enter the cost in rupees, such as 120 or 95.50.').waitFor();
  await cost.fill('95.5');
  // The request stays unanswered for now, so the second Enter comes while the first save is still
  // running. The single call expected below shows that it sent nothing more.
  await scene.hold('addTestSourceRate');
  await cost.press('Enter');
  await cost.press('Enter');
  await scene.refuse('addTestSourceRate', 'RATE_EXISTS');
  await scene.getByText('This test already has a cost there from that date.').waitFor();
  expect(await cost.inputValue()).toBe('95.5');
  // The refused 12.345 left no call, and 95.5 rupees went out as 9550 paise. The day is the one in
  // Kolkata, where 19:00 UTC on 3 February is already 00:30 on 4 February.
  expect(await scene.calls('addTestSourceRate')).toEqual([
    [{ testId: BLOOD_COUNT.id, vendorId: idOf(939), costPaise: 9550, fromDay: '2026-02-04', note: null }],
  ]);
});

test('a double click moves a test only once, and its cost figures are updated', async () => {
  const scene = await openScene('catalog/tests/WhereItRuns');
  const figures = scene.getByRole('group', { name: 'Figures' });
  await figures.getByText('₹300').waitFor();
  expect(await rows(scene)).toEqual([CELL_COUNTER.name, 'Old analyser', OUTLAB.name]);
  await button(scene, `Make ${OUTLAB.name} the default`).dblclick();
  await figures.getByText('₹240').waitFor();
  // The default source comes first, so the outlab moves from the last place to the top.
  expect(await rows(scene)).toEqual([OUTLAB.name, CELL_COUNTER.name, 'Old analyser']);
  expect(await scene.calls('setCatalogTestDefaultSource')).toEqual([[BLOOD_COUNT.id, idOf(905)]]);
});

test('after adding a source was cancelled, the button “+ Add source” has the focus', async () => {
  const scene = await openScene('catalog/tests/WhereItRuns');
  await button(scene, '+ Add source').click();
  await scene.getByRole('combobox', { name: 'Equipment or outlab' }).waitFor();
  await scene.keyboard.press('Escape');
  await expect.poll(() => scene.evaluate(() => document.activeElement?.textContent)).toBe('+ Add source');
});

test('users who may not see costs see only the default source, and no costs are loaded', async () => {
  const scene = await openScene('catalog/tests/WithoutCosts');
  await scene.getByRole('table', { name: 'Sources' }).waitFor();
  expect(await rows(scene)).toEqual([CELL_COUNTER.name]);
  // The empty list of calls shows that the costs weren't even requested. Merely hiding the column
  // wouldn't pass.
  expect([await button(scene, '+ Add source').count(), await scene.calls('testSourceRates')]).toEqual([0, []]);
});

test('a test from the master catalog runs on the chosen equipment, and the lab’s first equipment is preselected', async () => {
  const scene = await openScene('catalog/tests/Tests');
  await button(scene, 'Add test').click();
  await scene.keyboard.type('hba1c');
  await scene.getByRole('button', { name: 'Enable HbA1c' }).click();
  await scene.getByRole('textbox', { name: 'Price (₹)' }).fill('450');
  const runsOn = scene.getByRole('combobox', { name: 'Runs on' });
  expect(await runsOn.locator('option:checked').innerText()).toBe(CELL_COUNTER.name);
  await runsOn.selectOption('New equipment…');
  await button(scene, 'Cancel').click();
  // Cancelling the dialog for new equipment must leave the form beneath as it was, including the
  // typed price.
  expect(await scene.getByRole('textbox', { name: 'Price (₹)' }).inputValue()).toBe('450');
  await runsOn.selectOption(ANALYSER.name);
  await button(scene, 'Save').click();
  await scene.getByRole('region', { name: 'Test card' }).waitFor();
  await scene.getByRole('status').getByText('Saved.').waitFor();
  // 450 rupees are sent as 45,000 paise, and the equipment is the one selected last, not the
  // preselected one.
  expect(await scene.calls('enable')).toEqual([[OFFERS[0]?.id, 45_000, undefined, { equipmentId: ANALYSER.id }]]);
});
