/*
 * Drives the whole designer in a browser against a made-up bridge. A test opens a scene, acts on
 * it with the mouse, keyboard or fields, and then mostly judges the result by the design that
 * reaches `saveLetterheadDraft`, not by what is drawn. Requests can be held, answered, refused or
 * lost, which fixes the order in which an answer and the user's next action arrive. The scene
 * opens at the “Fit” zoom, so distances on screen are divided by 0.54 to get pixels of the page.
 */
import { type LetterheadDesign, MM } from '@orvane/contracts';
import { letterheadTemplate, PX } from '@orvane/templates';
import { expect, test } from 'vitest';
import { idOf } from '../../../page/made-up-lab.ts';
import { LETTERHEADS, LOGO, madeUpLetterhead } from '../../../page/made-up-letterheads.ts';
import { openScene, type SceneWindow } from '../../../test/scene.ts';

const ID = idOf(410);
/**
 * The scene is expected to open with this template, so its elements serve as the starting values
 * in the comparisons below.
 */
const band = letterheadTemplate('band');
const NAME = 'text-3';
/**
 * The third element of the template is the one that the id in `NAME` refers to; the undo test
 * compares the two directly.
 */
const [, , nameText] = band.elements;

const button = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
const words = (scene: SceneWindow) => scene.getByRole('textbox', { name: 'Text', exact: true });
/**
 * Searching inside the “Add” region keeps a name such as “Line” or “Text” from matching a button
 * elsewhere on the page.
 */
const add = (scene: SceneWindow, name: string) =>
  scene.getByRole('region', { name: 'Add', exact: true }).getByRole('button', { name, exact: true }).click();
const handle = (scene: SceneWindow, id: string) => scene.locator(`[data-handle="${id}"]`);
const status = (scene: SceneWindow) => scene.getByRole('status', { name: 'Letterhead status' }).innerText();

/**
 * Waits for a handle because handles are drawn only after the letterhead has been loaded and the
 * fonts can be measured.
 */
async function open(name = 'Band'): Promise<SceneWindow> {
  const scene = await openScene(`letterhead/designer/${name}`, { viewport: { width: 1320, height: 900 } });
  await handle(scene, NAME).waitFor();
  return scene;
}
/**
 * Saves and returns what was sent. It needs unsaved changes, since “Save draft” is disabled
 * without them and the click would wait in vain.
 */
async function sentDesign(scene: SceneWindow): Promise<LetterheadDesign> {
  await button(scene, 'Save draft').click();
  await expect.poll(() => status(scene)).toContain('Draft saved');
  // A recorded call is the list of its arguments: the id comes first and the design second. The
  // last call counts, because a test may save more than once.
  return (await scene.calls('saveLetterheadDraft')).at(-1)?.[1] as LetterheadDesign;
}
/**
 * Gives undefined for an element that is no longer in the design, which is how the deletion test
 * recognises success.
 */
const placeOf = ({ elements }: LetterheadDesign, id = NAME) => elements.find(el => el.id === id);

/**
 * Presses the mouse button and leaves it down, so the caller must move and release it. The
 * returned point is the start from which drag distances are counted.
 */
async function press(scene: SceneWindow, id: string) {
  const area = await handle(scene, id).boundingBox();
  if (!area) throw new Error('It is not on the page');
  // The point lies just inside the top left corner of the handle, away from the resize corner, and
  // is rounded to whole pixels so that later distances are exact.
  const at = { x: Math.round(area.x + 20), y: Math.round(area.y + 6) };
  await scene.mouse.move(at.x, at.y);
  await scene.mouse.down();
  return at;
}

