/*
 * Drives the kit's dialogs in a browser with real keys and clicks: where the focus goes, which
 * presses count, and whether the layout holds still. The form dialog simulates a server: after a
 * submit it waits until "Server refuses" or "Server accepts" is clicked. What the form has
 * reported is read from the specimen's status line, so a payment that is confirmed twice shows up
 * as two entries.
 */
import { expect, test } from 'vitest';
import { compose, type Kit, openKit } from '../../test/kit.ts';
import { lookUp } from '../../test/pages.ts';
import { keyHint } from './key-hint.ts';

/**
 * An input has no text content, so the result is then its tag name, such as "INPUT".
 */
const focused = (kit: Kit) => kit.evaluate(() => document.activeElement?.textContent || document.activeElement?.tagName);
const reported = (kit: Kit) => kit.specimen('Form dialog').getByRole('status').innerText();

/**
 * Opens the dialog by keyboard, so that the button has the focus to which closing returns. The
 * result is a locator, which looks the dialog up at each use: it also finds one that is opened
 * again later.
 */
async function openPayment(kit: Kit) {
  await kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' }).focus();
  await kit.keyboard.press('Enter');
  return kit.getByRole('dialog', { name: 'Take payment' });
}

test('a dialog focuses its marked control, and returns the focus to the button that opened it', async () => {
  const kit = await openKit('dialogs');
  await kit.getByRole('button', { name: 'Open md' }).focus();
  await kit.keyboard.press('Enter');
  const dialog = kit.getByRole('dialog', { name: 'Cancel this invoice?' });
  // The width of `md` is 160 × 4 = 640 px, which shows only if the window is at least 32 px wider.
  expect([await focused(kit), (await dialog.boundingBox())?.width]).toEqual(['Keep it', 640]);
  await kit.keyboard.press('Escape');
  expect([await focused(kit), await dialog.count()]).toEqual(['Open md', 0]);
});

test('the main button of a dialog is the rightmost, and Tab reaches it from the last field or from the focused Cancel button', async () => {
  const kit = await openKit('dialogs');
  // Sorts the main button and its siblings by their left edges, because CSS can place them in
  // another order than the document's.
  const inOrder = () =>
    kit
      .getByRole('dialog')
      .locator('[data-main]')
      .evaluate(main => {
        const from = (button: Element) => button.getBoundingClientRect().left;
        return [...(main.parentElement?.children ?? [])].sort((a, b) => from(a) - from(b)).map(button => button.textContent);
      });
  await kit.getByRole('button', { name: 'Open md' }).click();
  expect(await inOrder()).toEqual(['Keep it', 'Cancel invoice']);
  await kit.keyboard.press('Tab');
  expect(await focused(kit)).toBe('Cancel invoice');
  await kit.keyboard.press('Escape');

  const dialog = await openPayment(kit);
  await kit.keyboard.type('500');
  expect(await inOrder()).toEqual(['Cancel (Esc)', 'Take payment']);
  await dialog.getByLabel('Note').focus();
  await kit.keyboard.press('Tab');
  // Tab first passes the two buttons that simulate a server's response.
  for (const _ of ['refuses', 'accepts']) await kit.keyboard.press('Tab');
  expect(await focused(kit)).toBe('Take payment');
  await kit.keyboard.press('Escape');
});

test('pressing Enter twice quickly confirms once, and the dialog stays open meanwhile', async () => {
  const kit = await openKit('dialogs');
  const dialog = await openPayment(kit);
  // The amount is still empty, so this Enter must not confirm anything.
  await kit.keyboard.press('Enter');
  expect(await reported(kit)).toBe('Reported: nothing');
  await kit.keyboard.type('500');
  // Both submits happen in one task, like two key presses that were queued while the window was busy.
  await dialog.locator('form').evaluate((form: HTMLFormElement) => {
    // React can't redraw between these two calls, so turning the button off wouldn't be enough to
    // stop the second submit.
    form.requestSubmit();
    form.requestSubmit();
  });
  await kit.keyboard.press('Enter');
  // More than one Esc is needed here: the browser closes a dialog on the second, even if the
  // `cancel` event is prevented.
  for (const _ of [1, 2, 3]) await kit.keyboard.press('Escape');
  expect([await dialog.isVisible(), await dialog.getByRole('button', { name: 'Cancel (Esc)' }).isDisabled()]).toEqual([
    true,
    true,
  ]);
  expect(await dialog.getByRole('button', { name: 'Close' }).count()).toBe(0);
  expect(await reported(kit)).toBe('Reported: "took 500"');

  // The waiting dialog ignores real presses, so the server's answer is triggered by a dispatched
  // event instead of the mouse.
  await dialog.getByRole('button', { name: 'Server refuses' }).dispatchEvent('click');
  expect(await dialog.getByRole('alert').innerText()).toBe('The drawer is closed.');
  await kit.keyboard.press('Escape');
  expect(await dialog.count()).toBe(0);
  expect(await reported(kit)).toBe('Reported: "took 500" "cancelled"');
});

