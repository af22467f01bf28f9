/*
 * Drives the kit's demo pages in a real browser with keys, clicks and dispatched events, then
 * checks which presses took effect and whether the notice about ignored keys is on the page.
 * Effects are read from what the page shows: open dialogs, the values of text boxes, and in some
 * tests the page title, where added buttons log their clicks. Tests about exact delays open the
 * kit with clockAt and move time on with kit.clock.runFor, using the limits imported from
 * notice.ts, so a changed limit moves the tests with it. The helpers below bring a page into a
 * known state, and the order of presses and pauses after them is what a test is about.
 */
import { expect, test } from 'vitest';
import { compose, composeWord, type Kit, openKit, showChapter } from '../../test/kit.ts';
import { lookUp } from '../../test/pages.ts';
import { LOOKS_UP_MS, REACTS_MS, READS_MS, UNSEEN_MS } from './notice.ts';

/**
 * Matches the first sentence of the notice, since getByText accepts part of a text. The locator is
 * looked up anew at each use, so count() gives 0 or 1 for that moment and doesn't wait.
 */
const notice = (kit: Kit) => kit.getByText('Your last keys or clicks may not have been used.');
/**
 * Stands for the server's response. The click is dispatched straight to the button, because a real
 * mouse click would need the button to be reachable while a dialog is open, and would be a press
 * by the user.
 */
const answer = (kit: Kit, name: 'Server accepts' | 'Server refuses') => kit.getByRole('button', { name }).dispatchEvent('click');

/** Whether screen readers can read the notice. While a dialog is open, they skip everything outside it, even if it is visible. */
async function isHeard(kit: Kit): Promise<boolean> {
  // The accessibility tree comes from the browser's DevTools protocol, which Playwright offers for
  // Chromium only. A visible element can still be marked as ignored there, so a check of
  // visibility would not be enough.
  const tree = await kit.context().newCDPSession(kit);
  const { nodes } = await tree.send('Accessibility.getFullAXTree');
  return nodes.some(({ role, ignored }) => role?.value === 'alert' && !ignored);
}

/**
 * Leaves the dialog waiting for a response: Enter on the focused button opens it, 500 goes into
 * its text box, and the second Enter sends it. The caller decides with answer() how the saving
 * ends.
 */
async function takePayment(kit: Kit) {
  await kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' }).focus();
  await kit.keyboard.press('Enter');
  await kit.keyboard.type('500');
  await kit.keyboard.press('Enter');
}

test('keys pressed while a dialog is saving are ignored, even after the response, until Esc', async () => {
  const kit = await openKit('dialogs');
  await takePayment(kit);
  await kit.keyboard.press('ArrowDown');
  await notice(kit).waitFor();
  await answer(kit, 'Server accepts');
  await kit.getByRole('dialog').waitFor({ state: 'detached' });
  // The same Enter is pressed twice in this test. Here it must open nothing, and after Esc it
  // opens the dialog, which shows that the button had the focus and that the notice alone held the
  // first one back.
  await kit.keyboard.press('Enter');
  expect([await kit.getByRole('dialog').count(), await notice(kit).count()]).toEqual([0, 1]);
  await kit.keyboard.press('Escape');
  expect(await notice(kit).count()).toBe(0);
  await kit.keyboard.press('Enter');
  await kit.getByRole('dialog').waitFor();
});

test('while the notice is shown all keys are ignored, and a click ends it once the user could read it', async () => {
  const kit = await openKit('dialogs', { clockAt: '2026-11-08T06:30:00Z' });
  const amount = kit.getByLabel('Amount');
  await takePayment(kit);
  await kit.keyboard.type('x');
  await answer(kit, 'Server refuses');
  // Far more than LOOKS_UP_MS passes, here 20 seconds, to show that the notice doesn't run out by
  // itself. The 1 typed next is ignored too and sets the time of the notice again.
  await kit.clock.runFor(10 * LOOKS_UP_MS);
  await kit.keyboard.type('1');
  // A click that comes too early is ignored, and must not restart the waiting time.
  for (const _ of [1, 2]) {
    // These clicks come 0 and 500 ms after the ignored 1, both under READS_MS. The click after the
    // loop comes at 1000 ms and ends the notice. Had the second click restarted the time, only 500
    // ms would have passed by then.
    await amount.click();
    await kit.clock.runFor(READS_MS / 2);
  }
  expect([await amount.inputValue(), await notice(kit).count()]).toEqual(['500', 1]);
  await amount.click();
  await kit.keyboard.type('1');
  expect([await amount.inputValue(), await notice(kit).count()]).toEqual(['5001', 0]);
});

