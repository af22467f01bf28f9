import { expect, test } from 'vitest';
import { type Kit, openKit, showChapter } from '../../test/kit.ts';
import { lookUp } from '../../test/pages.ts';
import { LOOKS_UP_MS, UNSEEN_MS } from './notice.ts';

const notice = (kit: Kit) => kit.getByText('The screen changed while you were typing.');
const answer = (kit: Kit, name: 'Server accepts' | 'Server refuses') => kit.getByRole('button', { name }).dispatchEvent('click');

/** What stands beside an open dialog may show, and is yet not read out. */
async function isHeard(kit: Kit): Promise<boolean> {
  const tree = await kit.context().newCDPSession(kit);
  const { nodes } = await tree.send('Accessibility.getFullAXTree');
  return nodes.some(({ role, ignored }) => role?.value === 'alert' && !ignored);
}

async function takePayment(kit: Kit) {
  await kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' }).focus();
  await kit.keyboard.press('Enter');
  await kit.keyboard.type('500');
  await kit.keyboard.press('Enter');
}

test('what is typed on while a dialog waits goes nowhere, also after the answer, until Esc', async () => {
  const kit = await openKit('dialogs');
  await takePayment(kit);
  await kit.keyboard.press('ArrowDown');
  await notice(kit).waitFor();
  await answer(kit, 'Server accepts');
  await kit.getByRole('dialog').waitFor({ state: 'detached' });
  await kit.keyboard.press('Enter');
  expect([await kit.getByRole('dialog').count(), await notice(kit).count()]).toEqual([0, 1]);
  await kit.keyboard.press('Escape');
  expect(await notice(kit).count()).toBe(0);
  await kit.keyboard.press('Enter');
  await kit.getByRole('dialog').waitFor();
});

test('nothing typed is taken while the notice stands, and a click ends it once it could be seen', async () => {
  const kit = await openKit('dialogs', { clockAt: '2026-11-08T06:30:00Z' });
  const amount = kit.getByLabel('Amount');
  await takePayment(kit);
  await kit.keyboard.type('x');
  await answer(kit, 'Server refuses');
  await kit.clock.runFor(10 * LOOKS_UP_MS);
  await kit.keyboard.type('1');
  // Every further click too early would otherwise put it off again.
  for (const _ of [1, 2]) {
    await amount.click();
    await kit.clock.runFor(UNSEEN_MS - 200);
  }
  expect([await amount.inputValue(), await notice(kit).count()]).toEqual(['500', 1]);
  await amount.click();
  await kit.keyboard.type('1');
  expect([await amount.inputValue(), await notice(kit).count()]).toEqual(['5001', 0]);
});

test('a letter that a question has no use for takes all that follows along', async () => {
  const kit = await openKit('dialogs');
  await kit.getByRole('button', { name: 'Open md' }).click();
  await kit.keyboard.type('31');
  await kit.keyboard.press('Enter');
  expect([await kit.getByRole('dialog').count(), await notice(kit).count(), await isHeard(kit)]).toEqual([1, 1, true]);
  // The key that ends it does nothing else.
  await kit.keyboard.press('Escape');
  expect(await kit.getByRole('dialog').count()).toBe(1);
});

test('what is typed on after its box has gone presses nothing', async () => {
  const kit = await openKit('dialogs');
  const opener = kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' });
  await opener.click();
  await kit.keyboard.type('5');
  await kit.getByRole('button', { name: 'Cancel (Esc)' }).dispatchEvent('click');
  await kit.keyboard.press('Enter');
  expect([await kit.getByRole('dialog').count(), await notice(kit).count()]).toEqual([0, 1]);
});

test('whoever comes back after their box has gone, as to a window that locked itself, is heard at once', async () => {
  const kit = await openKit('dialogs');
  await kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' }).click();
  await kit.keyboard.type('5');
  await kit.getByRole('button', { name: 'Cancel (Esc)' }).dispatchEvent('click');
  await kit.waitForTimeout(LOOKS_UP_MS);
  await kit.keyboard.press('Enter');
  await kit.getByRole('dialog').waitFor();
  expect(await notice(kit).count()).toBe(0);
});

test('the same button takes every press while it says the same, any other only once it could be seen', async () => {
  const kit = await openKit('days');
  const stepper = kit.specimen('Day without bounds');
  await stepper.getByRole('button', { name: 'Next day' }).focus();
  for (const _ of [1, 2, 3]) await kit.keyboard.press('Enter');
  expect((await stepper.getByRole('status').innerText()).split('" "')).toHaveLength(3);
  await showChapter(kit, 'menus');
  const menu = kit.locator('[aria-haspopup=menu]').first();
  await menu.dblclick();
  expect(await menu.getAttribute('aria-expanded')).toBe('true');
  await lookUp(kit);
  await menu.click();
  expect(await menu.getAttribute('aria-expanded')).toBe('false');
});

test('the notice may come into a dialog that goes in the same moment', async () => {
  const kit = await openKit('dialogs');
  await takePayment(kit);
  await kit.evaluate(async () => {
    const accepts = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Server accepts');
    const press = new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true, cancelable: true });
    accepts?.click();
    document.activeElement?.dispatchEvent(press);
  });
  await kit.getByRole('dialog').waitFor({ state: 'detached' });
  await notice(kit).waitFor();
});

