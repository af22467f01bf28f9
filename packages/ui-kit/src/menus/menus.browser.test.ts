/*
 * Drives the menus in a browser with keys and clicks, and checks three things from outside: which
 * element has the focus, whether a menu is still there, and what the specimen says was reported to
 * it. Each test opens the kit anew, so that no choice carries over. Within a test the steps build
 * on one another, and their order matters. The last test calls `initials` directly and needs no
 * page.
 */
import { describe, expect, test } from 'vitest';
import { type Kit, openKit } from '../../test/kit.ts';
import { initials } from './user-menu.tsx';

/**
 * Buttons with an `aria-label` are told by it, and other elements by their text, as with most menu
 * items here.
 */
const focused = (kit: Kit) =>
  kit.evaluate(() => document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent);
const reported = (kit: Kit, name: string) => kit.specimen(name).getByRole('status').innerText();

async function press(kit: Kit, ...keys: string[]) {
  for (const key of keys) await kit.keyboard.press(key);
}

describe('a row menu', () => {
  test('moves the focus among its enabled items, and wraps around at the ends', async () => {
    const kit = await openKit('menus');
    await kit.getByRole('button', { name: 'More for Asha Nair' }).focus();
    // The Up key leaves a closed menu closed. Only the Down key opens it, with the focus on the
    // first item.
    await press(kit, 'ArrowUp');
    expect(await kit.getByRole('menu').count()).toBe(0);
    await press(kit, 'ArrowDown');
    expect(await focused(kit)).toBe('Print labels');
    // Up from the first item wraps to the last one, and Down from there wraps back.
    await press(kit, 'ArrowUp');
    expect(await focused(kit)).toBe('Ask first');
    await press(kit, 'ArrowDown');
    expect(await focused(kit)).toBe('Print labels');
    await press(kit, 'End');
    expect(await focused(kit)).toBe('Ask first');
  });

  test('opens by the Down key whenever its button gets the focus, but not right after an item was chosen', async () => {
    const kit = await openKit('menus');
    // Presses the given keys, then Down, and tells whether a menu is open afterwards. It leaves
    // that menu open for the next step.
    const opens = async (...keys: string[]) => {
      await press(kit, ...keys, 'ArrowDown');
      return (await kit.getByRole('menu').count()) > 0;
    };
    await kit.getByRole('button', { name: 'More for Asha Nair' }).focus();
    // The calls run in this order. Esc closes the menu that the first call left open, and Down
    // then opens it again.
    expect([await opens(), await opens('Escape')]).toEqual([true, true]);
    await kit.getByRole('menuitem', { name: 'Print labels' }).click();
    expect(await opens()).toBe(false);
    // Tab and Shift+Tab leave the button and come back. This new focus ends the pause that
    // followed the choice.
    expect(await opens('Tab', 'Shift+Tab')).toBe(true);
    await kit.getByRole('menuitem', { name: 'Print labels' }).click();
    // The click on plain text takes the focus off the button, and Tab goes on from there to a menu
    // button.
    await kit.getByText('Row menu states').click();
    expect(await opens('Tab')).toBe(true);
    await kit.getByRole('menuitem', { name: 'Ask first' }).click();
    // This item opened a dialog, so Esc closes the dialog here. The focus it gives back to the
    // button still counts as following a choice, and Down opens nothing.
    expect(await opens('Escape')).toBe(false);
  });

  test('closes on Esc without passing the key to the screen, and returns the focus to its button', async () => {
    const kit = await openKit('menus');
    await kit.getByRole('button', { name: 'More for Asha Nair' }).click();
    await press(kit, 'Escape');
    expect([await focused(kit), await kit.getByRole('menu').count()]).toEqual(['More for Asha Nair', 0]);
    expect(await reported(kit, 'Row menu states')).toBe('Reported: nothing');
  });

  test('still handles Esc after a click on a disabled item', async () => {
    const kit = await openKit('menus');
    await kit.getByRole('button', { name: 'More for Asha Nair' }).click();
    // Without `force`, the click would wait for the item to become enabled until the test timed
    // out.
    await kit.getByRole('menuitem', { name: 'Edit' }).click({ force: true });
    await press(kit, 'Escape');
    expect([await focused(kit), await kit.getByRole('menu').count()]).toEqual(['More for Asha Nair', 0]);
    expect(await reported(kit, 'Row menu states')).toBe('Reported: nothing');
  });

  test.each(['More for Asha Nair', 'Joseph Thomas Front desk'])('opened by holding Enter chooses no item: %s', async name => {
    const kit = await openKit('menus');
    await kit.getByRole('button', { name }).focus();
    // A further `down` without an `up` is sent as a repeat, as when the key is held. The first one
    // opens the menu, and the other three must not choose the item that has the focus by then.
    for (let times = 0; times < 4; times++) await kit.keyboard.down('Enter');
    expect(await kit.getByRole('menu').count()).toBe(1);
    await kit.keyboard.up('Enter');
    expect(await reported(kit, 'Row menu states')).toBe('Reported: nothing');
  });

  test('gets the focus back from a dialog that one of its items opened', async () => {
    const kit = await openKit('menus');
    await kit.getByRole('button', { name: 'More for Asha Nair' }).click();
    // End goes to "Ask first", the last item, and Enter opens its dialog. The item is gone when
    // the dialog closes, so the focus has to go to the menu's button instead.
    await press(kit, 'End', 'Enter');
    expect(await kit.getByRole('dialog', { name: 'Are you sure?' }).isVisible()).toBe(true);
    await press(kit, 'Escape');
    expect([await focused(kit), await reported(kit, 'Row menu states')]).toEqual(['More for Asha Nair', 'Reported: nothing']);
  });

  test('closes on a click outside, and takes the focus back only if no other control got it', async () => {
    const kit = await openKit('menus');
    const button = kit.getByRole('button', { name: 'More for Asha Nair' });
    await button.click();
    // The click closes the menu and still reaches the other button, which reports it and keeps the
    // focus.
    await kit.getByRole('button', { name: 'Elsewhere' }).click();
    expect([await focused(kit), await reported(kit, 'Row menu states')]).toEqual(['Elsewhere', 'Reported: "elsewhere"']);
    await button.click();
    // Here the focus moves without any click, and that alone closes the menu.
    await kit.getByRole('button', { name: 'Elsewhere' }).focus();
    expect([await focused(kit), await kit.getByRole('menu').count()]).toEqual(['Elsewhere', 0]);
    await button.click();
    // A heading can't take the focus, so it returns to the menu's button.
    await kit.getByRole('heading', { name: 'User menus' }).click();
    expect([await focused(kit), await kit.getByRole('menu').count()]).toEqual(['More for Asha Nair', 0]);
    await button.click();
    await press(kit, 'Tab');
    await kit.getByRole('menu').waitFor({ state: 'detached' });
    expect(await focused(kit)).toMatch(/^Invoice/);
  });

  test('opens upward at the end of a list, so that it is not cut off', async () => {
    const kit = await openKit('menus');
    const opens = async (row: string) => {
      // Names match by substring unless `exact` is set, so "Row 1" would also find a "Row 10".
      const button = kit.getByRole('button', { name: `More for ${row}`, exact: true });
      await button.click();
      // Both boxes are read before Esc removes the menu. A menu whose top edge is above that of
      // its button has opened upward.
      const [menu, from] = [await kit.getByRole('menu').boundingBox(), await button.boundingBox()];
      await press(kit, 'Escape');
      return (menu?.y ?? 0) < (from?.y ?? 0) ? 'up' : 'down';
    };
    expect([await opens('Row 1'), await opens('Row 5')]).toEqual(['down', 'up']);
  });
});