test('a drag moves an element by the pointer’s distance and is undone in one step, and a tiny movement is no drag', async () => {
  const scene = await open();
  const at = await press(scene, NAME);
  // One pixel is too little to count as a drag, so no change may be recorded and “Undo” stays
  // disabled.
  await scene.mouse.move(at.x + 1, at.y);
  expect(await button(scene, 'Undo').isDisabled()).toBe(true);
  await scene.mouse.move(at.x + 10, at.y + 30, { steps: 5 });
  // The pointer leaves the paper and comes back without losing the element.
  await scene.mouse.move(at.x + 700, at.y + 30, { steps: 3 });
  // Only the last position before the release matters: 30 px right and 100 px down from the start,
  // whatever path the pointer took.
  await scene.mouse.move(at.x + 30, at.y + 100, { steps: 5 });
  await scene.mouse.up();
  // With the button released, this movement must no longer pull the element along.
  await scene.mouse.move(at.x, at.y);
  const moved = placeOf(await sentDesign(scene));
  // At a zoom of 0.54, 30 px on screen are about 55.6 px on the page; `PX` turns those into
  // points.
  expect(moved?.x).toBeCloseTo((nameText?.x ?? 0) + (30 * PX) / 0.54);
  expect(moved?.y).toBeCloseTo((nameText?.y ?? 0) + (100 * PX) / 0.54);
  await button(scene, 'Undo').click();
  // A single “Undo” must bring back the exact starting element, although the drag consisted of
  // many movements.
  expect(placeOf(await sentDesign(scene))).toEqual(nameText);
});

test('dragging its corner resizes an element, which then has the focus', async () => {
  const scene = await open();
  await handle(scene, 'picture-2').click();
  // Puts the focus in a field of the side panel first. The arrow key further down moves the logo
  // only if the drag has taken the focus away from that field.
  await scene.getByLabel('X', { exact: true }).focus();
  const corner = await scene.locator('[data-resize]').boundingBox();
  if (!corner) throw new Error('Nothing can be resized');
  await scene.mouse.move(corner.x + 5, corner.y + 5);
  await scene.mouse.down();
  // The drag began 5 px inside the corner, so its length is 32 − 5 = 27 px on screen, or 27 / 0.54
  // = 50 px on the page. The logo grows from 76 to 126 px.
  await scene.mouse.move(corner.x + 32, corner.y + 5, { steps: 3 });
  await scene.mouse.up();
  await scene.keyboard.press('ArrowLeft');
  const logo = placeOf(await sentDesign(scene), 'picture-2');
  expect(logo?.w).toBeCloseTo((76 + 27 / 0.54) * PX);
  // The pointer moved only sideways, yet the height grows equally, because a picture keeps its
  // proportions and this one is square.
  expect(logo?.h).toBeCloseTo((76 + 27 / 0.54) * PX);
  // The arrow key moved the logo left by half a millimetre, which is 1.417 points.
  expect(logo?.x).toBeCloseTo(40 * PX - 1.417, 2);
});

test('the keyboard moves and deletes the selected element, and a locked one can only be deleted', async () => {
  const scene = await open();
  await scene
    .getByRole('list', { name: 'On the page' })
    .getByRole('button', { name: /lab\.name/ })
    .click();
  await scene.keyboard.press('ArrowDown');
  await scene.keyboard.press('Shift+ArrowRight');
  await button(scene, 'Lock').click();
  await handle(scene, NAME).focus();
  // Pressed while the element is locked, so it must add nothing: the expected y below contains
  // only the first half millimetre.
  await scene.keyboard.press('ArrowDown');
  const moved = placeOf(await sentDesign(scene));
  expect(moved?.y).toBeCloseTo((nameText?.y ?? 0) + 1.417, 2);
  expect(moved?.x).toBeCloseTo((nameText?.x ?? 0) + 14.17, 2);
  expect(moved?.locked).toBe(true);

  await handle(scene, NAME).press('Escape');
  // The header height belongs to the panel that is shown when nothing is selected, so its
  // appearance proves that Escape cleared the selection.
  await scene.getByLabel('Header height mm').waitFor();
  await handle(scene, NAME).press('Delete');
  expect(placeOf(await sentDesign(scene))).toBeUndefined();
});

test.each(['Save draft', 'Undo'])('when “%s” is disabled after its last use, the focus moves to the side panel', async name => {
  const scene = await open();
  await add(scene, 'Line');
  await button(scene, name).press('Enter');
  await expect.poll(() => button(scene, name).isDisabled()).toBe(true);
  // “Elements” is the text of the selected tab. A disabled button cannot keep the focus, and
  // without this move the keyboard user would have to start again from the top of the page.
  await expect.poll(() => scene.evaluate(() => document.activeElement?.textContent)).toBe('Elements');
});