test('after a letter that a dialog has no use for, all further keys are ignored', async () => {
  const kit = await openKit('dialogs');
  await kit.getByRole('button', { name: 'Open md' }).click();
  await kit.keyboard.type('31');
  await kit.keyboard.press('Enter');
  // An Enter that counted would have closed this dialog, so a count of 1 shows that it was
  // ignored. The last value checks that the notice was put inside the dialog, where screen readers
  // can reach it.
  expect([await kit.getByRole('dialog').count(), await notice(kit).count(), await isHeard(kit)]).toEqual([1, 1, true]);
  // The Esc that ends the notice doesn't close the dialog as well.
  await kit.keyboard.press('Escape');
  expect(await kit.getByRole('dialog').count()).toBe(1);
});

test.each(['Control+k', 'Control+n', 'F5'])(
  '%s does nothing in a dialog, and text typed after it does not fill in the dialog',
  async key => {
    const kit = await openKit('dialogs');
    await kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' }).click();
    await kit.keyboard.press(key);
    await kit.keyboard.type('12');
    // The empty box shows that 12 was dropped as a whole. If just the first character were
    // ignored, the box would hold 2, a wrong amount that looks like a real one.
    expect([await kit.getByLabel('Amount').inputValue(), await notice(kit).count()]).toEqual(['', 1]);
  },
);

test('a key that the print dialog has ignored brings the notice about ignored keys', async () => {
  const kit = await openKit('dialogs');
  // Stands in for the print dialog by sending its event to the window. No key is pressed in this
  // test, so the event alone has to bring the notice.
  await kit.evaluate(() => dispatchEvent(new Event('keysignored')));
  await notice(kit).waitFor();
});

test('after a text box has disappeared, keys that were meant for it press no button', async () => {
  const kit = await openKit('dialogs');
  const opener = kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' });
  await opener.click();
  await kit.keyboard.type('5');
  // Closes the dialog without a press by the user, so the 5 is still the last thing that was
  // typed, and the box it was meant for is gone. The Enter that follows would otherwise open the
  // dialog again.
  await kit.getByRole('button', { name: 'Cancel (Esc)' }).dispatchEvent('click');
  await kit.keyboard.press('Enter');
  expect([await kit.getByRole('dialog').count(), await notice(kit).count()]).toEqual([0, 1]);
});

test('if a text box disappeared long ago, for example because the window was locked, the next key counts', async () => {
  const kit = await openKit('dialogs');
  await kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' }).click();
  await kit.keyboard.type('5');
  await kit.getByRole('button', { name: 'Cancel (Esc)' }).dispatchEvent('click');
  // Waits in real time, since this test doesn't set a clock. Apart from this pause the steps are
  // those of the test before, so the pause is what makes Enter count.
  await kit.waitForTimeout(LOOKS_UP_MS);
  await kit.keyboard.press('Enter');
  await kit.getByRole('dialog').waitFor();
  expect(await notice(kit).count()).toBe(0);
});

test('Esc closes the notice only once the user can have seen it', async () => {
  const kit = await openKit('dialogs', { clockAt: '2026-11-08T06:30:00Z' });
  await takePayment(kit);
  await kit.keyboard.press('x');
  await answer(kit, 'Server refuses');
  // Esc is pressed twice: 200 ms after the notice appeared, and 400 ms after it.
  for (const notices of [1, 0]) {
    // Advances 200 ms per round, so the first Esc is below REACTS_MS and the second above it. The
    // ignored Esc must not restart the time, or the second one would again come after just 200 ms.
    await kit.clock.runFor(REACTS_MS - 100);
    await kit.keyboard.down('Escape');
    await kit.keyboard.up('Escape');
    expect(await notice(kit).count()).toBe(notices);
  }
});