// The keys are separated by blanks, so the blank key is written as Space. In the second case the
// arrows do nothing on the closed menu, the first Enter opens it on the current option, and the
// second Enter chooses that same option, which reports nothing.
test.each([
  ['m c ArrowRight', 'nothing'],
  ['ArrowDown ArrowDown Enter Enter', 'nothing'],
  ['Enter Escape ArrowDown ArrowDown Enter Enter', 'nothing'],
  ['Enter ArrowDown Escape', 'nothing'],
  ['Enter ArrowDown Tab', 'nothing'],
  ['Enter ArrowDown Enter', '"city reference"'],
  ['Space c i t Enter', '"city reference"'],
  ['Enter End Space', '"main analyser"'],
  ['Enter m Enter', '"main analyser"'],
  ['Enter m Space', '"main analyser"'],
  ['Enter m c i t y Space r Enter', 'nothing'],
  ['Enter c i t y Space r Enter', '"city reference"'],
])('a choice menu that gets the keys %s reports %s', async (keys, what) => {
  const kit = await openKit('menus');
  // The button's name includes the current value, so this also makes sure that every case starts
  // from "Cell counter".
  await kit.getByRole('button', { name: 'Runs on: Cell counter' }).focus();
  await press(kit, ...keys.split(' '));
  expect(await reported(kit, 'Choices that act at once')).toBe(`Reported: ${what}`);
});