/** Three buttons: one that ticks, one that says something else after each press, and one that leads to it. */
async function openButtons() {
  const kit = await openKit('dialogs', { clockAt: '2026-11-08T06:30:00Z' });
  await kit.evaluate(() => {
    const [tick, turn, lead] = ['Tick', 'Turn', 'Lead'].map(name => {
      const button = document.createElement('button');
      button.textContent = name;
      button.style.display = 'block';
      button.addEventListener('click', () => {
        document.title += ` ${name}`;
      });
      document.body.prepend(button);
      return button;
    });
    document.title = 'Pressed:';
    tick?.setAttribute('aria-pressed', 'false');
    tick?.addEventListener('click', () => tick.setAttribute('aria-pressed', String(tick.ariaPressed !== 'true')));
    turn?.addEventListener('click', () => turn.append('ed'));
    lead?.addEventListener('click', () => turn?.focus());
  });
  return kit;
}
const button = (kit: Kit, name: string) => kit.getByRole('button', { name, exact: true });

const PRESSES: [what: string, pressed: string, press: (kit: Kit) => Promise<unknown>][] = [
  ['the second of two quick clicks, for what the first one changed, is none', 'Turn', kit => button(kit, 'Turn').dblclick()],
  ['a tick takes both of two quick clicks', 'Tick Tick', kit => button(kit, 'Tick').dblclick()],
  [
    'with a scroll between them two clicks are two',
    'Turn Turn',
    async kit => {
      await button(kit, 'Turn').click();
      await kit.mouse.wheel(0, 1);
      await button(kit, 'Turned').click();
    },
  ],
  [
    'a click meant for what the page showed half a second ago counts',
    'Turn Turn',
    async kit => {
      await button(kit, 'Turn').click();
      await kit.clock.runFor(UNSEEN_MS);
      await button(kit, 'Turned').click();
    },
  ],
  [
    'Enter where the keyboard was led long ago counts, though the page has just changed',
    'Lead Turn',
    async kit => {
      await button(kit, 'Lead').focus();
      await kit.keyboard.press('Enter');
      await kit.clock.runFor(LOOKS_UP_MS);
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

test('what is typed on after a dropped second Enter goes nowhere, from the first letter that nothing takes', async () => {
  const kit = await openButtons();
  await button(kit, 'Lead').focus();
  await kit.keyboard.press('Enter');
  await kit.keyboard.press('Enter');
  expect([await kit.title(), await notice(kit).count()]).toEqual(['Pressed: Lead', 0]);
  await kit.keyboard.type('Jetty');
  await kit.keyboard.press('Enter');
  expect([await kit.title(), await notice(kit).count()]).toEqual(['Pressed: Lead', 1]);
});

test.each([
  ['within the time of looking up', LOOKS_UP_MS - 100, 1],
  ['later', LOOKS_UP_MS, 0],
])('an arrow after a dropped second Enter leads on from nothing unseen: %s', async (_, restMs, notices) => {
  const kit = await openButtons();
  await button(kit, 'Lead').focus();
  await kit.keyboard.press('Enter');
  await kit.keyboard.press('Enter');
  await kit.clock.runFor(restMs);
  await kit.keyboard.press('ArrowDown');
  expect([await kit.title(), await notice(kit).count()]).toEqual(['Pressed: Lead', notices]);
});

/** A key of the page, heard since a moment ago, that opens a box to type in. */
const openByKey = (kit: Kit) =>
  kit.evaluate(() => {
    window.addEventListener('keydown', event => {
      if (event.key !== 'b' || document.activeElement?.matches('input')) return;
      event.preventDefault();
      const box = document.createElement('input');
      box.ariaLabel = 'Opened';
      document.body.prepend(box);
      box.focus();
    });
  });

test('a letter that the page takes counts after a dropped second Enter', async () => {
  const kit = await openButtons();
  await openByKey(kit);
  await button(kit, 'Lead').focus();
  for (const key of ['Enter', 'Enter', 'b']) await kit.keyboard.press(key);
  expect([await kit.getByLabel('Opened').count(), await notice(kit).count()]).toEqual([1, 0]);
});

test('the key that opens a box types nothing into it while it is held down or trembles', async () => {
  const kit = await openButtons();
  await openByKey(kit);
  await kit.keyboard.press('b');
  await kit.clock.runFor(50);
  await kit.keyboard.down('b');
  await kit.clock.runFor(400);
  await kit.keyboard.down('b');
  await kit.keyboard.up('b');
  await kit.keyboard.type('bb');
  expect(await kit.getByLabel('Opened').inputValue()).toBe('bb');
});

test('the notice is said again once no key has been pressed for a while, when screen readers speak', async () => {
  const kit = await openKit('dialogs', { clockAt: '2026-11-08T06:30:00Z' });
  await takePayment(kit);
  await kit.keyboard.press('x');
  const words = await notice(kit).elementHandle();
  const isSaidAnew = () => words?.evaluate(words => !words.isConnected);
  await kit.clock.runFor(500);
  await kit.keyboard.press('x');
  await kit.clock.runFor(500);
  expect(await isSaidAnew()).toBe(false);
  await kit.clock.runFor(200);
  expect(await isSaidAnew()).toBe(true);
});