test('Esc that is held down doesn’t close the notice', async () => {
  const kit = await openKit('dialogs', { clockAt: '2026-11-08T06:30:00Z' });
  await takePayment(kit);
  await kit.keyboard.press('x');
  await answer(kit, 'Server refuses');
  await kit.keyboard.down('Escape');
  await kit.clock.runFor(LOOKS_UP_MS);
  // Without a keyup in between, Playwright sends a second keydown as a repeat. It comes 2000 ms
  // after the first, long past REACTS_MS, so only the fact that it is a repeat can keep the notice
  // open.
  await kit.keyboard.down('Escape');
  await kit.keyboard.up('Escape');
  expect(await notice(kit).count()).toBe(1);
});

test('Enter presses a button right after the user has returned to the window by a click', async () => {
  const kit = await openKit('dialogs', { clockAt: '2026-11-08T06:30:00Z' });
  await kit.evaluate(() => void window.dispatchEvent(new FocusEvent('focus')));
  // The click on a heading changes nothing on the page, but it shows that the user is working in
  // this window again. Without it, the next test expects the same Enter to be ignored.
  await kit.getByRole('heading').first().click();
  await kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' }).focus();
  await kit.keyboard.press('Enter');
  expect([await kit.getByRole('dialog').count(), await notice(kit).count()]).toEqual([1, 0]);
});

test('Enter presses no button just after the window got the focus back, because its first press may have closed the other window', async () => {
  const kit = await openKit('dialogs', { clockAt: '2026-11-08T06:30:00Z' });
  // The window doesn't really lose the focus in a test, so its focus event is dispatched by hand.
  const returnToWindow = () => kit.evaluate(() => void window.dispatchEvent(new FocusEvent('focus')));
  await kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' }).focus();
  await returnToWindow();
  await kit.keyboard.press('Enter');
  expect([await kit.getByRole('dialog').count(), await notice(kit).count()]).toEqual([0, 1]);
  // Esc closes the notice only from REACTS_MS on. The Enter after it then opens the dialog, whose
  // text box takes the 5.
  await kit.clock.runFor(REACTS_MS);
  for (const key of ['Escape', 'Enter']) await kit.keyboard.press(key);
  // In a text box, Enter counts at once. Otherwise, the next value would be typed behind the previous one.
  await kit.keyboard.type('5');
  await returnToWindow();
  await kit.keyboard.press('Enter');
  await answer(kit, 'Server accepts');
  await kit.getByLabel('Amount').waitFor({ state: 'detached' });
});

test('a letter typed into a text box for a number is ignored with the notice, so that Enter doesn’t save the number', async () => {
  const kit = await openKit('dialogs');
  await kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' }).click();
  const amount = kit.getByLabel('Amount');
  // Turns the box into one for numbers, which is what makes the letter r useless in it. The 350 is
  // then filled in without key presses, so r is the first key that the box gets.
  await amount.evaluate(box => box.setAttribute('inputmode', 'decimal'));
  await amount.fill('350');
  for (const key of ['r', '1', 'Enter']) await kit.keyboard.press(key);
  expect([await amount.inputValue(), await notice(kit).count()]).toEqual(['350', 1]);
});

test('a button can be pressed repeatedly while its text stays the same, and otherwise only once the user could see the new text', async () => {
  const kit = await openKit('days');
  const stepper = kit.specimen('Day without bounds');
  await stepper.getByRole('button', { name: 'Next day' }).focus();
  // Three presses without a pause must all count, as the button keeps its text. The status must
  // then split into three entries, one for each press.
  for (const _ of [1, 2, 3]) await kit.keyboard.press('Enter');
  expect((await stepper.getByRole('status').innerText()).split('" "')).toHaveLength(3);
  await showChapter(kit, 'menus');
  const menu = kit.locator('[aria-haspopup=menu]').first();
  // If the second click counted, it would close the menu again, so an expanded menu means that
  // just the first one did.
  await menu.dblclick();
  expect(await menu.getAttribute('aria-expanded')).toBe('true');
  await lookUp(kit);
  await menu.click();
  expect(await menu.getAttribute('aria-expanded')).toBe('false');
});