test('changes made while a draft is being saved stay unsaved', async () => {
  const scene = await open();
  await add(scene, 'Heading');
  // Holding the request leaves a gap between sending the draft and its answer, in which the text
  // is changed.
  await scene.hold('saveLetterheadDraft');
  await button(scene, 'Save draft').click();
  await words(scene).fill('Quality you can trust');
  await scene.answer('saveLetterheadDraft', madeUpLetterhead(410, 'City centre'));
  // The answer confirms only the design that was sent. The newer words must survive it and still
  // count as unsaved, so the button is enabled and the last reported draft state is true.
  expect(await button(scene, 'Save draft').isEnabled()).toBe(true);
  expect(await words(scene).inputValue()).toBe('Quality you can trust');
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([true]);
});

test('leaving the designer waits until the draft is saved, and no dialog asks about it', async () => {
  const scene = await open();
  await add(scene, 'Heading');
  await scene.hold('saveLetterheadDraft');
  await button(scene, 'Save draft').click();
  await scene.getByRole('button', { name: /All letterheads$/ }).click();
  // While the save is running, neither may have happened: no question to the user and no call of
  // `back`.
  expect([await scene.getByRole('dialog').count(), await scene.calls('back')]).toEqual([0, []]);
  await scene.answer('saveLetterheadDraft', madeUpLetterhead(410, 'City centre'));
  await expect.poll(() => scene.calls('back')).toHaveLength(1);
});

test('if someone else has saved another design, a message says so before it is replaced', async () => {
  const scene = await open();
  // Builds the letterhead as the server would return it after a colleague saved the given design.
  const theirs = (document: LetterheadDesign) => madeUpLetterhead(410, 'City centre', { document, draftSavedBy: 'Meera Nair' });
  await scene.getByLabel('A4 invoices').check();
  await scene.hold('getLetterhead');
  // Pressing “Use this” first reads the letterhead again. Here the answer holds a design the user
  // has not seen, so the page shows it instead of putting anything in use.
  await button(scene, 'Use this').click();
  await scene.answer('getLetterhead', theirs({ ...band, elements: [nameText as LetterheadDesign['elements'][number]] }));
  await scene.getByText('This page now shows it.').waitFor();
  // The colleague's design has a single element, so one handle proves that it replaced the band
  // template.
  expect(await scene.locator('[data-handle]').count()).toBe(1);

  await add(scene, 'Line');
  await button(scene, 'Save draft').click();
  // Now the user has changes of their own, and the stored design has changed once more. Theirs is
  // kept on screen, and nothing is sent before the message has been shown.
  await scene.answer('getLetterhead', theirs(letterheadTemplate('side')));
  await scene.getByText('so yours is not saved yet').waitFor();
  expect(await scene.calls('saveLetterheadDraft')).toEqual([]);
  // The second press meets the same stored design that the message was about, so the save goes
  // ahead and sends the user's two elements.
  await button(scene, 'Save draft').click();
  await scene.answer('getLetterhead', theirs(letterheadTemplate('side')));
  await expect
    .poll(async () => (await scene.calls('saveLetterheadDraft')).map(([, sent]) => sent))
    .toMatchObject([{ elements: [{ id: NAME }, { kind: 'line' }] }]);
});

test('“Use this” puts the design on screen in use, even if it is a draft that someone else has saved', async () => {
  const scene = await open();
  await scene.getByLabel('A4 invoices').check();
  // Calls the bridge directly, past the editor, so the stored draft changes without the open page
  // knowing of it.
  await scene.evaluate(([id, document]) => window.madeUp?.bridge.api.saveLetterheadDraft(id, document), [
    ID,
    letterheadTemplate('side'),
  ] as const);
  // The first press only shows the other draft; the second, with that design now on screen, puts
  // it in use.
  await button(scene, 'Use this').click();
  await scene.getByText('This page now shows it.').waitFor();
  await button(scene, 'Use this').click();
  await expect.poll(() => status(scene)).toBe('In use · v2');
});