test('holding Enter opens a dialog, but neither confirms it nor opens it again', async () => {
  const kit = await openKit('dialogs');
  // Without a release in between, each `down` after the first is sent as a repeat, like the
  // presses of a held key.
  const hold = async () => {
    for (let times = 0; times < 4; times++) await kit.keyboard.down('Enter');
  };
  await kit.getByRole('button', { name: 'Open md' }).focus();
  await hold();
  expect(await kit.getByRole('dialog', { name: 'Cancel this invoice?' }).count()).toBe(1);
  await kit.keyboard.up('Enter');
  await lookUp(kit);
  // The first press closes the dialog through "Keep it" and the focus returns to "Open md". The
  // three repeats land there and must not open it again.
  await hold();
  expect(await kit.getByRole('dialog').count()).toBe(0);
  await kit.keyboard.up('Enter');
  await kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' }).focus();
  await lookUp(kit);
  await kit.keyboard.down('Enter');
  await kit.getByLabel('Amount').fill('500');
  // Enter is still down from opening the dialog, so all four of these presses are repeats. The
  // amount is filled in, so only the repeat can be what keeps the form from confirming.
  await hold();
  expect(await reported(kit)).toBe('Reported: nothing');
  await kit.keyboard.up('Enter');
  await kit.keyboard.press('Escape');
});

test('the second click of a double click presses no button of the dialog that the first one opened, or of the page behind it', async () => {
  const kit = await openKit('dialogs', {});
  await kit.evaluate(() => {
    document.title = 'Pressed:';
    // Counts in the page's title the clicks that get as far as the window. A dropped click is
    // stopped before this listener and adds nothing.
    window.addEventListener('click', () => {
      document.title += ' once';
    });
  });
  await kit.getByRole('button', { name: 'Open md' }).dblclick();
  expect(await kit.title()).toBe('Pressed: once');
  // The first click closes the dialog, so the second would hit the page behind it. One more "once"
  // means that only the first got through.
  await kit.getByRole('button', { name: 'Keep it' }).dblclick();
  expect([await kit.title(), await kit.getByRole('dialog').count()]).toEqual(['Pressed: once once', 0]);
  // The second click must not take the focus from the dialog's field either.
  await kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' }).dblclick();
  await kit.keyboard.type('5');
  expect(await kit.getByRole('dialog').getByLabel('Amount').inputValue()).toBe('5');
});

test('after an error, pressing Enter on the same button confirms again', async () => {
  const kit = await openKit('dialogs');
  const dialog = await openPayment(kit);
  await kit.keyboard.type('500');
  await kit.keyboard.press('Tab');
  // The pressed button is disabled during the request and loses the focus. The dialog must give it
  // back after the error, because the next Enter is sent without focusing anything.
  await dialog.getByRole('button', { name: 'Take payment' }).focus();
  await kit.keyboard.press('Enter');
  await dialog.getByRole('button', { name: 'Server refuses' }).dispatchEvent('click');
  await dialog.getByRole('alert').waitFor();
  await lookUp(kit);
  await kit.keyboard.press('Enter');
  expect(await reported(kit)).toBe('Reported: "took 500" "took 500"');
  await dialog.getByRole('button', { name: 'Server accepts' }).dispatchEvent('click');
  await dialog.waitFor({ state: 'detached' });
  // Further presses of Enter, just after the dialog closed, don't open it again.
  for (const _ of [1, 2]) await kit.keyboard.press('Enter');
  expect(await dialog.count()).toBe(0);
  await lookUp(kit);
  // By now an Enter is meant again, and the focus is back on the button that opens the dialog.
  await kit.keyboard.press('Enter');
  await dialog.waitFor();
  await kit.keyboard.press('Escape');
});

