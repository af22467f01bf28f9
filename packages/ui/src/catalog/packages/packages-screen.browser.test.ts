/*
 * Drives the packages screen in a browser and checks both what it shows and the exact requests it
 * sends. A test opens a scene, may hold chosen requests, and then answers or refuses them in an
 * order it picks, so that races between saves, reloads and clicks can be repeated. Prices are
 * typed in rupees but sent in paise: 700 goes out as 70,000. The order of the answers matters,
 * because the screen asks for the package list both to refresh itself and to get the current
 * record before it changes one.
 */
import { expect, test } from 'vitest';
import { BLOOD_COUNT, catalogTest, FSH, HAEMOGLOBIN, OLD_TEST, PACKAGE, WOMEN } from '../../../page/made-up-catalog.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { rateLine } from '../../../page/made-up-sources.ts';
import { lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

const button = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
const box = (scene: SceneWindow, name: string) => scene.getByRole('textbox', { name, exact: true });
const adding = (scene: SceneWindow) => scene.getByRole('combobox', { name: 'Add a test' });
/**
 * Takes one snapshot of the short codes in table order. It doesn't wait for rows to appear, so the
 * table must be up to date when this is called.
 */
const codes = (scene: SceneWindow) => scene.getByRole('table').locator('tbody td:first-child').allInnerTexts();

test('a new package can be made with the keyboard, is sent only once, and keeps what is typed during the save', async () => {
  const scene = await openScene('catalog/packages/Packages');
  await button(scene, 'New package').click();
  // The text goes to whichever field has the focus, so this also checks that New package puts the
  // focus in the name field.
  await scene.keyboard.type('Fever');
  await box(scene, 'Price (₹)').fill('700');
  // CBC and HB are added, and the unknown XYZ stays behind in the field to be corrected.
  await adding(scene).fill('cbc, hb XYZ');
  await adding(scene).press('Enter');
  await scene.getByText('No active test has the short code XYZ.').waitFor();
  expect(await adding(scene).inputValue()).toBe('XYZ');
  // Escape empties the field, so that Backspace takes out HB, the last test added. With XYZ still
  // there it would just delete the Z.
  await adding(scene).press('Escape');
  await adding(scene).press('Backspace');
  await adding(scene).fill('follicle');
  await adding(scene).press('Enter');
  expect(await codes(scene)).toEqual(['CBC', 'FSH']);
  await adding(scene).fill('fsh');
  await adding(scene).press('Enter');
  await scene.getByText('FSH is in the package already.').waitFor();

  await scene.hold('savePackage', 'listPackages');
  await box(scene, 'Name').press('Enter');
  await box(scene, 'Name').press('Enter');
  // This is typed while the save is waiting. The answer carries an empty short code, which must
  // not wipe out FEV.
  await box(scene, 'Short code').fill('FEV');
  const saved = {
    id: idOf(860),
    shortCode: '',
    name: 'Fever',
    pricePaise: 70_000,
    testIds: [BLOOD_COUNT.id, FSH.id],
    active: true,
  };
  await scene.answer('savePackage', saved);
  expect(await scene.calls('savePackage')).toEqual([
    [{ shortCode: '', name: 'Fever', pricePaise: 70_000, testIds: [BLOOD_COUNT.id, FSH.id], active: true }],
  ]);
  // The list hasn't reloaded and lacks the new package. The next save must still change this package and not make a second one.
  await scene.getByRole('region', { name: 'Package card' }).waitFor();
  // The untouched price is shown as it was saved, so 700 becomes 700.00, while the code typed
  // during the save stays.
  expect([await box(scene, 'Price (₹)').inputValue(), await box(scene, 'Short code').inputValue()]).toEqual(['700.00', 'FEV']);
  await adding(scene).fill('hb');
  await adding(scene).press('Enter');
  await button(scene, 'Save').click();
  // Another computer has changed the package's price and tests.
  const elsewhere = { ...saved, pricePaise: 90_000, testIds: [FSH.id, idOf(599)] };
  // The 1 picks the second waiting request, counting from 0. The list request before it stays
  // unanswered.
  await scene.answer('listPackages', [elsewhere], 1);
  await scene.refuse('savePackage', 'SHORT_CODE_TAKEN');
  await scene.getByText('Another test or package already uses this short code. Choose another.').waitFor();
  // The save merges the user's own changes into the server's record. The price wasn't touched
  // here, so 90,000 wins over 70,000. FEV and the added HB are kept, and CBC, which the other
  // computer took out, doesn't come back.
  expect((await scene.calls('savePackage'))[1]).toEqual([
    { id: saved.id, shortCode: 'FEV', name: 'Fever', pricePaise: 90_000, testIds: [FSH.id, idOf(599), HAEMOGLOBIN.id] },
  ]);
});

test('a test is found by a name of several words, even if one of them is another test’s code', async () => {
  const scene = await openScene('catalog/packages/Packages', { held: ['listCatalogTests'], asShipped: true });
  await scene.answer('listCatalogTests', [BLOOD_COUNT, catalogTest(580, 'SMEAR', 'CBC smear', [])]);
  await button(scene, 'New package').click();
  // Both words are also short codes, so reading the text as a list of codes would add CBC and
  // SMEAR. The match on the whole name has to come first.
  await adding(scene).fill('cbc smear');
  await adding(scene).press('Enter');
  expect(await codes(scene)).toEqual(['SMEAR']);
});

test('deactivating a package, and undoing it, sends the server’s current record', async () => {
  const scene = await openScene('catalog/packages/Packages');
  await scene.getByRole('region', { name: 'Package card' }).waitFor();
  await scene.hold('listPackages');
  // The second click of the double-click must neither send another save nor switch the package
  // back on.
  await button(scene, 'Deactivate').dblclick();
  const dearer = { ...PACKAGE, pricePaise: 110_000 };
  // This answers the read that comes before the switch, and the next answer is for the reload
  // after it. The request must therefore carry the price 110,000, which the screen hadn't loaded
  // before.
  await scene.answer('listPackages', [dearer]);
  await scene.answer('listPackages', [{ ...dearer, active: false }, WOMEN]);
  expect(await scene.calls('savePackage')).toEqual([[{ ...dearer, active: false }]]);
  expect(await button(scene, 'Activate').count()).toBe(1);
  await button(scene, 'Undo').click();
  // Undo reads the list again too. The package is missing from it, so nothing is sent and the
  // count of saves stays at 1.
  await scene.answer('listPackages', [WOMEN]);
  await scene.getByText('That is no longer there. Someone may have changed it. Refresh to see the latest.').waitFor();
  expect(await scene.calls('savePackage')).toHaveLength(1);
});

test('a package that is deactivated while its new price is being saved keeps that price', async () => {
  const scene = await openScene('catalog/packages/Packages');
  const dearer = { ...PACKAGE, pricePaise: 123_400 };
  await box(scene, 'Price (₹)').fill('1234');
  await scene.hold('listPackages', 'savePackage');
  await button(scene, 'Save').click();
  // Save reads the list before it sends the new price, so this answer lets the first savePackage
  // go out.
  await scene.answer('listPackages', [PACKAGE, WOMEN]);
  await button(scene, 'Deactivate').click();
  await scene.answer('savePackage', dearer);
  // Two list requests are waiting now, the reload and the read for the switch. Both get the same
  // answer, so their order doesn't matter.
  await scene.answer('listPackages', [dearer, WOMEN]);
  await scene.answer('listPackages', [dearer, WOMEN]);
  await expect.poll(() => scene.calls('savePackage')).toHaveLength(2);
  expect((await scene.calls('savePackage'))[1]).toEqual([{ ...dearer, active: false }]);
});

test('a package that is activated from its row stays open when it leaves the list', async () => {
  const scene = await openScene('catalog/packages/Packages', { held: ['listPackages'], asShipped: true });
  const off = [PACKAGE, WOMEN].map(one => ({ ...one, active: false }));
  await scene.answer('listPackages', off);
  await scene.getByRole('button', { name: /^Deactivated/ }).click();
  const open = scene.getByRole('region', { name: 'Package card' }).getByText(PACKAGE.name);
  await open.waitFor();
  await scene
    .getByRole('list', { name: 'Packages' })
    .getByRole('button', { name: /^Activate/ })
    .first()
    .click();
  await scene.answer('listPackages', off);
  // The package is active now and drops out of the deactivated ones, but its card must stay
  // instead of giving way to the next package.
  await scene.answer('listPackages', [PACKAGE, ...off.slice(1)]);
  expect(await open.count()).toBe(1);
});

test('another package opens only after the current save has finished, and no dialog asks about it', async () => {
  const scene = await openScene('catalog/packages/Packages');
  const price = box(scene, 'Price (₹)');
  await price.fill('1234');
  await scene.hold('savePackage');
  await price.press('Enter');
  await button(scene, 'WOMEN Women’s health check with thyroid and fertility hormones').click();
  // The typed price is already on its way to the server, so there is nothing to discard and no
  // question to ask.
  expect(await scene.getByRole('dialog').count()).toBe(0);
  await scene.answer('savePackage', { ...PACKAGE, pricePaise: 123_400 });
  await scene.getByRole('region', { name: 'Package card' }).getByText('WOMEN', { exact: true }).waitFor();
});

test('two packages can be deactivated at the same time, and “Undo” applies to the last one', async () => {
  const scene = await openScene('catalog/packages/Packages');
  await scene.hold('savePackage');
  await button(scene, 'Deactivate').click();
  await button(scene, 'WOMEN Women’s health check with thyroid and fertility hormones').click();
  await scene.getByRole('region', { name: 'Package card' }).getByText('WOMEN', { exact: true }).waitFor();
  await button(scene, 'Deactivate').click();
  // The second save is answered before the first. Undo must go by the order of the clicks, so it
  // brings back WOMEN although the answer for the other package arrives last.
  await scene.answer('savePackage', { ...WOMEN, active: false }, 1);
  await scene.answer('savePackage', { ...PACKAGE, active: false });
  await button(scene, 'Undo').click();
  const sent = (await scene.calls('savePackage')).flat();
  expect(sent).toEqual([
    { ...PACKAGE, active: false },
    { ...WOMEN, active: false },
    { ...WOMEN, active: true },
  ]);
});

test('Backspace removes the last added test, but not right after it has deleted typed text', async () => {
  const scene = await openScene('catalog/packages/Packages');
  for (const code of ['hb', 'fsh']) {
    await adding(scene).fill(code);
    await adding(scene).press('Enter');
  }
  await scene.getByRole('button', { name: 'Remove CBC' }).click();
  await adding(scene).fill('cbc');
  await adding(scene).press('Enter');
  expect(await codes(scene)).toEqual(['HB', 'FSH', 'CBC']);
  await adding(scene).pressSequentially('dim');
  // Four presses for three typed letters: the fourth meets an empty field and must not remove CBC,
  // as someone holding the key down would not expect it.
  for (const _ of 'dimr') await adding(scene).press('Backspace');
  expect(await codes(scene)).toEqual(['HB', 'FSH', 'CBC']);
  // The pause has to be real time, because Backspace removes tests again only some time after it
  // last deleted text. The next two presses then take out CBC and FSH.
  await scene.waitForTimeout(500);
  await adding(scene).press('Backspace');
  await adding(scene).press('Backspace');
  expect(await codes(scene)).toEqual(['HB']);
});

test('a save that would leave out a typed test is stopped once, and the code typed after an unknown one is a new code', async () => {
  const scene = await openScene('catalog/packages/Packages');
  await adding(scene).focus();
  // The unknown “lippid” is replaced by the next code typed, the second “hb” adds nothing, and
  // “fs” is left without Enter.
  for (const text of ['lippid', 'hb', 'hb', 'fs']) {
    await scene.keyboard.type(text);
    if (text !== 'fs') await scene.keyboard.press('Enter');
  }
  const save = async (words: string) => {
    await lookUp(scene);
    // A double-click must count as one try. If its second click passed for “Save again”, the
    // package would be saved without the typed test.
    await button(scene, 'Save').dblclick();
    await scene.getByText(words).waitFor();
  };
  await save('“fs” isn’t in the package. Press Enter to add it, or Save again to save without it.');
  await scene.keyboard.type('h');
  await scene.keyboard.press('Enter');
  expect(await codes(scene)).toEqual(['CBC', 'HB', 'FSH']);
  await save('No active test matches “lippid”. Press Save again to save without it.');
  // With FSH added, the earlier unknown code is back in the field, and no save has gone out yet.
  expect([await adding(scene).inputValue(), await scene.calls('savePackage')]).toEqual(['lippid', []]);
  await lookUp(scene);
  await button(scene, 'Save').click();
  await expect.poll(() => adding(scene).inputValue()).toBe('');
  expect(await scene.calls('savePackage')).toMatchObject([[{ testIds: [BLOOD_COUNT.id, HAEMOGLOBIN.id, FSH.id] }]]);
});

test('a test that was removed and added again is saved as the last one', async () => {
  const scene = await openScene('catalog/packages/Packages');
  await button(scene, 'WOMEN Women’s health check with thyroid and fertility hormones').click();
  await scene.getByRole('button', { name: 'Remove CBC' }).click();
  await adding(scene).fill('cbc');
  await adding(scene).press('Enter');
  await button(scene, 'Save').click();
  // CBC moves from its old place to the end. The set of tests is the same as before, so the order
  // alone has to count as a change.
  const testIds = [...WOMEN.testIds.filter(id => id !== BLOOD_COUNT.id), BLOOD_COUNT.id];
  await expect.poll(() => scene.calls('savePackage')).toMatchObject([[{ testIds }]]);
});

test('a package with unsaved changes stays open during a search, and the cost of each test is loaded once', async () => {
  const scene = await openScene('catalog/packages/Packages');
  await box(scene, 'Name').fill('Yearly check');
  await scene.getByRole('searchbox', { name: 'Search packages' }).fill('women');
  expect(await box(scene, 'Name').inputValue()).toBe('Yearly check');
  await scene.getByRole('button', { name: 'Remove CBC' }).click();
  await adding(scene).fill('cbc');
  await adding(scene).press('Enter');
  expect(await scene.calls('testSourceRates')).toEqual([[BLOOD_COUNT.id]]);
  await button(scene, 'WOMEN Women’s health check with thyroid and fertility hormones').click();
  await button(scene, 'Discard changes').last().click();
  await scene.getByRole('region', { name: 'Package card' }).getByText('4 tests').waitFor();
  // CBC is asked for twice, once for each package opened, since the costs already loaded aren't
  // carried over to the next one. With the four tests of WOMEN that makes five requests, sorted
  // because their order doesn't matter.
  expect((await scene.calls('testSourceRates')).flat().sort()).toEqual(
    [BLOOD_COUNT.id, BLOOD_COUNT.id, HAEMOGLOBIN.id, FSH.id, OLD_TEST.id].sort(),
  );
});

test('a package whose tests have no recorded cost shows neither a cost nor a margin', async () => {
  const scene = await openScene('catalog/packages/Packages', { held: ['testSourceRates'] });
  await scene.answer('testSourceRates', []);
  const figures = scene.getByRole('group', { name: 'Figures' });
  // Missing costs add up to 0, which would make the whole price look like margin, so both figures
  // show a dash instead.
  await expect.poll(() => figures.innerText()).toMatch(/Cost · out\s+—\s+1 test\s+Margin today\s+—/);
});

test('a package with a test whose cost can’t be read shows neither a cost nor a margin, and says why', async () => {
  const scene = await openScene('catalog/packages/Packages', { held: ['testSourceRates'] });
  await adding(scene).fill('hb');
  await adding(scene).press('Enter');
  // One cost is known and the other fails. A total of 12,000 paise would be too low, so no total
  // is shown.
  await scene.answer('testSourceRates', [rateLine(BLOOD_COUNT.id, 12_000)]);
  await scene.refuse('testSourceRates', 'OFFLINE');
  await scene.getByText('1 cost could not be read').waitFor();
  const figures = scene.getByRole('group', { name: 'Figures' });
  expect(await figures.innerText()).toMatch(/Cost · out\s+—\s+2 tests\s+Margin today\s+—/);
});

test('after a lost response, a retry saves the new package’s later changes and doesn’t make a second one', async () => {
  const scene = await openScene('catalog/packages/Packages');
  await button(scene, 'New package').click();
  await scene.keyboard.type('Fever');
  await box(scene, 'Price (₹)').fill('700');
  await adding(scene).fill('cbc');
  await adding(scene).press('Enter');
  await scene.loseAnswer('savePackage');
  await button(scene, 'Save').click();
  await scene.getByText('The server had a problem. Try again shortly.').waitFor();
  await box(scene, 'Short code').fill('FEV');
  await button(scene, 'Save').click();
  await scene.getByRole('region', { name: 'Package card' }).getByText('FEV', { exact: true }).waitFor();
  // The first request did create the package on the server. The retry carries its id, so it
  // changes that package and adds the new short code.
  expect((await scene.calls('savePackage')).slice(1)).toMatchObject([[{ id: idOf(860), name: 'Fever', shortCode: 'FEV' }]]);
});
