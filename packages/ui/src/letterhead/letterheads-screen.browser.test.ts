/*
 * Opens the letterheads screen as a scene on a made-up bridge, acts on it as a user would, and
 * checks both the text on screen and the bridge calls that were sent. Where timing matters, a test
 * holds a bridge method, acts while the call is pending, and then answers it with a result of its
 * choice. Calls are compared as a list with one entry per call, and each entry is the list of that
 * call's arguments. The tests depend on the made-up letterheads: their order, names and uses
 * decide which one is open at the start and what the pills count.
 */
import { letterheadTemplate } from '@orvane/templates';
import { expect, test } from 'vitest';
import { idOf } from '../../page/made-up-lab.ts';
import { LETTERHEADS } from '../../page/made-up-letterheads.ts';
import { openScene, type SceneWindow } from '../../test/scene.ts';

/**
 * These ids must match the made-up list. The tests see CAMPS as “Camps and home visits”, MAIN as
 * “Kayal, main” and BILLS as “Kayal, on bills”.
 */
const CAMPS = idOf(401);
const MAIN = idOf(402);
const BILLS = idOf(403);

const open = (scene = 'Letterheads') => openScene(`letterhead/letterheads/${scene}`);
/**
 * The match must be exact, because “Kayal” is also a part of “Kayal, main” and “Kayal, on bills”.
 */
const button = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
const nameField = (scene: SceneWindow) => scene.getByLabel('Name', { exact: true });

test('if a button is pressed right after a name was typed, the name is saved before the button’s action runs', async () => {
  const scene = await open();
  // The rename stays unanswered, so the button is pressed while the name is still being saved.
  await scene.hold('changeLetterhead');
  // The spaces around the name check that it is trimmed: the call below must carry “Kayal”.
  await nameField(scene).fill(' Kayal ');
  await button(scene, 'Use this').click();
  // The rename has no answer yet, so putting the draft in use must still be waiting.
  expect(await scene.calls('useLetterhead')).toEqual([]);
  // The letterhead that is open at the start is the second in the made-up list.
  const [, main] = LETTERHEADS;
  if (!main) throw new Error('There is no main letterhead');
  await scene.answer('changeLetterhead', { ...main, name: 'Kayal' });
  await scene.getByText('New reports, and reprints, use v3 from now on.').waitFor();
  expect(await scene.calls('changeLetterhead')).toEqual([[MAIN, { name: 'Kayal' }]]);
  expect(await scene.calls('useLetterhead')).toEqual([[MAIN]]);
});

test('a name typed during another change is saved after it, and text typed meanwhile stays', async () => {
  const scene = await open();
  await scene.hold('useLetterhead', 'changeLetterhead');
  await button(scene, 'Use this').click();
  await expect.poll(() => scene.calls('useLetterhead')).toHaveLength(1);
  await nameField(scene).fill('Kayal');
  await nameField(scene).blur();
  // Leaving the field has asked for a rename, but it must wait until the pending `useLetterhead`
  // call is answered.
  expect(await scene.calls('changeLetterhead')).toEqual([]);
  const [, main] = LETTERHEADS;
  if (!main) throw new Error('There is no main letterhead');
  await scene.answer('useLetterhead', main);
  await expect.poll(() => scene.calls('changeLetterhead')).toEqual([[MAIN, { name: 'Kayal' }]]);

  // This is typed while the first rename is still on its way, and the field keeps the focus.
  await nameField(scene).fill('Kayal Labs');
  const renamed = { ...main, name: 'Kayal' };
  // The list is held as well, so that the test decides which name the screen reads after the
  // rename.
  await scene.hold('listLetterheads');
  await scene.answer('changeLetterhead', renamed);
  await scene.answer('listLetterheads', { letterheads: [renamed] });
  await button(scene, 'Kayal').waitFor();
  // The row already shows “Kayal” from the new list, but that must not overwrite the newer text in
  // the field.
  expect(await nameField(scene).inputValue()).toBe('Kayal Labs');
  await nameField(scene).blur();
  await expect
    .poll(() => scene.calls('changeLetterhead'))
    .toEqual([
      [MAIN, { name: 'Kayal' }],
      [MAIN, { name: 'Kayal Labs' }],
    ]);
});

test('a new name is sent once, even if the window closes or the field loses the focus again during the save', async () => {
  const scene = await openScene('start/DesignerAtWork');
  await button(scene, 'This lab').click();
  await button(scene, 'Letterheads').click();
  await nameField(scene).fill('Kayal');
  await scene.answerLate(900);
  await scene.evaluate(() => {
    // A script can't count on closing a real window, so this version only asks. `dispatchEvent`
    // returns false if a listener cancels the event, and then “closed” isn't noted.
    window.close = () => {
      if (window.dispatchEvent(new Event('beforeunload', { cancelable: true }))) window.madeUp?.bridge.note('closed');
    };
    window.close();
  });
  // If the page refuses the first close, “closed” is noted only when `window.close` is called
  // again, after the slow save. The timeout leaves plenty of room for that.
  await expect.poll(() => scene.calls('closed'), { timeout: 8000 }).toHaveLength(1);
  expect(await scene.calls('changeLetterhead')).toHaveLength(1);
});