test('a pill menu shows the active filters, and clears one if it is chosen again or by Clear', async () => {
  const kit = await openKit('choices');
  // The name grows from "More filters" to "More filters: Late, Sent out", and the pattern has to
  // find the button in both states.
  const pill = kit.getByRole('button', { name: /^More filters(:|$)/ });
  // Each choice closes the menu, so it is opened anew every time. Options are radio items but
  // Clear is a plain item, hence the two roles.
  const choose = async (option: string) => {
    await pill.click();
    await kit
      .getByRole('menuitemradio', { name: option })
      .or(kit.getByRole('menuitem', { name: option }))
      .click();
  };
  await choose('Late');
  await choose('Sent out');
  expect([await pill.textContent(), await pill.getAttribute('aria-label'), await pill.getAttribute('title')]).toEqual([
    'Late +1 ▾',
    'More filters: Late, Sent out',
    'Late · Sent out',
  ]);
  // "Late" is active by now, so choosing it again sets its section to null and leaves "out" in the
  // other section.
  await choose('Late');
  expect(await reported(kit, 'Filter pills')).toBe('Reported: "late" null "out"');
  await choose('Clear');
  expect([await pill.textContent(), await reported(kit, 'Filter pills')]).toEqual(['More ▾', 'Reported: "late" null null']);
});

test('Tab moves through all controls of the user menu, which closes when the focus leaves it', async () => {
  const kit = await openKit('menus');
  await kit.getByRole('button', { name: /Joseph Thomas/ }).click();
  expect(await focused(kit)).toBe('Change PIN');
  await press(kit, 'Shift+Tab');
  expect(await kit.evaluate(() => (document.activeElement as HTMLInputElement).type)).toBe('radio');
  // The right arrow stays among the radio buttons. The first Tab then returns to "Change PIN", and
  // the second reaches "Log out".
  await press(kit, 'ArrowRight', 'Tab', 'Tab');
  expect(await focused(kit)).toBe('Log out');
  await press(kit, 'Shift+Tab', 'Shift+Tab', 'Escape');
  expect([await focused(kit), await kit.getByRole('menu').count()]).toEqual([expect.stringContaining('Joseph Thomas'), 0]);
  // Enter opens the menu again at "Change PIN". Three steps back lead out of it, and the focus
  // stays on the control it reached instead of returning to the menu's button.
  await press(kit, 'Enter', 'Shift+Tab', 'Shift+Tab', 'Shift+Tab');
  expect([await focused(kit), await kit.getByRole('menu').count()]).toEqual([expect.stringContaining('AN'), 0]);
});

// The first two words count, not the first and the last. A name that yields no letter, such as
// "42" or an empty one, gives a question mark.
test.each([
  ['Asha Maria Nair', 'AM'],
  ['émile', 'É'],
  ['2 (Ravi) Menon', '(M'],
  ['42', '?'],
  ['', '?'],
])('the initials of "%s" are %s', (name, letters) => {
  expect(initials(name)).toBe(letters);
});