test.each(['Save draft', 'Use this'])(
  'after a lost response, the user’s own draft isn’t reported as someone else’s when “%s” is pressed again',
  async name => {
    const scene = await open();
    await add(scene, 'Line');
    // The answer to the save is lost, so the editor cannot tell whether the draft was stored. On
    // the next press it may find its own design there and must recognise it.
    await scene.loseAnswer('saveLetterheadDraft');
    await button(scene, name).click();
    await scene.getByText('The server had a problem.').waitFor();
    await button(scene, name).click();
    await expect.poll(() => status(scene)).toMatch(/^(Draft saved|In use)/);
    expect(await scene.getByText('saved another design').count()).toBe(0);
  },
);

test('a text with an unknown field is reported before anything is sent', async () => {
  const scene = await open();
  await add(scene, 'Text');
  await words(scene).fill('Fax {lab.fax}');
  // Clears the selection, so the text field is gone when the check runs.
  await button(scene, '‹ Page').click();
  await button(scene, 'Use this').click();
  await scene.getByText('Unknown field {lab.fax}: pick one from the chips.').waitFor();
  // The field can be read again, which means that the faulty element was selected for the user.
  expect(await words(scene).inputValue()).toBe('Fax {lab.fax}');
  expect(await scene.calls('saveLetterheadDraft')).toEqual([]);
});

test('a use that was moved to another letterhead meanwhile stays there, also after a lost response', async () => {
  const scene = await open();
  await scene.getByLabel('A4 invoices').check();
  await add(scene, 'Line');
  await scene.hold('useLetterhead', 'listLetterheads');
  await button(scene, 'Use this').click();
  // `NO_DRAFT` is what a repeated request gets when the first one was carried out but its answer
  // was lost. The editor must continue with the uses and not stop at the refusal.
  await scene.refuse('useLetterhead', 'NO_DRAFT');
  const [other] = LETTERHEADS;
  if (!other) throw new Error('There is no other letterhead');
  // By now another letterhead prints the reports, although this page was opened with an older
  // state.
  await scene.answer('listLetterheads', { letterheads: [{ ...other, inUse: { reports: true, invoices: false } }] });
  // Only the ticked invoices go to this letterhead; the reports stay with the other one and are
  // not taken back.
  await expect.poll(() => scene.calls('setLetterheadUses')).toEqual([[{ reports: other.id, invoices: ID }]]);
  await expect.poll(() => status(scene)).toBe('In use · v1');
});

test('an uploaded picture is added to the design as it is when the upload has finished', async () => {
  const scene = await open();
  const upload = (buffer: Buffer) =>
    scene.getByLabel('Upload picture').setInputFiles({ name: 'seal.png', mimeType: 'image/png', buffer });
  // The name and the type claim a PNG, but the content begins like a GIF and must be refused.
  await upload(Buffer.from('GIF89a'));
  await scene.getByText('PNG or JPEG up to 1 MB').waitFor();

  await scene.hold('addLetterheadPicture');
  await upload(Buffer.from(LOGO.base64, 'base64'));
  // Added while the upload is still running. The picture must join the design as it is afterwards,
  // so the line gets `el-1` and keeps its place, and the picture follows as `el-2`.
  await add(scene, 'Line');
  await scene.answer('addLetterheadPicture', { assetId: idOf(600) });
  await scene.getByRole('heading', { name: 'Picture' }).first().waitFor();
  const kinds = (await sentDesign(scene)).elements.slice(-2).map(el => [el.id, el.kind]);
  expect(kinds).toEqual([
    ['el-1', 'line'],
    ['el-2', 'picture'],
  ]);
});

test('“Match my logo” gives the page the main colour of the logo', async () => {
  const scene = await open();
  await scene.getByRole('tab', { name: 'Background' }).click();
  await button(scene, 'Maroon').click();
  await button(scene, 'Match my logo').click();
  await button(scene, 'From your logo').waitFor();
  const design = await sentDesign(scene);
  expect(design.background.colours).toMatchObject({ set: 'logo', strong: '#0b6b6b' });
  // The colour must reach the elements too, not just the background settings: the first element
  // had been turned maroon before.
  expect(design.elements[0]).toMatchObject({ fill: '#0b6b6b' });
});