test('the old name can be typed again while a new one is being saved', async () => {
  const scene = await open();
  await scene.hold('changeLetterhead');
  // The second name is the one the letterhead had at the start. If it were compared only with the
  // name in the list, it would look unchanged and be dropped, and “Kayal” would stay on the
  // server.
  for (const name of ['Kayal', 'Kayal, main']) {
    await nameField(scene).fill(name);
    await nameField(scene).blur();
  }
  const [, main] = LETTERHEADS;
  if (!main) throw new Error('There is no main letterhead');
  await scene.answer('changeLetterhead', { ...main, name: 'Kayal' });
  await expect
    .poll(() => scene.calls('changeLetterhead'))
    .toEqual([
      [MAIN, { name: 'Kayal' }],
      [MAIN, { name: 'Kayal, main' }],
    ]);
});

test('a draft that someone else has just saved is put in use only when the button is pressed again', async () => {
  const scene = await open();
  await nameField(scene).waitFor();
  // This save goes straight to the bridge, past the screen, so the screen still knows only the
  // older draft when the button is pressed.
  await scene.evaluate(([id, document]) => window.madeUp?.bridge.api.saveLetterheadDraft(id, document), [
    MAIN,
    letterheadTemplate('side'),
  ] as const);
  await button(scene, 'Use this').click();
  await scene.getByText('Meera Nair saved a newer draft, so nothing changed in print.').waitFor();
  // The first press only tells the user about the newer draft. The second press is the consent to
  // use it.
  expect(await scene.calls('useLetterhead')).toEqual([]);
  await button(scene, 'Use this').click();
  await scene.getByText('New reports, and reprints, use v3 from now on.').waitFor();
});

test('a draft can be put in use right after it was saved in the designer', async () => {
  const scene = await open();
  await button(scene, 'Edit').click();
  await button(scene, 'Heading').click();
  await button(scene, 'Save draft').click();
  await scene.getByRole('status', { name: 'Letterhead status' }).getByText('Draft saved').waitFor();
  // With slow answers, “Use this” is pressed before the list has been read again after the
  // designer. The screen must not mistake the user's own new draft for someone else's.
  await scene.answerLate(300);
  await button(scene, 'All letterheads').click();
  await button(scene, 'Use this').click();
  await scene.getByText('New reports, and reprints, use v3 from now on.').waitFor();
});

test('a typed name is saved for the letterhead that was open, and an empty name isn’t sent', async () => {
  const scene = await open();
  await nameField(scene).fill('Kayal');
  // Choosing another row takes the focus from the field. The name must go to MAIN, where it was
  // typed, and not to BILLS, which opens now.
  await button(scene, 'Kayal, on bills').click();
  await expect.poll(() => scene.calls('changeLetterhead')).toEqual([[MAIN, { name: 'Kayal' }]]);
  // Spaces alone are trimmed to an empty name, so the field goes back to the saved name and the
  // number of calls stays at 1.
  await nameField(scene).fill('  ');
  await nameField(scene).blur();
  expect(await nameField(scene).inputValue()).toBe('Kayal, on bills');
  expect(await scene.calls('changeLetterhead')).toHaveLength(1);
});

test('changing one use of a letterhead keeps the other use as the server has it now', async () => {
  const scene = await open();
  await scene.hold('listLetterheads');
  await scene.getByLabel('A4 invoices').click();
  // On the server, BILLS now has both uses. Ticking invoices for MAIN must therefore send BILLS
  // for reports, as read here, and change nothing but invoices.
  const letterheads = LETTERHEADS.map(one => ({ ...one, inUse: { reports: one.id === BILLS, invoices: one.id === BILLS } }));
  await scene.answer('listLetterheads', { letterheads });
  await expect.poll(() => scene.calls('setLetterheadUses')).toEqual([[{ reports: BILLS, invoices: MAIN }]]);
  await scene
    .getByText(
      'A4 invoices now print with Kayal, main (its last saved version, not the draft). Kayal, on bills stops for A4 invoices.',
    )
    .waitFor();
});

test('a draft that was put in use stays open in the filter “Drafts”, so that its uses can be ticked', async () => {
  const scene = await open();
  await button(scene, 'Drafts 2').click();
  await button(scene, 'Camps and home visits').click();
  // From here on the letterhead has no draft, so it no longer fits the filter, yet it must stay
  // open.
  await button(scene, 'Use this').click();
  await scene.getByText('Not printing on reports or A4 invoices yet: tick one under Prints on.').waitFor();
  await scene.getByLabel('Reports').click();
  await expect.poll(() => scene.calls('setLetterheadUses')).toEqual([[{ reports: CAMPS, invoices: BILLS }]]);
  // Leaving the filter and coming back ends that stay. One draft is left, and it opens.
  await button(scene, 'In use 2').click();
  await button(scene, 'Drafts 1').click();
  expect(await nameField(scene).inputValue()).toBe('Kayal, main');
});

