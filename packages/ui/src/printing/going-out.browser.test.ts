/*
 * Drives the question "Did it print?" and the WhatsApp dialog by keyboard in a browser, and checks
 * which calls the scene logs. Several tests press keys too early or hold them down, and such keys
 * must not record an answer. `hold` keeps a request pending until `answer` or `refuse` settles it,
 * so a test can press keys in between. `lookUp` stands for the user reading the screen: keys
 * pressed after it count as meant.
 */
import { expect, test } from 'vitest';
import { lookUp, openScene, type SceneWindow } from '../../test/scene.ts';

const asked = () => openScene('printing/going-out/Printed');
/**
 * The pattern is case-sensitive: `printed` finds `printed()` and `not printed()`, but
 * `confirmPrinted` needs its own alternative.
 */
const answers = async (scene: SceneWindow) => (await scene.log()).filter(call => /printed|confirmPrinted/.test(call));

// Enter confirms because "Yes" has the focus. The keys with undefined must leave the question
// unanswered: Tab moves the focus, Ctrl makes it a shortcut, and NumLock types nothing.
test.each([
  ['y', 'confirmPrinted({"confirmId":"print"})'],
  ['Shift+Y', 'confirmPrinted({"confirmId":"print"})'],
  ['Enter', 'confirmPrinted({"confirmId":"print"})'],
  ['Escape', 'not printed()'],
  ['ArrowDown', 'not printed()'],
  ['Shift+Tab', undefined],
  ['Control+y', undefined],
  ['NumLock', undefined],
])('%s answers "Did it print?" with %s', async (key, answer) => {
  const scene = await asked();
  await lookUp(scene);
  await scene.keyboard.press(key);
  // A confirmed print logs `confirmPrinted` and then `printed`, so only the first entry is
  // compared.
  expect((await answers(scene))[0]).toBe(answer);
});

test('the key that printed does not answer the question while it is held down, and the focus returns afterwards', async () => {
  const scene = await openScene('printing/going-out/Printing');
  await scene.getByRole('button', { name: 'Print' }).focus();
  await scene.keyboard.down('Enter');
  await scene.getByRole('dialog', { name: 'Did it print?' }).waitFor();
  // A second `down` without an `up` arrives as a repeated keydown, like a held key. Without the
  // filter for early Enters it could press "Yes".
  await scene.keyboard.down('Enter');
  await scene.keyboard.up('Enter');
  expect(await answers(scene)).toEqual([]);

  await lookUp(scene);
  await scene.keyboard.press('n');
  await expect.poll(() => scene.evaluate(() => document.activeElement?.textContent)).toBe('Print');
});

test.each(['Enter', 'ArrowDown'])('%s pressed just as the question comes up doesn’t answer it', async key => {
  const scene = await openScene('printing/going-out/Printing');
  // The observer presses the key inside the page as soon as the button exists. A key sent from the
  // test would arrive later.
  await scene.evaluate(
    key =>
      new MutationObserver((_, asked) => {
        const yes = document.querySelector<HTMLButtonElement>('[aria-label="Did it print?"] button');
        if (!yes) return;
        asked.disconnect();
        // `dispatchEvent` returns false if a handler called `preventDefault`. A key event made by
        // script doesn't click a button by itself, so the click is added here.
        if (yes.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))) yes.click();
      }).observe(document.body, { childList: true, subtree: true }),
    key,
  );
  await scene.getByRole('button', { name: 'Print' }).click();
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect(await answers(scene)).toEqual([]);
});

test('a print is recorded once, and after a refusal that was read Y confirms it again', async () => {
  const scene = await openScene('printing/going-out/Printed', { clockAt: '2026-11-08T06:30:00Z' });
  await lookUp(scene);
  await scene.hold('confirmPrinted');
  await scene.keyboard.press('y');
  // The first Y is still being recorded, so this Y and the N are dropped. If the N counted, the
  // log would contain `not printed`.
  await scene.keyboard.press('y');
  await scene.keyboard.press('n');
  await scene.refuse('confirmPrinted', 'NOTHING_TO_CONFIRM');
  expect(await scene.getByRole('dialog').getByRole('alert').innerText()).toBe(
    'That can no longer be confirmed, so nothing was recorded. Print it again.',
  );
  // The person reads the refusal first.
  await lookUp(scene);
  await scene.keyboard.press('y');
  await scene.answer('confirmPrinted', undefined);
  expect((await answers(scene)).map(call => call.split('(')[0])).toEqual(['confirmPrinted', 'confirmPrinted', 'printed']);
});

const box = (scene: SceneWindow) => scene.getByRole('textbox', { name: 'WhatsApp number' });
const lastDraft = async (scene: SceneWindow) => (await scene.calls('draft')).at(-1)?.[0];

test('a document can go to another number than the patient’s own, and counts as sent once the user confirms it', async () => {
  const scene = await openScene('printing/going-out/Send');
  expect([await box(scene).inputValue(), await lastDraft(scene)]).toEqual(['919847012345', false]);
  await box(scene).fill('98470 99999');
  expect(await lastDraft(scene)).toBe(true);
  await scene.hold('sendPatientInvoice');
  // Enter is held down from the number box until the question appears.
  await scene.keyboard.down('Enter');
  // Esc can't stop the document any more, so the question must still appear.
  await scene.keyboard.press('Escape');
  await scene.answer('sendPatientInvoice', { confirmId: 'chat', phone: '919847099999' });
  await scene.getByText('Sent?').waitFor();
  // This is still the same held Enter. It must not press "Sent", so `confirmSent` has no calls
  // below. The draft is false again because the chat was opened.
  await scene.keyboard.down('Enter');
  await scene.keyboard.up('Enter');
  expect([await scene.calls('sendPatientInvoice'), await scene.calls('confirmSent'), await lastDraft(scene)]).toEqual([
    [['invoice', '919847099999']],
    [],
    false,
  ]);
  await scene.hold('confirmSent');
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  await scene.refuse('confirmSent', 'NOTHING_TO_CONFIRM');
  expect(await scene.getByRole('alert').innerText()).toContain('Print or send it again.');
  // This Enter counts without another `lookUp`, because the time for early Enters runs from the
  // question's appearance, not from the refusal.
  await scene.keyboard.press('Enter');
  await scene.answer('confirmSent', undefined);
  expect(await scene.calls('sent')).toHaveLength(1);
});

test('without a mobile number the user must type a valid one before anything is sent', async () => {
  const scene = await openScene('printing/going-out/SendWithoutNumber');
  expect(await scene.getByRole('dialog').innerText()).toContain('There is no mobile number for this patient.');
  // The second number has ten digits after its leading 0 and is refused all the same.
  for (const wrong of ['12345', '0484 2345678']) {
    await box(scene).fill(wrong);
    await scene.keyboard.press('Enter');
    expect(await scene.getByRole('alert').innerText()).toBe('Type a 10-digit mobile number, or 91 and the ten digits.');
  }
  await scene.keyboard.press('Escape');
  await scene.getByText('Closed').waitFor();
  expect([await scene.calls('sendPatientInvoice'), await lastDraft(scene)]).toEqual([[], false]);
});