test('a menu that opened slowly closes by a click on its button half a second after the first click, without the notice', async () => {
  const kit = await openKit('menus', { clockAt: '2026-11-08T06:30:00Z' });
  const menu = kit.locator('[aria-haspopup=menu]').first();
  await menu.click();
  await kit.clock.runFor(100);
  // On a slow computer, the menu gets the focus only now.
  await kit.getByRole('menuitem').first().dispatchEvent('focusin');
  // The second click comes 550 ms after the first, but 450 ms after the late focus. It must count,
  // so the half second of UNSEEN_MS has to run from the click that opened the menu and not from
  // the focus.
  await kit.clock.runFor(UNSEEN_MS - 50);
  await menu.click();
  expect([await menu.getAttribute('aria-expanded'), await notice(kit).count()]).toEqual(['false', 0]);
});

test('the notice appears even if the dialog that would contain it closes at the same moment', async () => {
  const kit = await openKit('dialogs');
  await takePayment(kit);
  // Both events are sent within one script, so the key arrives before the page can finish removing
  // the dialog. With two separate calls from the test, the dialog could be gone before the key
  // came.
  await kit.evaluate(async () => {
    const accepts = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Server accepts');
    const press = new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true, cancelable: true });
    accepts?.click();
    document.activeElement?.dispatchEvent(press);
  });
  await kit.getByRole('dialog').waitFor({ state: 'detached' });
  await notice(kit).waitFor();
});

/** Adds three buttons. "Tick" is a checkbox, "Turn" changes its text with each press, and "Lead" moves the focus to "Turn". */
async function openButtons() {
  const kit = await openKit('dialogs', { clockAt: '2026-11-08T06:30:00Z' });
  await kit.evaluate(() => {
    const [tick, turn, lead] = ['Tick', 'Turn', 'Lead'].map(name => {
      const button = document.createElement('button');
      button.textContent = name;
      button.style.display = 'block';
      // The title becomes a log of the clicks that got through, in their order, such as "Pressed:
      // Lead Turn". A press that was ignored leaves no word in it.
      button.addEventListener('click', () => {
        document.title += ` ${name}`;
      });
      document.body.prepend(button);
      return button;
    });
    document.title = 'Pressed:';
    // With aria-pressed the button counts as a switch, where a quick second press is wanted
    // because it switches back.
    tick?.setAttribute('aria-pressed', 'false');
    tick?.addEventListener('click', () => tick.setAttribute('aria-pressed', String(tick.ariaPressed !== 'true')));
    // The text grows from Turn to Turned with the first click, so a test has to look for the
    // button by its new name afterwards.
    turn?.addEventListener('click', () => turn.append('ed'));
    lead?.addEventListener('click', () => turn?.focus());
  });
  return kit;
}
/**
 * Without exact, the name Turn would also match Turned, and a test could press a button whose text
 * has already changed.
 */
const button = (kit: Kit, name: string) => kit.getByRole('button', { name, exact: true });

const PRESSES: [what: string, pressed: string, press: (kit: Kit) => Promise<unknown>][] = [
  [
    'the second click of a double click is ignored if the first one changed the button’s text',
    'Turn',
    kit => button(kit, 'Turn').dblclick(),
  ],
  ['both clicks of a double click count on a checkbox', 'Tick Tick', kit => button(kit, 'Tick').dblclick()],
  [
    'two quick clicks count if the user has scrolled between them',
    'Turn Turn',
    async kit => {
      await button(kit, 'Turn').click();
      await kit.mouse.wheel(0, 1);
      await button(kit, 'Turned').click();
    },
  ],
  [
    'a second click counts half a second after the button’s text has changed',
    'Turn Turn',
    async kit => {
      await button(kit, 'Turn').click();
      await kit.clock.runFor(UNSEEN_MS);
      await button(kit, 'Turned').click();
    },
  ],
  [
    'Enter counts on a button that got the focus long ago, even if the page has just changed elsewhere',
    'Lead Turn',
    async kit => {
      await button(kit, 'Lead').focus();
      await kit.keyboard.press('Enter');
      await kit.clock.runFor(LOOKS_UP_MS);
      // Changes the page but neither the focused button nor its text. Enter would be ignored here
      // if any change of the page counted as something new under the user's hands.
      await kit.evaluate(() => document.body.append('Synced'));
      await kit.keyboard.press('Enter');
    },
  ],
];
test.each(PRESSES)('%s', async (_, pressed, press) => {
  const kit = await openButtons();
  await press(kit);
  expect(await kit.title()).toBe(`Pressed: ${pressed}`);
});