test('a new letterhead opens in the designer, and is selected in the list afterwards', async () => {
  const scene = await open();
  await button(scene, 'New letterhead').click();
  // The name field of the open letterhead is still on the page behind the dialog, so the dialog's
  // field is the last one.
  await scene.getByLabel('Name', { exact: true }).last().fill('Anniversary');
  await scene.getByRole('radio', { name: 'Centred' }).check();
  await scene.keyboard.press('Enter');
  await scene.getByRole('figure', { name: 'Letterhead page' }).waitFor();
  expect(await scene.calls('newLetterhead')).toEqual([[{ name: 'Anniversary', from: { template: 'centre' } }]]);
  await button(scene, 'All letterheads').click();
  await button(scene, 'Anniversary').waitFor();
  // The focus must be on the new row, so that the arrow keys work from there.
  expect(await button(scene, 'Anniversary').evaluate(row => row === document.activeElement)).toBe(true);
  expect(await nameField(scene).inputValue()).toBe('Anniversary');
});

test('hidden letterheads are listed only under “Hidden”, and an empty search result says so', async () => {
  const scene = await open();
  await button(scene, 'Hidden 1').click();
  await button(scene, 'Unhide').click();
  await scene.getByText('Nothing hidden.').waitFor();
  // The letterhead that was just unhidden is included in this count.
  await button(scene, 'All 4').click();
  await scene.getByLabel('Search letterheads').fill('nowhere');
  await scene.getByText('No letterhead matches.').waitFor();
  await scene.getByText('0 letterheads').waitFor();
  expect(await scene.calls('changeLetterhead')).toEqual([[idOf(404), { hidden: false }]]);
});

test('fonts that failed to load are loaded again with “Try again”', async () => {
  const scene = await open();
  // The fonts are blocked before the reload, so that the page starts without them.
  await scene.route(/source-serif/, route => route.abort());
  await scene.reload();
  await scene.getByText("The letterhead fonts didn't load, so the page can't be shown exactly.").waitFor();
  // Without fonts the text can't be measured, so no letterhead may be drawn.
  expect(await scene.getByRole('figure').count()).toBe(0);
  await scene.unroute(/source-serif/);
  await button(scene, 'Try again').click();
  await scene.getByRole('figure', { name: 'Kayal, main' }).waitFor();
});

test('“Duplicate” copies the open letterhead', async () => {
  const scene = await open();
  await button(scene, 'Camps and home visits').click();
  await button(scene, 'Duplicate').click();
  await scene.getByRole('figure', { name: 'Letterhead page' }).waitFor();
  expect(await scene.calls('newLetterhead')).toEqual([
    [{ name: 'Copy of Camps and home visits', from: { letterheadId: CAMPS } }],
  ]);
});

test.each(['Kayal, main', 'New letterhead'])(
  'a new copy doesn’t open if the user has clicked “%s” in the meantime',
  async next => {
    const scene = await open();
    // The slow answer leaves time to click something else before the copy is made.
    await scene.answerLate(200);
    await button(scene, 'Camps and home visits').click();
    await button(scene, 'Duplicate').click();
    await button(scene, next).click();
    // The designer takes the place of the list, so the copy's row can be seen only while the
    // designer is closed.
    await scene.locator('[data-row]', { hasText: 'Copy of Camps and home visits' }).waitFor();
  },
);

test('after a lost response, a retry opens the new letterhead and doesn’t make a second one', async () => {
  const scene = await open();
  const page = scene.getByRole('figure', { name: 'Letterhead page' });
  // The server makes the letterhead, but its response is lost, so the screen sees a failure.
  await scene.loseAnswer('newLetterhead');
  await button(scene, 'New letterhead').click();
  await scene.getByLabel('Name', { exact: true }).last().fill('Anniversary');
  await scene.keyboard.press('Enter');
  await scene.getByText('The server had a problem.').waitFor();
  await button(scene, 'Create').click();
  await page.waitFor();
  await button(scene, 'All letterheads').click();

  await scene.loseAnswer('newLetterhead');
  await button(scene, 'Duplicate').click();
  await scene.getByText('The server had a problem.').waitFor();
  await button(scene, 'Duplicate').click();
  await page.waitFor();
  // `toMatchObject` also compares the length of the lists. Two letterheads were asked for twice
  // each, and exactly two calls may have been sent.
  expect((await scene.calls('newLetterhead')).map(([sent]) => sent)).toMatchObject([
    { name: 'Anniversary' },
    { name: 'Copy of Anniversary' },
  ]);
});
