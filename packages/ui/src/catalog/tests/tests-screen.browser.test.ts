/*
 * These browser tests drive the lab's catalog screen through its visible roles and labels, and
 * check both what the user sees and what is sent to the server. Each test opens its own scene, so
 * no page state passes from one test to the next. Server calls are steered by name: a held call
 * stays pending until the test answers or refuses it, a lost answer looks to the user like a
 * server problem, and the recorded calls show the arguments that were sent. A hold has to come
 * before the click that makes the request, and an answer after it. Amounts are typed in rupees but
 * sent in paise, so 450 becomes 45_000.
 */
import { expect, test } from 'vitest';
import {
  BLOOD_COUNT,
  catalogTest,
  FSH,
  HAEMOGLOBIN,
  OFFERS,
  OLD_TEST,
  parameter,
  rule,
  UPDATE,
} from '../../../page/made-up-catalog.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { ANALYSER } from '../../../page/made-up-sources.ts';
import { lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * Tests that need a request held while the page loads, or a fake clock, call openScene directly,
 * because these options have to be set before the page starts.
 */
const open = (scene: string) => openScene(`catalog/tests/${scene}`);
/**
 * Exact names matter here: without them "Save" would also find "Save rules", and "Copy rules"
 * would also find "Copy rules of 3 parameters".
 */
const button = (scene: SceneWindow, name: string | RegExp) => scene.getByRole('button', { name, exact: true });
/**
 * The exact match keeps "Name" apart from "Test name", and "Code" apart from "Short code".
 */
const box = (scene: SceneWindow, name: string) => scene.getByRole('textbox', { name, exact: true });
/**
 * Reads the heading once, as soon as it exists. Where a test is still about to open, the caller
 * has to poll this, or it may get the name of the test that was open before.
 */
const title = (scene: SceneWindow) => scene.getByRole('region', { name: 'Test card' }).locator('.font-title').innerText();

/**
 * Builds a server copy of haemoglobin in which every parameter has the same given rules. That fits
 * this fixture, whose saves below contain a single parameter. The spreads make new objects, so the
 * shared fixture stays unchanged for the other tests.
 */
const withRules = (rules: (typeof HAEMOGLOBIN.content.parameters)[number]['rules']) => ({
  ...HAEMOGLOBIN,
  content: { ...HAEMOGLOBIN.content, parameters: HAEMOGLOBIN.content.parameters.map(one => ({ ...one, rules })) },
});

// Follows one form through a search, a slow save and an attempt to leave. The save carries the
// price 450, but by the time its answer arrives the form already says 460 and has another
// container, and both must survive the answer.
test('a test with unsaved changes stays open during a search, and text typed during a save stays in the form', async () => {
  const scene = await open('Tests');
  await scene.getByRole('tab', { name: 'Details' }).click();
  await box(scene, 'Price (₹)').fill('450');
  await scene.getByRole('searchbox', { name: 'Search tests' }).fill('fsh');
  expect(await title(scene)).toBe('Complete blood count');
  await scene.hold('saveCatalogTest');
  await box(scene, 'Price (₹)').press('Enter');
  // The second Enter arrives while the first save is still pending. It must not send another
  // request, which the list of calls below confirms by having exactly one entry.
  await box(scene, 'Price (₹)').press('Enter');
  await box(scene, 'Container').fill('Purple top');
  await box(scene, 'Price (₹)').fill('460');
  // The answer leaves out these three fields, so the screen has to apply a saved test that is less
  // complete than the one it loaded.
  const { masterContent: _, outsourced: __, defaultSourceName: ___, ...answered } = BLOOD_COUNT;
  await scene.answer('saveCatalogTest', { saved: true, test: { ...answered, pricePaise: 45_000 } });
  expect((await scene.calls('saveCatalogTest')).map(([id, , pricePaise]) => [id, pricePaise])).toEqual([
    [BLOOD_COUNT.id, 45_000],
  ]);
  expect([await box(scene, 'Price (₹)').inputValue(), await box(scene, 'Container').inputValue()]).toEqual(['460', 'Purple top']);
  // The answer differs from the form only because the user went on typing. It must be taken
  // neither for another person's change nor for a sign that everything is saved, so "Saved." is
  // absent too.
  expect(await scene.getByText('Someone else').count()).toBe(0);
  expect(await scene.getByText('Saved.', { exact: true }).count()).toBe(0);
  await button(scene, 'FSH Follicle stimulating hormone').click();
  await scene.getByRole('dialog', { name: 'Leave without saving?' }).waitFor();
  // Enter in this dialog must not discard anything. The next step depends on that, since it still
  // has to find the button "Discard changes".
  await scene.keyboard.press('Enter');
  await button(scene, 'Discard changes').click();
  expect(await box(scene, 'Container').inputValue()).toBe('EDTA tube');
});

test('a turnaround of 120 minutes is refused, and not shortened to 12', async () => {
  const scene = await open('Details');
  await box(scene, 'Minutes').fill('');
  // Typing key by key is what would reveal a length limit on the field: with room for two
  // characters, 120 would end up as 12, a valid number of minutes. Filling the field in one go
  // could bypass such a limit.
  await box(scene, 'Minutes').pressSequentially('120');
  await box(scene, 'Minutes').press('Enter');
  // Waiting for the message first gives the empty list of calls its meaning. Checked straight
  // after Enter, the list could be empty merely because nothing had happened yet.
  await scene.getByText('Turnaround is whole hours and minutes (0 to 59)').waitFor();
  expect(await scene.calls('saveCatalogTest')).toEqual([]);
});

// A click on another test during a save is remembered and carried out when the save succeeds. A
// refused save cancels it, so the first half ends on the same test and the second half has to
// click again.
test('another test opens after the current save has finished, unless that save fails', async () => {
  const scene = await open('Details');
  const price = box(scene, 'Price (₹)');
  await price.fill('450');
  await scene.hold('saveCatalogTest');
  await price.press('Enter');
  await button(scene, 'FSH Follicle stimulating hormone').click();
  // This price is meant for the next test, which isn't open yet. So it must not change the current one.
  await price.focus();
  await scene.keyboard.type('700');
  // The typed 700 has gone nowhere: no dialog is open and the price is still 450. The field can
  // have the focus and yet take no keys while the other test is waiting to open.
  expect([await scene.getByRole('dialog').count(), await price.inputValue()]).toEqual([0, '450']);
  await scene.refuse('saveCatalogTest', 'FORBIDDEN');
  // Escape makes the form accept input again after the failed change of test. The next test shows
  // that without it the keys are still ignored.
  await scene.keyboard.press('Escape');
  await price.fill('460');
  await price.press('Enter');
  await button(scene, 'FSH Follicle stimulating hormone').click();
  await scene.answer('saveCatalogTest', { saved: true, test: { ...BLOOD_COUNT, pricePaise: 46_000 } });
  // The title is polled because the other test opens only after the answer has been processed.
  await expect.poll(() => title(scene)).toBe('Follicle stimulating hormone');
});

// Here the price is typed after the refusal, not during the save. The user may still believe that
// the other test has opened, so keys stay blocked until Escape shows that the message was noticed.
test('if another test can’t open because a save failed, a price typed for it doesn’t change the current test', async () => {
  const scene = await open('Details');
  const price = box(scene, 'Price (₹)');
  await price.fill('450');
  await scene.hold('saveCatalogTest');
  await price.press('Enter');
  await button(scene, 'FSH Follicle stimulating hormone').click();
  await scene.refuse('saveCatalogTest', 'FORBIDDEN');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  await price.focus();
  await scene.keyboard.type('700');
  await scene.keyboard.press('Enter');
  // Both keys are covered: 700 did not reach the field, and Enter did not repeat the refused save,
  // so there is still one call.
  expect([await price.inputValue(), (await scene.calls('saveCatalogTest')).length]).toEqual(['450', 1]);
  await scene.keyboard.press('Escape');
  // One digit is enough to show that the form works again. It is added to the end of 450, giving
  // 4500, so the field has kept its focus and its text as well.
  await scene.keyboard.type('0');
  expect(await price.inputValue()).toBe('4500');
});

// Each row gives how the save ends, then the name and the words that the open dialog must have
// afterwards. After a refusal there are still changes to lose, but after a success there are none,
// so the question differs.
test.each([
  ['refused', 'Leave without saving?', 'You have changes that are not saved.'],
  ['saved', 'Leave now?', 'Saving has ended.'],
])(
  'if a price is %s while a dialog asks whether to leave, the dialog no longer says that it is being saved',
  async (end, title, words) => {
    const scene = await open('Details');
    await box(scene, 'Price (₹)').fill('450');
    await scene.hold('saveCatalogTest');
    await scene.keyboard.press('Enter');
    await button(scene, 'FSH Follicle stimulating hormone').click();
    // The dialog has to be open and say "Still saving." before the save ends. Otherwise the test
    // would only check a dialog opened afterwards, and not one that changes its text while it is
    // being read.
    await scene.getByRole('dialog', { name: 'Leave before it is saved?' }).getByText('Still saving.').waitFor();
    if (end === 'refused') await scene.refuse('saveCatalogTest', 'FORBIDDEN');
    else await scene.answer('saveCatalogTest', { saved: true, test: { ...BLOOD_COUNT, pricePaise: 45_000 } });
    await scene.getByRole('dialog', { name: title }).getByText(words).waitFor();
  },
);

// Saving first reads the test from the server again and then sends the user's changes on top of
// it. Sending the form as it was loaded would put the old rules back over the new ones.
test('saving a new price keeps the reference range that someone else has set meanwhile', async () => {
  const scene = await open('HaemoglobinDetails');
  await box(scene, 'Price (₹)').fill('160');
  const newer = rule(699, { sex: 'male', low: 13.5, high: 17.5 });
  // Holding this read lets the test slip in a change that the page has not seen. The answer
  // carries a rule for men of 13.5 to 17.5, and the save must contain it together with the typed
  // price, 16_000 paise.
  await scene.hold('getCatalogTest');
  await button(scene, 'Save').click();
  await scene.answer('getCatalogTest', withRules([newer]));
  await scene.getByText('Saved.', { exact: true }).waitFor();
  expect(await scene.calls('saveCatalogTest')).toMatchObject([
    [HAEMOGLOBIN.id, { parameters: [{ rules: [{ id: newer.id, low: 13.5, high: 17.5 }] }] }, 16_000],
  ]);
});

// Limits for g/dL are wrong by a factor of ten in g/L, so a new unit may not keep them in force.
// The first save only warns, the second sends the rules as assumed, and saving them in the rules
// dialog counts as checking them.
test('after a change to another unit, the rules are suggestions until someone has checked them', async () => {
  const scene = await open('Haemoglobin');
  const card = scene.getByRole('region', { name: 'HB · Haemoglobin', exact: true });
  const suggestions = card.getByText('Suggestion', { exact: true });
  await box(scene, 'Unit').fill('g/L');
  // A double click must not pass for a confirmation. Its second click comes before anyone can have
  // read the warning, so there is still no save after it.
  await button(scene, 'Save').dblclick();
  await scene.getByText(/^New unit: HB \(g\/dL → g\/L\)\..* check texts, notes and formulas, then save again\./).waitFor();
  await lookUp(scene);
  expect(await scene.calls('saveCatalogTest')).toEqual([]);
  await button(scene, 'Save').click();
  await expect.poll(() => suggestions.count()).toBe(3);
  // The empty ids show that the three rules are sent as new ones and not as changes to the
  // verified rules. The price goes along unchanged at 42_000.
  expect(await scene.calls('saveCatalogTest')).toMatchObject([
    [HAEMOGLOBIN.id, { parameters: [{ rules: Array(3).fill({ id: '', assumed: true }) }] }, 42_000],
  ]);

  await button(scene, 'Edit HB rules').click();
  await scene.getByText('Rules marked Assumed may be for another unit or method.').waitFor();
  // Nothing was edited in the dialog. Saving the rules as they stand is enough to turn all three
  // suggestions into checked rules.
  await button(scene, 'Save rules').click();
  await expect.poll(() => suggestions.count()).toBe(0);
});

test('if an earlier version kept rules active for the old unit, a warning stays until someone has saved them', async () => {
  const scene = await open('RulesForOldUnit');
  // The pattern covers two different texts, so the count of 2 means one of each or two of a kind,
  // and the final 0 means that neither is left.
  const warnings = scene.getByText(/^(Check rules|Rules marked Assumed may still be for the old unit)/);
  await expect.poll(() => warnings.count()).toBe(2);
  // Saving the test itself goes through on the first click here, but it doesn't count as a check
  // of the rules. Both warnings therefore have to survive it.
  await box(scene, 'Unit').fill('gm%');
  await button(scene, 'Save').click();
  await scene.getByText('Saved.', { exact: true }).waitFor();
  expect(await warnings.count()).toBe(2);
  await button(scene, 'Edit UREA rules').click();
  await button(scene, 'Save rules').click();
  await expect.poll(() => warnings.count()).toBe(0);
});

// "gm/dL" and "g/dL" are the same unit, so one click on Save is enough. The rules keep their ids
// and are not marked as assumed, in contrast to the change to g/L above.
test('a unit that is only spelled differently keeps its rules and notes', async () => {
  const scene = await open('Haemoglobin');
  await box(scene, 'Unit').fill('gm/dL');
  await button(scene, 'Save').click();
  await scene.getByText('Saved.', { exact: true }).waitFor();
  const { rules } = HAEMOGLOBIN.content.parameters[0] ?? {};
  expect(await scene.calls('saveCatalogTest')).toMatchObject([
    [HAEMOGLOBIN.id, { parameters: [{ unit: 'gm/dL', rules: rules?.map(({ id }) => ({ id, assumed: false })) }] }, 42_000],
  ]);
});

// The form sends only what the user changed and takes the rest from the fresh copy. The container
// is the user's. The price of 19_900, the 45 minutes and the unit g/L come from the server,
// although the form was loaded with other values.
test('fields that were not changed are saved with the server’s current values', async () => {
  const scene = await open('HaemoglobinDetails');
  await box(scene, 'Container').fill('Red top');
  await scene.hold('getCatalogTest');
  await button(scene, 'Save').click();
  const { content } = HAEMOGLOBIN;
  const parameters = content.parameters.map(one => ({ ...one, unit: 'g/L' }));
  const theirs = { ...content, sloMinutes: 45, parameters };
  await scene.answer('getCatalogTest', { ...HAEMOGLOBIN, pricePaise: 19_900, content: theirs });
  // No second click is needed, because the two sets of changes don't touch the same field. The
  // save follows the answer on its own, so the test polls for it.
  await expect
    .poll(() => scene.calls('saveCatalogTest'))
    .toMatchObject([[HAEMOGLOBIN.id, { container: 'Red top', sloMinutes: 45, parameters: [{ unit: 'g/L' }] }, 19_900]]);
});

// The first save reached the server, but the page was told of a problem. On the second try the
// server's copy therefore differs from the one loaded at first, and the page has to recognise the
// difference as its own work.
test('after a lost response, the user’s own save isn’t reported as someone else’s change', async () => {
  const scene = await open('HaemoglobinDetails');
  await box(scene, 'Price (₹)').fill('160');
  // The space at the end makes the typed text differ from a trimmed copy of it. A comparison of
  // the raw texts would then see a foreign change where there is none.
  await box(scene, 'Container').fill('Red top ');
  await scene.loseAnswer('saveCatalogTest');
  await button(scene, 'Save').click();
  await scene.getByText('The server had a problem. Try again shortly.').waitFor();
  await button(scene, 'Save').click();
  // If the user's own values were taken for someone else's, this second save would stop with a
  // warning and "Saved." would not appear.
  await scene.getByText('Saved.', { exact: true }).waitFor();
});

// Only the price was changed on both sides. The first click on Save shows the other value and
// sends nothing, and the second click, after the same value has been read again, overwrites it.
test('if someone else has changed the same field, their value is shown before it is overwritten', async () => {
  const scene = await open('HaemoglobinDetails');
  await box(scene, 'Price (₹)').fill('160');
  await box(scene, 'Container').fill('Red top');
  await scene.hold('getCatalogTest');
  await button(scene, 'Save').click();
  const theirs = { ...HAEMOGLOBIN, pricePaise: 19_900, content: { ...HAEMOGLOBIN.content, sloMinutes: 45 } };
  await scene.answer('getCatalogTest', theirs);
  // The server's 19_900 paise are shown as 199.00. The 45 minutes are not listed, because the user
  // didn't touch that field and so would overwrite nothing.
  await scene.getByText(/Someone else changed the same fields.* Now: Price \(₹\): 199\.00\. /).waitFor();
  expect(await scene.calls('saveCatalogTest')).toEqual([]);
  await button(scene, 'Save').click();
  // The second click reads the test again. This answer repeats the values that the user has just
  // been shown, so the save goes ahead. The typed price wins, while the 45 minutes are kept.
  await scene.answer('getCatalogTest', theirs);
  await expect
    .poll(() => scene.calls('saveCatalogTest'))
    .toMatchObject([[HAEMOGLOBIN.id, { container: 'Red top', sloMinutes: 45 }, 16_000]]);
});

// Parameters are matched by their code and not by their place in the list. In the server's copy a
// new one comes first, so A moves from index 0 to 1. Matching by place would put the typed method
// on NEW.
test('changing one parameter keeps the current units and rules of the others', async () => {
  const scene = await open('Copying');
  await box(scene, 'Method').fill('Impedance');
  await scene.hold('getCatalogTest');
  await button(scene, 'Save').click();
  const theirs = [
    parameter('NEW', 'New count', { order: 3 }),
    parameter('A', 'Count A', { order: 0, rules: [rule(650)] }),
    parameter('B', 'Count B', { unit: 'g/L', rules: [rule(651, { low: 130, high: 170 })] }),
  ];
  await scene.answer('getCatalogTest', catalogTest(571, 'FROM', 'Full panel', theirs));
  await scene.getByText('Saved.', { exact: true }).waitFor();
  // Only A gets the method. B keeps the unit and limits that the server has now, and NEW is not
  // dropped although the form never contained it.
  const parameters = [
    { code: 'NEW' },
    { code: 'A', method: 'Impedance', rules: [{ low: 4 }] },
    { code: 'B', method: '', unit: 'g/L', rules: [{ low: 130, high: 170 }] },
  ];
  expect(await scene.calls('saveCatalogTest')).toMatchObject([[idOf(571), { parameters }, 42_000]]);
  // The parameter now has another position in the list, but is still open.
  expect([await box(scene, 'Code').inputValue(), await box(scene, 'Method').inputValue()]).toEqual(['A', 'Impedance']);
});

// The short code is edited under Details, but the save is started from Parameters, where that
// field is not on view. The refusal must still lead to a message that the user can see.
test('the error about a short code is shown under its field, even if the test was saved from another view', async () => {
  const scene = await open('HaemoglobinDetails');
  await box(scene, 'Short code').fill('CBC');
  await scene.getByRole('tab', { name: 'Parameters' }).click();
  await scene.hold('saveCatalogTest');
  await button(scene, 'Save').click();
  await scene.refuse('saveCatalogTest', 'SHORT_CODE_TAKEN');
  await scene.getByText('Another test or package already uses this short code. Choose another.').waitFor();
});

test('ranges that are not in force are marked beside the test and in its table until they are saved', async () => {
  const scene = await open('RangesNotInForce');
  const row = scene.getByRole('table', { name: 'Parameters' }).getByRole('row', { name: /Sedimentation/ });
  // The pattern ignores case, so it finds the two labels and also the "Not active" in the table
  // row. The count of 0 at the end therefore covers all of these places.
  const words = scene.getByText(/not active/i);
  // The first text is in the list, the second beside the name of the open test.
  await expect.poll(() => words.allInnerTexts()).toEqual(['Ranges not active', 'Ranges not active']);
  // Pressing Enter on the label leads to the table, and the focus moves with it to "Parameters". A
  // keyboard user isn't left on a button in another part of the screen.
  await button(scene, 'Ranges not active').press('Enter');
  expect(await row.innerText()).toContain('M ≤ 15 · F ≤ 20\nNot active');
  expect(await scene.evaluate(() => document.activeElement?.textContent)).toBe('Parameters');
  await button(scene, 'Edit ESR rules').click();
  // The rules are saved without an edit. That alone brings them into force and removes every mark.
  await button(scene, 'Save rules').click();
  await scene.getByText('ESR rules saved for Sedimentation rate.').waitFor();
  await expect.poll(() => words.count()).toBe(0);
});

test('a test without parameters shows a warning beside “Save”, since no results can be entered', async () => {
  const scene = await open('NoParameters');
  // The search is limited to the group around "Save", so the same words elsewhere on the screen
  // would not satisfy the test.
  const warning = scene.getByRole('group', { name: 'Save' }).getByText('This test needs a parameter that is not hidden');
  await warning.waitFor();
  await button(scene, 'Add a parameter').click();
  // The new parameter is neither filled in nor saved yet. The warning follows the form, not the
  // server.
  expect(await warning.count()).toBe(0);
});

test('ranges that are not printed show a warning until the reference text is filled in', async () => {
  const scene = await open('Haemoglobin');
  const warning = scene.getByText('These ranges will not print');
  await warning.waitFor();
  await box(scene, 'Reference text').fill('12 - 17');
  // Typing alone removes the warning, before any save, since it depends on the text now in the
  // form.
  expect(await warning.count()).toBe(0);
});

// Covers the rules dialog in order: a limit that can't be right, Enter in a field, a change by
// someone else, and a save that fails. Through all of it the typed limits must stay, and one
// confirmed save must send one request.
test('rules are sent only once, and overwrite someone else’s changes only after a warning', async () => {
  const scene = await open('Haemoglobin');
  await button(scene, 'Edit HB rules').click();
  // 135 is 13.5 without its point. It lies above the high limit of 17, so the rule is refused
  // before the server is asked.
  await box(scene, 'Rule 1 low').fill('135');
  await button(scene, 'Save rules').click();
  await scene.getByText('Rule 1: The low limit is above the high limit.').waitFor();
  await box(scene, 'Rule 1 low').fill('13.5');
  // Enter in a field must not save the rules, because half-finished rules would flag results.
  await scene.keyboard.press('Enter');
  expect(await scene.calls('saveRules')).toEqual([]);

  const [first, ...others] = HAEMOGLOBIN.content.parameters[0]?.rules ?? [];
  if (!first) throw new Error('Haemoglobin has no rule');
  // Only the high limit of the first rule differs: 16 on the server against 17 in the dialog. The
  // warning must quote the server's range, 13 to 16, so that the user knows what would be lost.
  const theirs = withRules([{ ...first, high: 16 }, ...others]);
  await scene.hold('getCatalogTest', 'saveRules');
  await button(scene, 'Save rules').click();
  await scene.answer('getCatalogTest', theirs);
  await scene.getByText(/Someone else changed these rules.*male, 18 years to no limit: 13 to 16;/).waitFor();
  expect(await scene.calls('saveRules')).toEqual([]);
  // The warning has been shown, so this click may overwrite. The double click checks that only one
  // save is sent, as the single entry in the final list shows.
  await button(scene, 'Save rules').dblclick();
  await scene.answer('getCatalogTest', theirs);
  await scene.refuse('saveRules', 'OFFLINE');
  await scene.getByText('The catalog needs a connection to the server. Check the connection and try again.').waitFor();
  expect(await box(scene, 'Rule 1 low').inputValue()).toBe('13.5');
  // The sent rule has the user's 13.5 and also the user's 17, so the other person's 16 is
  // overwritten. The two empty objects only require that the other two rules are sent as well,
  // whatever they contain.
  expect(await scene.calls('saveRules')).toMatchObject([[HAEMOGLOBIN.id, 'HB', [{ id: first.id, low: 13.5, high: 17 }, {}, {}]]]);
});

// Both saves reach the server and both answers are lost. Before the second one the server has
// 13.5, which differs from the rules loaded at first but is the user's own value and must cause no
// warning.
test('after a lost response, the user’s own rules aren’t reported as someone else’s, and are shown once the dialog closes', async () => {
  const scene = await open('Haemoglobin');
  await button(scene, 'Edit HB rules').click();
  await box(scene, 'Rule 1 low').fill('13.5');
  await scene.loseAnswer('saveRules');
  await button(scene, 'Save rules').click();
  await scene.getByText('The server had a problem. Try again shortly.').waitFor();
  await box(scene, 'Rule 1 low').fill('13.6');
  await scene.loseAnswer('saveRules');
  await button(scene, 'Save rules').click();
  await scene.getByText('The server had a problem. Try again shortly.').waitFor();
  // After "Cancel" the typed values are gone, so 13.6 in the table can't be left over from the
  // dialog. It has to be what the server stored.
  await button(scene, 'Cancel').click();
  // The table shows the rules that the server has saved, and not those loaded at first.
  await scene.getByRole('table', { name: 'HB rules' }).getByText('13.6 to 17').waitFor();
});

// The dialog saves the rules while the form still has an unsaved unit. The result must change the
// rules in the form's base and leave the typed g/L alone. A later save then has to send both,
// without treating the new rules as foreign.
test('a typed unit stays in the form when the rules are saved, and isn’t reported as someone else’s change', async () => {
  const scene = await open('Haemoglobin');
  await box(scene, 'Unit').fill('g/L');
  await button(scene, 'Edit HB rules').click();
  await box(scene, 'Rule 1 low').fill('13.5');
  await button(scene, 'Save rules').click();
  await scene.getByText(/^HB rules saved for Haemoglobin\..* Reference text on reports: HB none\.$/).waitFor();
  expect([await box(scene, 'Unit').inputValue(), await scene.getByText('Someone else').count()]).toEqual(['g/L', 0]);
  // The unit is still unsaved, so the first click on Save only warns about it, just as it does
  // when no rules were saved before.
  await button(scene, 'Save').click();
  await scene.getByText(/^New unit: HB/).waitFor();
  await lookUp(scene);
  await button(scene, 'Save').click();
  // The low limit of 13.5 came from the dialog and the unit from the form. One save with both
  // shows that neither step has undone the other.
  await expect
    .poll(() => scene.calls('saveCatalogTest'))
    .toMatchObject([[HAEMOGLOBIN.id, { parameters: [{ unit: 'g/L', rules: [{ low: 13.5 }, {}, {}] }] }, 42_000]]);
});

// The limit 13.5 was typed for g/dL. If the server's unit has become g/L, sending it would give
// the number another meaning, so the dialog names the new unit and sends nothing until the user
// clicks again.
test('limits typed for one unit aren’t saved under another, and an error is still shown after the dialog has closed', async () => {
  const scene = await open('Haemoglobin');
  await button(scene, 'Edit HB rules').click();
  await box(scene, 'Rule 1 low').fill('13.5');
  await scene.hold('getCatalogTest', 'saveRules');
  await button(scene, 'Save rules').click();
  const { content } = HAEMOGLOBIN;
  const theirs = {
    ...HAEMOGLOBIN,
    content: { ...content, parameters: content.parameters.map(one => ({ ...one, unit: 'g/L' })) },
  };
  await scene.answer('getCatalogTest', theirs);
  await scene.getByText(/Someone else changed these rules.* The unit now: g\/L\./).waitFor();
  expect(await scene.calls('saveRules')).toEqual([]);
  await button(scene, 'Save rules').click();
  // By the second click the parameter itself is gone, and the save is refused with NOT_FOUND. The
  // dialog has nothing left to edit and closes, so the message must appear outside it or it would
  // vanish too.
  await scene.answer('getCatalogTest', { ...theirs, content: { ...content, parameters: [] } });
  await scene.refuse('saveRules', 'NOT_FOUND');
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  await scene.getByText('That is no longer there. Someone may have changed it.').waitFor();
});

// Confirming an update would replace the typed container, so the user is asked first. "Keep
// editing" must send nothing. After "Discard changes" the reviews are read again, and only if they
// are unchanged is the confirmation sent.
test('confirming an update asks before typed text is discarded, and reports a newer master version', async () => {
  const scene = await open('Update');
  await scene.getByRole('tab', { name: 'Details' }).click();
  await box(scene, 'Container').fill('Red top');
  await scene.getByRole('tab', { name: 'Update' }).click();
  await button(scene, 'Confirm').click();
  await button(scene, 'Keep editing').click();
  expect(await scene.calls('confirmCatalogTestUpdateReview')).toEqual([]);
  await scene.hold('confirmCatalogTestUpdateReview', 'listCatalogTestUpdateReviews');
  await button(scene, 'Confirm').click();
  await scene.getByRole('dialog').getByRole('button', { name: 'Discard changes' }).click();
  // This answers the check before the confirmation. It is the same update as on screen, so the
  // confirmation is sent and can then be refused as stale.
  await scene.answer('listCatalogTestUpdateReviews', [UPDATE]);
  await scene.refuse('confirmCatalogTestUpdateReview', 'STALE_REVIEW');
  const stale = scene.getByText('A newer master version arrived, so the test was read again. Look over the update again.');
  // Before the reload has finished, the old review must not be presented as the newer one.
  expect(await stale.count()).toBe(0);
  // The second reading of the reviews brings the newer version. Only now may the screen say that
  // it arrived and show version 4 in place of 3.
  await scene.answer('listCatalogTestUpdateReviews', [{ ...UPDATE, toVersion: 4 }]);
  await stale.waitFor();
  await scene.getByText('Master version 2 to version 4.').waitFor();
  // The one confirmation sent was for version 3 with the choices that were on screen. The newer
  // version is not confirmed automatically, since nobody has looked at it yet.
  expect(await scene.calls('confirmCatalogTestUpdateReview')).toEqual([
    [HAEMOGLOBIN.id, 3, { sampleType: 'take', 'param:HB.rules': 'keep', 'param:HCT': 'take' }],
  ]);
});

test('a newer version of an update that cannot be loaded is not presented as loaded', async () => {
  const scene = await open('Update');
  await scene.getByRole('tab', { name: 'Update' }).click();
  // The list of tests is held because reloading after a stale review reads it too. Refusing it
  // makes the reload fail after the server has already announced a newer version.
  await scene.hold('confirmCatalogTestUpdateReview', 'listCatalogTests');
  await button(scene, 'Confirm').click();
  await scene.refuse('confirmCatalogTestUpdateReview', 'STALE_REVIEW');
  await scene.refuse('listCatalogTests', 'OFFLINE');
  await scene.getByText('A newer master version arrived, but it could not be loaded. Nothing is saved. Try again.').waitFor();
});

test('an update keeps values that this user or another one has saved since it was shown', async () => {
  const scene = await open('Update');
  // Returns the update as the server would give it after the named paths were saved by hand: their
  // default changes to "keep", and the other items stay as they are in the fixture.
  const saved = (...paths: string[]) => [
    {
      ...UPDATE,
      items: UPDATE.items.map(item => (paths.includes(item.path) ? { ...item, defaultChoice: 'keep' as const } : item)),
    },
  ];
  await scene.getByRole('tab', { name: 'Details' }).click();
  await box(scene, 'Sample type').fill('Capillary blood');
  await scene.hold('listCatalogTestUpdateReviews');
  await button(scene, 'Save').click();
  // Saving the form causes the reviews to be read again. The sample type that the user has just
  // saved now defaults to "keep", so confirming doesn't replace it with the master's value.
  await scene.answer('listCatalogTestUpdateReviews', saved('sampleType'));
  await scene.getByRole('tab', { name: 'Update' }).click();
  // The last report says that there is no draft, so this confirmation will not ask about
  // discarding changes.
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([false]);
  await button(scene, 'Confirm').click();
  const theirs = saved('sampleType', 'param:HCT');
  // Since the update was shown, someone has also saved HCT. Its default has changed from "take" to
  // "keep", so the user must see this before anything is sent.
  await scene.answer('listCatalogTestUpdateReviews', theirs);
  await scene.getByText('Someone changed this test, so nothing is saved yet.').waitFor();
  expect(await scene.calls('confirmCatalogTestUpdateReview')).toEqual([]);
  await button(scene, 'Confirm').click();
  await scene.answer('listCatalogTestUpdateReviews', theirs);
  // The second click finds the same reviews as the first and goes ahead. HCT would have been sent
  // as "take" if the choices on screen had not followed the server.
  await expect
    .poll(() => scene.calls('confirmCatalogTestUpdateReview'))
    .toEqual([[HAEMOGLOBIN.id, 3, { sampleType: 'keep', 'param:HB.rules': 'keep', 'param:HCT': 'keep' }]]);
});

test('a parameter’s new unit is taken together with its limits, or both are kept', async () => {
  // The reviews have to be held before the page opens, because it asks for them while loading.
  const scene = await openScene('catalog/tests/Update', { held: ['listCatalogTestUpdateReviews'], asShipped: true });
  // The lab's value equals the master's earlier value in each item, so the lab has not departed
  // from the master. The default is passed in, which allows combinations that don't belong
  // together.
  const change = (field: string, labValue: unknown, masterAfter: unknown, defaultChoice: 'keep' | 'take') =>
    ({ path: `param:HB.${field}`, kind: 'changed', masterBefore: labValue, masterAfter, labValue, defaultChoice }) as const;
  // The defaults contradict each other: the text "130 to 170" would be taken while the unit stays
  // g/dL. Unit, rules and reference text have to agree, but the method doesn't depend on the unit.
  const items = [
    change('unit', 'g/dL', 'g/L', 'keep'),
    change('method', '', 'Photometry', 'take'),
    change('rules', [rule(1, { low: 13, high: 17 })], [rule(2, { low: 130, high: 170 })], 'keep'),
    change('referenceText', '13 to 17', '130 to 170', 'take'),
  ];
  const review = { ...UPDATE, items };
  await scene.answer('listCatalogTestUpdateReviews', [review]);
  // One round of confirming: the reviews are read again unchanged, and the confirmation is then
  // refused. The refusal leaves the update open, so that the same screen can be confirmed a second
  // time with another choice.
  const confirm = async () => {
    await button(scene, 'Confirm').click();
    await scene.answer('listCatalogTestUpdateReviews', [review]);
    await scene.refuse('confirmCatalogTestUpdateReview', 'FORBIDDEN');
  };
  await scene.hold('confirmCatalogTestUpdateReview');
  // Bringing the choices into line when the update loads is not an edit by the user, so it must
  // not be reported as a draft.
  expect((await scene.calls('reportDraft')).flat()).not.toContain(true);
  await confirm();
  await scene.getByRole('group', { name: 'HB · Reference rules', exact: true }).getByLabel('Take the master’s').check();
  await confirm();
  // The third argument maps paths to choices. Its values come in the order in which the keys were
  // added, here unit, method, rules and reference text.
  const sent = (await scene.calls('confirmCatalogTestUpdateReview')).map(([, , choices]) => Object.values(choices as object));
  // In the first round the unit is kept, so the reference text is kept too despite its default of
  // "take", and only the method is taken. In the second round, taking the rules brings the unit
  // and the text with them.
  expect(sent).toEqual([
    ['keep', 'take', 'keep', 'keep'],
    ['take', 'take', 'take', 'take'],
  ]);
});

// The confirmation belongs to haemoglobin, but its answer arrives when the blood count is open and
// has typed text. Applying the answer to whichever form is open would lose that text or show the
// wrong test.
test('an update that is confirmed late doesn’t change the form of a test opened meanwhile', async () => {
  const scene = await open('Update');
  await scene.hold('confirmCatalogTestUpdateReview');
  await button(scene, 'Confirm').click();
  await button(scene, 'CBC Complete blood count').click();
  await scene.getByRole('dialog', { name: 'Leave before it is saved?' }).getByRole('button', { name: 'Leave' }).click();
  await scene.getByRole('tab', { name: 'Details' }).click();
  await box(scene, 'Container').fill('Red top');
  // This hold is set only after the blood count has opened, so that the reading of the reviews
  // after the late answer is also under the test's control.
  await scene.hold('listCatalogTestUpdateReviews');
  await scene.answer('confirmCatalogTestUpdateReview', HAEMOGLOBIN);
  await scene.answer('listCatalogTestUpdateReviews', []);
  expect([await title(scene), await box(scene, 'Container').inputValue()]).toEqual(['Complete blood count', 'Red top']);
});

// Copying saves one parameter at a time and stops at the first failure. A is stored, B is refused
// and C is not tried, which is why the message names B and C as not saved.
test('if copying rules fails halfway, the dialog lists what was copied, and a retry copies only the rest', async () => {
  const scene = await open('Copying');
  await button(scene, 'Copy rules to…').click();
  await scene.getByLabel('Copy to').selectOption({ label: 'TO · Empty panel' });
  await button(scene, 'Copy rules of 3 parameters').click();
  await scene
    .getByText('Copied A; B, C not saved. Two verified rules overlap for the same sex and age. Change one of them.')
    .waitFor();
  // The number on the button has gone from 3 to 2, because A is no longer part of the work.
  await button(scene, 'Copy rules of 2 parameters').click();
  await scene
    .getByText(/^Copied the rules of B, C to Empty panel\. They flag results.* Reference text on reports:.* B none; C none\.$/)
    .waitFor();
  // B appears twice, once refused and once accepted. A appears once, so the retry has not written
  // it again.
  expect((await scene.calls('saveRules')).map(([, code]) => code)).toEqual(['A', 'B', 'B', 'C']);
});

const count = (code: string, change = {}) => parameter(code, `Count ${code}`, change);
/**
 * The source test of the copying scene as the server has it at first, with one rule for each
 * parameter. The tests below use it for an unchanged source, or replace single parameters of it.
 */
const FULL_PANEL = catalogTest(
  571,
  'FROM',
  'Full panel',
  ['A', 'B', 'C'].map(code => count(code, { rules: [rule(650)] })),
);

// The dialog has loaded both tests already, but reads them again when the button is clicked. The
// rules that are sent must come from this reading, or an outdated limit could be copied.
test('copying uses the rules that the source test has on the server now', async () => {
  const scene = await open('Copying');
  await button(scene, 'Copy rules to…').click();
  await scene.getByLabel('Copy to').selectOption({ label: 'TO · Empty panel' });
  await scene.hold('getCatalogTest');
  await button(scene, 'Copy rules of 3 parameters').click();
  const raised = [count('A', { rules: [rule(650, { high: 12 })] }), ...FULL_PANEL.content.parameters.slice(1)];
  // Two reads are waiting, and they are answered in order: the source first, here with a raised
  // limit of 12 for A, and then the target, which still has no rules.
  await scene.answer('getCatalogTest', catalogTest(571, 'FROM', 'Full panel', raised));
  await scene.answer(
    'getCatalogTest',
    catalogTest(
      572,
      'TO',
      'Empty panel',
      ['A', 'B', 'C'].map(code => count(code)),
    ),
  );
  // The 12 sent for A shows that the fresh rules were used. The list ends with B because this
  // scene refuses the first save for B, as in the test before, and copying then stops.
  await expect
    .poll(() => scene.calls('saveRules'))
    .toMatchObject([
      [idOf(572), 'A', [{ high: 12 }]],
      [idOf(572), 'B', {}],
    ]);
});

test('no rules can be copied to a test that loads after another choice was made', async () => {
  const scene = await open('Copying');
  await button(scene, 'Copy rules to…').click();
  await scene.hold('getCatalogTest');
  // The second choice is made while the test for the first one is still loading. The late answer
  // must not bring the abandoned target back.
  for (const label of ['TO · Empty panel', 'Choose a test']) await scene.getByLabel('Copy to').selectOption({ label });
  await scene.answer('getCatalogTest', catalogTest(572, 'TO', 'Empty panel', [count('A')]));
  // No target is chosen, so the button names no number of parameters and can't be used.
  expect(await button(scene, 'Copy rules').isDisabled()).toBe(true);
});

test('rules that someone else has added to the other test are not overwritten by copying', async () => {
  const scene = await open('Copying');
  await button(scene, 'Copy rules to…').click();
  await scene.getByLabel('Copy to').selectOption({ label: 'TO · Empty panel' });
  await scene.hold('getCatalogTest');
  await button(scene, 'Copy rules of 3 parameters').click();
  // A has a rule on the target now, while B and C are still empty. Only empty parameters may be
  // filled, so the offer shrinks from 3 to 2.
  const parameters = ['A', 'B', 'C'].map(code => count(code, { rules: code === 'A' ? [rule(700)] : [] }));
  await scene.answer('getCatalogTest', FULL_PANEL);
  await scene.answer('getCatalogTest', catalogTest(572, 'TO', 'Empty panel', parameters));
  // Nothing is sent at this point, not even for B and C. The user agreed to copy three parameters
  // and has to confirm the smaller number with another click.
  await scene.getByText('Someone changed one of these tests, so nothing is copied yet.').waitFor();
  await button(scene, 'Copy rules of 2 parameters').waitFor();
  expect(await scene.calls('saveRules')).toEqual([]);
});

test('a value that isn’t a number shows a warning that it counts as 0', async () => {
  const scene = await open('Haemoglobin');
  // A decimal comma is a likely typing habit, and 7,5 would count as 0. The warning shows the form
  // that works, and it disappears once 7.5 is typed.
  await box(scene, 'Value').fill('7,5');
  const words = scene.getByText('This is not a number, so it counts as 0. Type it like 7.5.');
  await words.waitFor();
  // Clicking the row of the open parameter again must not reset its form.
  await scene.getByRole('row', { name: 'HB · Haemoglobin' }).click();
  expect([await words.count(), await box(scene, 'Value').inputValue()]).toEqual([1, '7,5']);
  await box(scene, 'Value').fill('7.5');
  expect(await scene.getByText(/counts as 0/).count()).toBe(0);
});

// The open parameter can't be found by the code in the form alone: that code changes from A to A2
// and back again. Discarding must restore the text without closing the parameter.
test('a parameter stays open when the change of its code is discarded', async () => {
  const scene = await open('Copying');
  await box(scene, 'Code').fill('A2');
  await button(scene, 'Discard changes').click();
  expect(await box(scene, 'Code').inputValue()).toBe('A');
});

test('a normal option keeps its tick after a corrected typing error, and a message says when a tick is lost', async () => {
  const scene = await open('Haemoglobin');
  await scene.getByLabel('Result type').selectOption({ label: 'Choice' });
  const options = box(scene, 'Options (one on each line)');
  await options.fill('Non-reactive\nReactive');
  await scene.getByLabel('Non-reactive', { exact: true }).check();
  await options.press('Control+Home');
  // These keys take the first line through several states: "nNon-reactive", back to
  // "Non-reactive", then split into "N" and "on-reactive", and joined again. In between, the
  // ticked option doesn't exist, yet its tick must return once the text is the same as before.
  for (const key of ['n', 'Backspace', 'ArrowRight', 'Enter', 'Backspace']) await scene.keyboard.press(key);
  await scene.getByRole('checkbox', { name: 'Non-reactive', checked: true }).waitFor();
  // The caret stands after the N, so this x makes the option "Nxon-reactive". This time the text
  // is not restored. The new option starts without a tick, and the message names the one that was
  // lost.
  await scene.keyboard.press('x');
  await scene.getByRole('checkbox', { name: 'Nxon-reactive', checked: false }).waitFor();
  await scene.getByText('Changed or removed, so no longer ticked: Non-reactive').waitFor();
  // Ticking any option settles the matter, so the message about the lost tick goes away.
  await scene.getByLabel('Nxon-reactive').check();
  expect(await scene.getByText('no longer ticked').count()).toBe(0);
});

test('the lab’s equipment is loaded once the connection is back, even if the first request failed', async () => {
  // The list has to be held from the start, because the page asks for it while loading and the
  // refusal must hit that first request.
  const scene = await openScene('catalog/tests/WhereItRuns', { held: ['listCatalogTests'], asShipped: true });
  await scene.refuse('listCatalogTests', 'OFFLINE');
  // Without a connection this request would fail too.
  expect(await scene.calls('listEquipment')).toEqual([]);
  await button(scene, 'Try again').click();
  await scene.answer('listCatalogTests', []);
  await button(scene, '+ Add source').click();
  // The option can only be chosen once the equipment has been loaded, so this step shows that the
  // request was made after the retry.
  await scene.getByLabel('Equipment or outlab').selectOption({ label: ANALYSER.name });
});

// Moving the default to the cell counter takes the test out of the filter "Outlab 1", which leaves
// the list empty. The open test must not depend on being in the list.
test('a test stays open after it was moved to another source and has left the filtered list', async () => {
  const scene = await open('Tests');
  await button(scene, 'Outlab 1').click();
  await scene.getByRole('tab', { name: 'Where it runs' }).click();
  await button(scene, '+ Add source').click();
  await box(scene, 'Cost (₹)').fill('100');
  await box(scene, 'Cost (₹)').press('Enter');
  await button(scene, 'Make Cell counter the default').click();
  await scene.getByText('None of your tests match.').waitFor();
  expect(await title(scene)).toBe('Follicle stimulating hormone');
});

test('a test in a package is deactivated only after the user has seen which package, and other tests can be restored', async () => {
  const scene = await open('Tests');
  await button(scene, 'Deactivate').click();
  await scene.getByRole('dialog').getByText('Basic health check (BASIC)').waitFor();
  // Enter must not confirm the deactivation, since the test is part of a package. The empty list
  // of calls shows that reading the warning has changed nothing.
  await scene.keyboard.press('Enter');
  expect(await scene.calls('setTestActive')).toEqual([]);
  await button(scene, 'FSH Follicle stimulating hormone').click();
  // This test is in no package, so no dialog comes up. The double click must send one deactivation
  // only, and the second click must not hit a button that has taken its place.
  await button(scene, 'Deactivate').dblclick();
  await scene.getByText('Test deactivated.').waitFor();
  // The test has left the list but is still open.
  expect(await title(scene)).toBe('Follicle stimulating hormone');
  await button(scene, 'Undo').click();
  await button(scene, 'Deactivate').waitFor();
  // The exact list has one call for "Deactivate" and one for "Undo", and nothing for the package
  // test.
  expect(await scene.calls('setTestActive')).toEqual([
    [FSH.id, false],
    [FSH.id, true],
  ]);
  await button(scene, 'Deactivated 1').click();
  await button(scene, 'BT Bleeding time').hover();
  await button(scene, 'Activate').click();
  expect((await scene.calls('setTestActive')).at(-1)).toEqual([OLD_TEST.id, true]);
});

test('the master catalog is searched only after the typing has stopped, and a test that the lab has is no longer offered', async () => {
  // The test uses a fake clock, because a busy computer can take longer between two keys than the search waits.
  const scene = await openScene('catalog/tests/Tests', { clockAt: '2026-11-25T06:30:00Z' });
  await button(scene, 'Add test').click();
  await scene.keyboard.type('hba1c');
  // The search waits for 250 ms without a key. At 249 ms nothing may be sent, and 1 ms later there
  // is one search for the whole word and none for its beginnings.
  await scene.clock.runFor(249);
  expect(await scene.calls('searchMaster')).toEqual([]);
  await scene.clock.runFor(1);
  await button(scene, 'Enable HbA1c').click();
  expect(await scene.calls('searchMaster')).toEqual([['hba1c']]);
  // No field is clicked first: the focus is already in the price when the form opens. The text
  // 4,200 is refused with an explanation, and nothing is sent for it.
  await scene.keyboard.type('4,200');
  await scene.keyboard.press('Enter');
  await scene.getByText('Enter the price in rupees, such as 420 or 420.50. Every lab sets its own price.').waitFor();
  await box(scene, 'Price (₹)').fill('420.5');
  await scene.hold('enable');
  await scene.keyboard.press('Enter');
  await scene.refuse('enable', 'SHORT_CODE_TAKEN');
  await scene.getByText('Another test or package already uses this short code. Choose another.').waitFor();
  await box(scene, 'Short code').fill('A1C');
  await scene.keyboard.press('Enter');
  await scene.refuse('enable', 'ALREADY_TURNED_ON');
  await scene.getByText('This test is already on. Reload to see it.').waitFor();
  // The price 420.5 becomes 42_050 paise. The first call has no short code, and the second has the
  // one typed after the refusal. The refusals keep the form open with its price, which is not
  // typed again.
  expect(await scene.calls('enable')).toEqual([
    [OFFERS[0]?.id, 42_050, undefined, undefined],
    [OFFERS[0]?.id, 42_050, 'A1C', undefined],
  ]);
  await button(scene, 'Cancel').click();
  await button(scene, 'Discard changes').click();
  // The refusal as already turned on tells the page that the lab has this test, so the search
  // result no longer offers it after the form is closed.
  await scene.getByText('No master test matches, or the lab has it already.').waitFor();
});

// The first save creates the test, but its answer is lost. A second save without an id would
// create it twice, so the page has to find the stored test and change that one.
test('a test of the lab’s own is made only once, and the next save changes it', async () => {
  const scene = await open('Tests');
  await button(scene, 'Add test').click();
  await scene.getByRole('tab', { name: 'Our own test' }).click();
  await box(scene, 'Test name').fill('Malaria smear');
  await scene.getByRole('tab', { name: 'Parameters' }).click();
  await button(scene, 'Add a parameter').click();
  // The keys go to the code of the new parameter, which has the focus as soon as it is added. The
  // code typed as "mp" is sent as "MP", and the space after the name is removed.
  await scene.keyboard.type('mp');
  await box(scene, 'Name').fill('Malaria parasite ');
  await scene.getByRole('tab', { name: 'Details' }).click();
  await box(scene, 'Price (₹)').fill('80');
  await scene.loseAnswer('saveCatalogTest');
  await box(scene, 'Price (₹)').press('Enter');
  await scene.getByText('The server had a problem. Try again shortly.').waitFor();
  await box(scene, 'Price (₹)').fill('90');
  await box(scene, 'Price (₹)').press('Enter');
  await scene.getByText('Saved.', { exact: true }).waitFor();
  await box(scene, 'Price (₹)').fill('95');
  await button(scene, 'Save').click();
  await scene.getByText('Saved.', { exact: true }).waitFor();
  // The first call has null for the id, because the test doesn't exist yet. The next two carry the
  // id of the stored test, with prices of 90 and 95 rupees. Arguments after the third are left out
  // of the comparison.
  expect((await scene.calls('saveCatalogTest')).map(sent => sent.slice(0, 3))).toMatchObject([
    [null, { parameters: [{ code: 'MP', name: 'Malaria parasite' }] }, 8000],
    [idOf(560), { parameters: [{ code: 'MP' }] }, 9000],
    [idOf(560), { parameters: [{ code: 'MP' }] }, 9500],
  ]);
  // The saved test can be deactivated and has a history, as any other test does. Its form keeps what is typed.
  await box(scene, 'Container').fill('Slide');
  await button(scene, 'Deactivate').click();
  await button(scene, 'Activate').waitFor();
  await button(scene, 'History').waitFor();
  expect(await box(scene, 'Container').inputValue()).toBe('Slide');
  await button(scene, 'Add test').click();
  await scene.getByRole('dialog').getByRole('button', { name: 'Discard changes' }).click();
  // The name is empty, so "Add test" has started a blank form and not continued with the test that
  // was just made.
  expect(await box(scene, 'Test name').inputValue()).toBe('');
});

test('unsaved text is discarded only when a file was really chosen', async () => {
  const scene = await open('PriceFile');
  await scene.getByRole('tab', { name: 'Details' }).click();
  await box(scene, 'Container').fill('Red top');
  // Goes as far as agreeing to discard the changes. The file is chosen after that, so the
  // agreement alone must not clear the form yet.
  const importList = async () => {
    await button(scene, 'Price list').click();
    await scene.getByRole('menuitem', { name: 'Import a list…' }).click();
    await scene.getByRole('dialog').getByRole('button', { name: 'Discard changes' }).click();
  };
  await scene.hold('openTableFile');
  await importList();
  // A null answer means that the user closed the file chooser. The typed container stays, and the
  // last report still says that there is a draft.
  await scene.answer('openTableFile', null);
  expect([await box(scene, 'Container').inputValue(), (await scene.calls('reportDraft')).at(-1)]).toEqual(['Red top', [true]]);
  await importList();
  await scene.answer('openTableFile', {
    name: 'Prices.csv',
    rows: [
      ['Code', 'Price (₹)'],
      ['CBC', '450'],
    ],
  });
  await scene.getByRole('table', { name: 'Price list' }).waitFor();
  // With a real file the import replaces the form, so the draft is given up and reported as gone.
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([false]);
});

// Enabling a test and saving its cost are two requests. Here the first succeeds and the second is
// refused, so a plain error would wrongly suggest that the test is not on.
test('if only the cost of a new test couldn’t be saved, a message says so, and the test is on', async () => {
  const scene = await open('Tests');
  await button(scene, 'Add test').click();
  await scene.keyboard.type('hba1c');
  await button(scene, 'Enable HbA1c').click();
  await scene.keyboard.type('420');
  // The cost may contain the currency sign and a comma: ₹1,200 is sent as 120_000 paise.
  await box(scene, 'Cost there (₹)').fill('₹1,200');
  await scene.hold('addTestSourceRate');
  await scene.keyboard.press('Enter');
  await scene.refuse('addTestSourceRate', 'RATE_EXISTS');
  await scene.getByText('HbA1c is on, but its cost was not saved: This test already has a cost there from that date.').waitFor();
  // The new test opens in spite of the failed cost, so the user can add the cost there.
  await expect.poll(() => title(scene)).toBe('HbA1c');
  expect(await scene.calls('addTestSourceRate')).toMatchObject([[{ costPaise: 120_000, note: null }]]);
});