test('an error message moves no field of the dialog, and the dialog stays inside the window', async () => {
  const kit = await openKit('dialogs');
  const dialog = await openPayment(kit);
  const topOf = async (part: ReturnType<Kit['locator']>) => (await part.boundingBox())?.y;
  await kit.setViewportSize({ width: 1280, height: 800 });
  // Measured before the first key press, which fixes the dialog's top edge. A dialog that stayed
  // centred would move up by half of what the message adds: 20 px for 40 px.
  const before = await topOf(dialog.getByLabel('Amount'));
  await kit.keyboard.type('500');
  await kit.keyboard.press('Enter');
  await dialog.getByRole('button', { name: 'Server refuses' }).dispatchEvent('click');
  await dialog.getByRole('alert').waitFor();
  expect(await topOf(dialog.getByLabel('Amount'))).toBe(before);

  await kit.setViewportSize({ width: 1280, height: 460 });
  const { y = 0, height = 0 } = (await dialog.boundingBox()) ?? {};
  // The dialog keeps 16 px free above and below, so in this window it can be at most 460 - 32 =
  // 428 px tall.
  expect([y >= 16, y + height <= 460 - 16]).toEqual([true, true]);
});

test('an error message is scrolled into view if the form is longer than the window', async () => {
  const kit = await openKit('dialogs', { viewport: { width: 1024, height: 300 } });
  const dialog = await openPayment(kit);
  await kit.keyboard.type('500');
  await kit.keyboard.press('Enter');
  await dialog.getByRole('button', { name: 'Server refuses' }).dispatchEvent('click');
  const seen = () => dialog.getByRole('alert').evaluate(words => words.getBoundingClientRect().bottom < window.innerHeight);
  // Polled, because the message may be in the document before the scrolling is done.
  await expect.poll(seen).toBe(true);
});

test('Enter in a dialog finishes IME input, adds a line to a note, and cancels on the Cancel button', async () => {
  const kit = await openKit('dialogs');
  const dialog = await openPayment(kit);
  await compose(kit, '५००');
  await kit.keyboard.press('Enter');
  expect(await reported(kit)).toBe('Reported: nothing');
  await dialog.getByLabel('Note').focus();
  await kit.keyboard.type('a');
  await kit.keyboard.press('Enter');
  expect(await dialog.getByLabel('Note').inputValue()).toBe('a\n');
  await dialog.getByRole('button', { name: 'Cancel (Esc)' }).focus();
  // Enter on this button must press it and not submit the form around it.
  await kit.keyboard.press('Enter');
  expect(await reported(kit)).toBe('Reported: "cancelled"');
  await lookUp(kit);
  await openPayment(kit);
  // Closing unmounted the content, so the new dialog starts without the amount typed before.
  expect(await dialog.getByLabel('Amount').inputValue()).toBe('');
  await kit.keyboard.press('Escape');
});

test('Ctrl+Enter in a multi-line field confirms the dialog, and only once', async () => {
  const kit = await openKit('dialogs');
  const dialog = await openPayment(kit);
  await dialog.getByLabel('Amount').fill('500');
  await dialog.getByLabel('Note').focus();
  await kit.keyboard.press('Control+Enter');
  // The second press comes while the first may still be waiting for its answer, and must neither
  // confirm again nor add a line to the note.
  await kit.keyboard.press('Control+Enter');
  expect(await dialog.getByLabel('Note').inputValue()).toBe('');
  // Matches exactly one quoted entry that contains 500. Two entries, as in "took 500" "took 500",
  // don't match.
  await expect.poll(() => reported(kit)).toMatch(/^Reported: "[^"]*500[^"]*"$/);
});

// Spaces around the keys make no difference to the label: each plus sign ends up with one space on
// either side, and a single key stays as it is.
test.each([
  ['Save', 'Ctrl+S', 'Save (Ctrl + S)'],
  ['Lock', ' Ctrl + L ', 'Lock (Ctrl + L)'],
  ['Cancel', 'Esc', 'Cancel (Esc)'],
])('the button "%s" with the shortcut "%s" is labelled "%s"', (label, keys, text) => {
  expect(keyHint(label, keys)).toBe(text);
});