test.each([
  ['is ignored just after the focus has moved there', REACTS_MS - 100, 'Tick'],
  ['counts once the user can have seen that', REACTS_MS, 'Tick Turn'],
])('on a slow computer, a second Enter on another button %s', async (_, afterMs, pressed) => {
  const kit = await openButtons();
  await button(kit, 'Tick').focus();
  await kit.keyboard.press('Enter');
  // Puts the move of the focus 400 ms after the first Enter. The second Enter then comes 600 or
  // 700 ms after the first, but 200 or 300 ms after the move, and it is the time since the move
  // that decides.
  await kit.clock.runFor(REACTS_MS + 100);
  await button(kit, 'Turn').focus();
  await kit.clock.runFor(afterMs);
  await kit.keyboard.press('Enter');
  expect(await kit.title()).toBe(`Pressed: ${pressed}`);
});

test('after an ignored second Enter, keys are ignored from the first letter on that has no use', async () => {
  const kit = await openButtons();
  await button(kit, 'Lead').focus();
  await kit.keyboard.press('Enter');
  // The first Enter moved the focus to Turn, so this one would press a button that the user hasn't
  // seen focused. It is dropped without the notice, which appears only when J finds no use.
  await kit.keyboard.press('Enter');
  expect([await kit.title(), await notice(kit).count()]).toEqual(['Pressed: Lead', 0]);
  await kit.keyboard.type('Jetty');
  await kit.keyboard.press('Enter');
  expect([await kit.title(), await notice(kit).count()]).toEqual(['Pressed: Lead', 1]);
});

test.each([
  ['less than two seconds later', LOOKS_UP_MS - 100, 1],
  ['after two seconds', LOOKS_UP_MS, 0],
])('an arrow key right after an ignored second Enter is ignored, and one after a pause isn’t: %s', async (_, restMs, notices) => {
  const kit = await openButtons();
  await button(kit, 'Lead').focus();
  await kit.keyboard.press('Enter');
  await kit.keyboard.press('Enter');
  await kit.clock.runFor(restMs);
  await kit.keyboard.press('ArrowDown');
  expect([await kit.title(), await notice(kit).count()]).toEqual(['Pressed: Lead', notices]);
});

/** Adds a shortcut key to the page that opens a text box. */
const openByKey = (kit: Kit) =>
  kit.evaluate(() => {
    // Listens in the bubbling phase, after the listeners of the guard. A key that the guard drops
    // doesn't get here, so an opened box proves that the key was let through.
    window.addEventListener('keydown', event => {
      if (event.key !== 'b' || document.activeElement?.matches('input')) return;
      // Without this, the browser would type the b into the box, since the box has the focus by
      // the time the key takes effect.
      event.preventDefault();
      const box = document.createElement('input');
      box.ariaLabel = 'Opened';
      document.body.prepend(box);
      box.focus();
    });
  });

test('after an ignored second Enter, a shortcut key of the page still works', async () => {
  const kit = await openButtons();
  await openByKey(kit);
  await button(kit, 'Lead').focus();
  for (const key of ['Enter', 'Enter', 'b']) await kit.keyboard.press(key);
  expect([await kit.getByLabel('Opened').count(), await notice(kit).count()]).toEqual([1, 0]);
});

test('the key that opens a text box types nothing into it while the key is held down or pressed twice by a trembling hand', async () => {
  const kit = await openButtons();
  await openByKey(kit);
  await kit.keyboard.press('b');
  // The second b comes after 50 ms, below the 80 ms of TREMBLES_MS, and the third is a repeat
  // because the key is still down. Neither may type anything, while the two typed after the keyup
  // are separate presses and do.
  await kit.clock.runFor(50);
  await kit.keyboard.down('b');
  await kit.clock.runFor(400);
  await kit.keyboard.down('b');
  await kit.keyboard.up('b');
  await kit.keyboard.type('bb');
  expect(await kit.getByLabel('Opened').inputValue()).toBe('bb');
});

