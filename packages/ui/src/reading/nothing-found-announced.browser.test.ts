/*
 * Checks that a search without a match is announced to screen readers once, and only after a pause
 * in typing. `listen` observes the status elements that are on the page at that moment and
 * collects their texts in an array on the window. `announced` takes the texts out again, so each
 * call returns only what came since the last one. `listen` must therefore run after the search box
 * has appeared and before anything is typed.
 */
import { expect, test } from 'vitest';
import { letPass, openScene, type SceneWindow } from '../../test/scene.ts';

/** Records what screen readers announce from now on. They only notice changes of elements that are already on the page. */
const listen = (scene: SceneWindow) =>
  scene.evaluate(() => {
    // The array lives in the page, because this callback runs there and can't reach the test's
    // variables.
    const announced: string[] = [];
    Object.assign(window, { announced });
    // Each batch of changes adds the element's whole text. An emptied element adds nothing.
    for (const status of document.querySelectorAll('[role=status], [aria-live]'))
      new MutationObserver(() => status.textContent && announced.push(status.textContent.trim())).observe(status, {
        childList: true,
        characterData: true,
        subtree: true,
      });
  });
const announced = (scene: SceneWindow) =>
  scene.evaluate(() => (window as unknown as { announced: string[] }).announced.splice(0));

test.each([
  ['front-desk/invoices/Day', 'Search invoices', 'No invoice matches “zzz”'],
  ['front-desk/invoices/MoneyOfCashier', 'Search invoices', 'No invoice matches “zzz”'],
  ['front-desk/patients/Desk', 'Search patients', 'No patient matches “zzz”. Register them with New patient.'],
  ['front-desk/handover/Reports', 'Search reports', 'No report matches “zzz”.'],
  ['laboratory/worklist/Enter', 'Search invoices', 'No invoice matches “zzz”'],
  ['laboratory/by-run/Waiting', 'Search runs', 'No run matches “zzz”.'],
  ['finance/vendors/Office', 'Search vendors', 'No vendor matches.'],
  ['laboratory/signatories/Departments', 'Search departments', 'No department matches.'],
  ['laboratory/signatories/Departments', 'Search signatories', 'Nobody matches.'],
  ['admin/who-can/WhoCan', 'Search who can', 'Nothing matches.'],
  ['catalog/tests/Tests', 'Search the master catalog', 'No master test matches, or the lab has it already.'],
  ['invoicing/clients/Rates', 'Find a test or package', 'No matching tests'],
  ['frame/shell/Manager', 'Find a patient or invoice', 'Nothing matches “zzz”.'],
])('%s: “%s” announces once that nothing was found, after the user has paused typing', async (address, label, text) => {
  const scene = await openScene(address, { clockAt: '2026-11-08T07:00:00Z' });
  // This search box appears only after the click, so it must be open before `listen` looks for
  // status elements.
  if (label === 'Search the master catalog') await scene.getByRole('button', { name: 'Add test' }).click();
  const search = scene.getByLabel(label, { exact: true });
  await search.waitFor();
  await letPass(scene, 1000);
  await listen(scene);
  await search.focus();
  for (const letter of 'zzz') {
    await scene.keyboard.type(letter);
    // The pause between letters is too short to count as the end of typing.
    await letPass(scene, 300);
  }
  expect(await announced(scene)).toEqual([]);
  await letPass(scene, 3000);
  // The list must have exactly one entry, so a repeated announcement fails too.
  expect(await announced(scene)).toEqual([expect.stringContaining(text)]);
});

test('“Looking…” isn’t announced, and each changed search is announced again', async () => {
  const scene = await openScene('front-desk/invoices/Day', { clockAt: '2026-11-08T07:00:00Z' });
  await letPass(scene, 1000);
  await listen(scene);
  await scene.answerLate(3000);
  await scene.getByLabel('Search invoices').fill('zzz');
  // After 2000 of the 3000 ms, the response is still on its way. The next 2000 ms bring it.
  await letPass(scene, 2000);
  await scene.getByRole('listitem').getByText('Looking…').waitFor();
  expect(await announced(scene)).toEqual([]);
  await letPass(scene, 2000);
  expect(await announced(scene)).toEqual(['No invoice matches “zzz”.']);
  await scene.getByLabel('Search invoices').fill('zz');
  await letPass(scene, 4000);
  expect(await announced(scene)).toEqual(['No invoice matches “zz”.']);
  await scene.getByLabel('Search invoices').fill('');
  await letPass(scene, 4000);
  // An empty search box has nothing to report.
  expect(await announced(scene)).toEqual([]);
});