test('choosing an own colour by way of white doesn’t mix up the other colours', async () => {
  const scene = await open();
  await scene.getByRole('tab', { name: 'Background' }).click();
  // "Plain" is selected already, so clicking it changes nothing.
  await button(scene, 'Plain').click();
  expect(await button(scene, 'Undo').isDisabled()).toBe(true);
  await button(scene, 'Maroon').click();
  const chooser = scene.getByLabel('Your own colour');
  // White is a passing value here, as when a colour chooser is dragged. The second value must
  // recolour the same parts as if white had never been chosen.
  await chooser.fill('#ffffff');
  await chooser.fill('#7a1f2c');
  const { elements } = await sentDesign(scene);
  // The text colours must be neither white nor the new colour; only the filled element takes it.
  expect(elements.flatMap(el => (el.kind === 'text' ? [el.colour] : []))).toEqual(['#161b1d', '#555e62', '#555e62', '#555e62']);
  expect(elements[0]).toMatchObject({ fill: '#7a1f2c' });
});

test('a height out of range is changed to the nearest limit when its field is left', async () => {
  const scene = await open();
  const height = scene.getByLabel('Header height mm');
  await height.fill('150');
  // While the field is still being typed in, 150 is not applied, so there is nothing to undo.
  expect(await button(scene, 'Undo').isDisabled()).toBe(true);
  await height.press('Enter');
  expect(await height.inputValue()).toBe('120');
  // An empty field has no number to correct, so leaving it restores the last valid height.
  await height.fill('');
  await height.blur();
  expect(await height.inputValue()).toBe('120');
});

test('before a click on the page takes effect, a typed number out of range is corrected', async () => {
  const scene = await open();
  const height = scene.getByLabel('Header height mm');
  await height.fill('20');
  // Makes the typed number 200, which is above the limit of 120 and still waits for the field to
  // be left.
  await height.pressSequentially('0');
  await press(scene, NAME);
  await scene.mouse.up();
  const width = scene.getByLabel('W', { exact: true });
  await width.fill('0');
  // The press must first raise the width from 0 to 1 mm. If the drag started from the older
  // design, its first movement would overwrite that correction.
  const at = await press(scene, NAME);
  await scene.mouse.move(at.x, at.y + 20, { steps: 3 });
  await scene.mouse.up();
  const design = await sentDesign(scene);
  expect(design.headerHeight).toBeCloseTo(120 * MM);
  expect(placeOf(design)?.w).toBeCloseTo(MM);
});

test('the mouse wheel over a number field scrolls the panel, and an arrow key changes the number', async () => {
  const scene = await open();
  const height = scene.getByLabel('Header height mm');
  await height.fill('45');
  await height.hover();
  await scene.mouse.wheel(0, 400);
  // The field gives up the focus on the wheel, since a focused number field could change its value
  // instead of letting the panel scroll.
  await expect.poll(() => height.evaluate(field => field === document.activeElement)).toBe(false);
  expect(await height.inputValue()).toBe('45');
  await height.press('ArrowUp');
  // One press of the arrow key is a step of half a millimetre.
  expect(await height.inputValue()).toBe('45.5');
});

test('typing replaces the words of a new text element, but not a field such as {lab.phone}', async () => {
  const scene = await open();
  await add(scene, 'Heading');
  // Typed without clicking anywhere: the new heading's words are already selected, so the first
  // key replaces them.
  await scene.keyboard.type('Kayal Diagnostics and Scans');
  expect(await words(scene).inputValue()).toBe('Kayal Diagnostics and Scans');
  await button(scene, 'Phone').click();
  // Here the cursor stands after the field, so the typing is appended.
  await scene.keyboard.type(' (day and night)');
  expect(await words(scene).inputValue()).toBe('{lab.phone} (day and night)');
  expect((await sentDesign(scene)).elements).toHaveLength(band.elements.length + 2);
});