test('the notice is announced again after a pause, because screen readers are silent while keys are pressed', async () => {
  const kit = await openKit('dialogs', { clockAt: '2026-11-08T06:30:00Z' });
  await takePayment(kit);
  await kit.keyboard.press('x');
  // Holds on to the element that is on the page now. To have the words announced again, the notice
  // replaces this element, so it is then no longer connected.
  const words = await notice(kit).elementHandle();
  const isSaidAnew = () => words?.evaluate(words => !words.isConnected);
  await kit.clock.runFor(500);
  await kit.keyboard.press('x');
  // At this point 1000 ms have passed since the first x but 500 since the second. As each ignored
  // key restarts the 700 ms, nothing is announced yet, and the 200 ms below complete them.
  await kit.clock.runFor(500);
  expect(await isSaidAnew()).toBe(false);
  await kit.clock.runFor(200);
  expect(await isSaidAnew()).toBe(true);
});

/** Adds a text box with the focus. The title of the page tells which text the page was notified of. */
const openTextBox = (kit: Kit) =>
  kit.evaluate(() => {
    const box = document.createElement('input');
    box.ariaLabel = 'Value';
    document.body.prepend(box);
    // The title changes only through an input event, so it shows what the page's own listeners
    // were told, which can differ from what the box holds.
    box.addEventListener('input', () => {
      document.title = box.value;
    });
    box.focus();
  });

test('Enter does not answer a dialog that opened by itself while the user was typing, until the user could see it', async () => {
  const kit = await openKit('dialogs', { clockAt: '2026-11-08T06:30:00Z' });
  const openByItself = () => kit.getByRole('button', { name: 'Open md' }).dispatchEvent('click');
  await openTextBox(kit);
  await kit.keyboard.type('5');
  await openByItself();
  await kit.keyboard.press('Enter');
  expect([await kit.getByRole('dialog').count(), await notice(kit).count()]).toEqual([1, 1]);
  for (const key of ['Escape', 'Escape']) {
    await kit.keyboard.press(key);
    await kit.clock.runFor(UNSEEN_MS);
  }
  await kit.getByLabel('Value').focus();
  await kit.keyboard.type('5');
  await openByItself();
  // The same steps as above, except for this pause. After UNSEEN_MS the user can have seen the
  // dialog, so Enter answers it and it closes without a notice.
  await kit.clock.runFor(UNSEEN_MS);
  await kit.keyboard.press('Enter');
  expect([await kit.getByRole('dialog').count(), await notice(kit).count()]).toEqual([0, 0]);
});

test('text that an input method composes after the notice has appeared is removed, also if the word began before', async () => {
  const kit = await openKit('dialogs');
  await openTextBox(kit);
  await kit.keyboard.type('x');
  // Removes the box that took the x, so that the next key was meant for something that is gone.
  await kit.evaluate(() => document.activeElement?.remove());
  await openTextBox(kit);
  await compose(kit, '१');
  // The key was typed for the removed text box, so it brings the notice.
  await kit.evaluate(() => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  expect(await notice(kit).count()).toBe(1);
  await composeWord(kit, '१२३');
  // The box keeps what was composed before the notice. The title must agree, because a page that
  // was told of the longer text would go on working with a value that the box no longer shows.
  expect([await kit.getByLabel('Value').inputValue(), await kit.title()]).toEqual(['१', '१']);
});

test('after a digit that no control takes, a text box ignores the next keys, also if a program types them without naming them', async () => {
  const kit = await openKit('dialogs');
  await kit.keyboard.type('3');
  await openTextBox(kit);
  const program = await kit.context().newCDPSession(kit);
  // Such a key event has a text but no usable name in its key property. The guard therefore can't
  // tell from the name that a character is being typed, and must still keep the 7 out of the box.
  await program.send('Input.dispatchKeyEvent', { type: 'keyDown', key: 'Unidentified', text: '7' });
  expect([await kit.getByLabel('Value').inputValue(), await notice(kit).count()]).toEqual(['', 1]);
});
