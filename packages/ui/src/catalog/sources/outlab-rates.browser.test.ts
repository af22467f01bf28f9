/*
 * Runs the screen for outlab rates in a real browser, with a made-up server whose answers each
 * test can hold, refuse or lose. This covers what plain function tests can't: double clicks, focus
 * and keys, what covers what on the page, and retries after a lost answer. Each test opens its own
 * scene, so nothing carries over from one to the next. Calls to the server are compared as lists
 * of arguments, which also shows how often they were made.
 */
import { expect, test } from 'vitest';
import { BLOOD_COUNT, FSH } from '../../../page/made-up-catalog.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { OUTLAB, rateLine } from '../../../page/made-up-sources.ts';
import { openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * Names must match in full, because “New rate” and similar names would otherwise find too much. A
 * pattern is still matched as a pattern.
 */
const button = (scene: SceneWindow, name: string | RegExp) => scene.getByRole('button', { name, exact: true });

test('a double click moves the test only once to the outlab where the lab earns most', async () => {
  const scene = await openScene('catalog/outlab-rates/Rates');
  await button(scene, 'FSH Follicle stimulating hormone').click();
  await scene
    .getByText('It runs at Periyar Reference Lab by default. Anchor Labs would keep ₹49.50 more on each one sold.')
    .waitFor();
  // The call stays unanswered, so the second click lands while the first move is still under way.
  await scene.hold('setCatalogTestDefaultSource');
  await button(scene, 'Run it at Anchor Labs').dblclick();
  await scene.refuse('setCatalogTestDefaultSource', 'SOURCE_RETIRED');
  await scene.getByText('That outlab is no longer used, so tests can’t run there.').waitFor();
  // One call in spite of two clicks. It carries the id of the source, not that of the vendor.
  expect(await scene.calls('setCatalogTestDefaultSource')).toEqual([[FSH.id, idOf(906)]]);
  // The search opens another test. The button belonged to the old one and is gone.
  await scene.getByLabel('Search outlab tests').fill('HB');
  // Waits until the other test is open, because `count()` answers at once and could still see the
  // old button.
  await scene.getByRole('region', { name: 'Outlab test card' }).getByText('Haemoglobin').waitFor();
  expect(await button(scene, 'Run it at Anchor Labs').count()).toBe(0);
});

test('in a small window with large text, the button “New outlab rate” doesn’t cover the table', async () => {
  const scene = await openScene('catalog/outlab-rates/Rates', { viewport: { width: 640, height: 400 } });
  // A button without a box counts as 0 from the top, so the comparison below fails instead of
  // passing by accident.
  const { y: stepY = 0 } = (await button(scene, 'New outlab rate').boundingBox()) ?? {};
  const { y = 0, height = 0 } = (await scene.getByRole('table').boundingBox()) ?? {};
  expect(stepY).toBeGreaterThan(y + height);
});

test('a new rate starts at the outlab to which the list is filtered', async () => {
  const scene = await openScene('catalog/outlab-rates/Rates');
  // A locator searches anew at each use, so this one serves every form opened below.
  const chosen = scene.getByRole('combobox', { name: 'Outlab' }).locator('option:checked');
  await button(scene, 'New rate').click();
  // Without a filter, the form starts at the first outlab by name.
  expect(await chosen.innerText()).toBe('Anchor Labs');
  await scene.keyboard.press('Escape');
  await scene.getByRole('group', { name: 'Outlab' }).getByRole('button', { name: OUTLAB.name }).click();
  // One button opens the form without a test, the other with the open test. Both must take over
  // the filter.
  for (const name of ['New rate', 'New outlab rate']) {
    await button(scene, name).click();
    expect(await chosen.innerText()).toBe(OUTLAB.name);
    await scene.keyboard.press('Escape');
  }
});

test('the list of found tests isn’t cut off by the edge of the dialog', async () => {
  const scene = await openScene('catalog/outlab-rates/Rates');
  await button(scene, 'New rate').click();
  await scene.getByRole('dialog').getByRole('combobox', { name: 'Test' }).fill('e');
  const list = scene.getByRole('listbox', { name: 'Matching tests' });
  // Twenty more options make the list long enough to reach past the dialog.
  await list.evaluate(({ lastElementChild: option }) => {
    for (let more = 0; more < 20; more++) option?.after(option.cloneNode(true));
  });
  // Asks what is really visible just inside the list's lower left corner. If the dialog cut the
  // list off, another element or none would be found there.
  const isWhole = await list.evaluate(list => {
    const { left, bottom } = list.getBoundingClientRect();
    return list.contains(document.elementFromPoint(left + 20, bottom - 5));
  });
  expect(isWhole).toBe(true);
});

test('a rate can be added with the keyboard, and Esc clears the search before it closes the dialog', async () => {
  // 19:00 UTC is already 00:30 on 4 February in Kolkata, so the local day differs from the UTC
  // day.
  const scene = await openScene('catalog/outlab-rates/Rates', { clockAt: '2026-02-03T19:00:00Z', timezoneId: 'Asia/Kolkata' });
  // The test opens after its new rate was saved, even if this search doesn't find it.
  await scene.getByRole('searchbox', { name: 'Search outlab tests' }).fill('zzz');
  await button(scene, 'New rate').click();
  const search = scene.getByRole('dialog').getByRole('combobox', { name: 'Test' });
  await search.fill('zzz');
  await scene.getByText('No test matches.').waitFor();
  await search.press('Enter');
  // After Enter has found nothing, the next letter starts a new search.
  await search.press('y');
  expect(await search.inputValue()).toBe('y');
  await search.press('Escape');
  // The first Esc empties the search, and the dialog is still there.
  expect([await search.inputValue(), await scene.getByRole('dialog').count()]).toEqual(['', 1]);
  await search.fill('cbc');
  await search.press('Enter');
  const charge = scene.getByRole('textbox', { name: 'They charge (₹)' });
  await charge.fill('Rs 450');
  await charge.press('Enter');
  await scene.getByText('Enter what the outlab charges in rupees, such as 450.').waitFor();
  await charge.fill('450');
  await scene.getByRole('combobox', { name: 'Outlab' }).selectOption(OUTLAB.name);
  await scene.getByLabel('From', { exact: true }).fill('2026-03-01');
  // The page can't tell whether this first attempt was stored, so the form must stay open for a
  // retry.
  await scene.loseAnswer('addTestSourceRate');
  await charge.press('Enter');
  await scene.getByText('The server had a problem.').waitFor();
  await scene.hold('testSourceRates');
  await charge.press('Enter');
  const rate = { testId: BLOOD_COUNT.id, vendorId: OUTLAB.id, costPaise: 45_000, fromDay: '2026-03-01', note: null };
  // The test's rates now include the one that was typed, and the dialog closes.
  await scene.answer('testSourceRates', [rateLine(BLOOD_COUNT.id, 45_000, rate)]);
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  await scene.getByRole('region', { name: 'Outlab test card' }).getByText(BLOOD_COUNT.content.name).waitFor();
  // The retry repeats the same rate unchanged, with ₹450 as 45,000 paise. The refused text “Rs
  // 450” led to no call.
  expect(await scene.calls('addTestSourceRate')).toEqual([[rate], [rate]]);
});

test('nothing can be saved from a rate list that has a refused row', async () => {
  const scene = await openScene('catalog/outlab-rates/Rates');
  await button(scene, /^Rate list/).click();
  await scene.getByRole('menuitem', { name: 'Import a list…' }).click();
  await scene.getByText('1 row changes · 0 unchanged · 1 refused').waitFor();
  await scene.getByText('A new rate can’t start before today once the outlab has one.').waitFor();
  // The one good row is held back too: a list is added as a whole or not at all.
  expect(await button(scene, 'Add 1 rate').isDisabled()).toBe(true);
});
