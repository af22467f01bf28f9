// Enter in the search of a list, if this opens no invoice.
import { expect, test } from 'vitest';
import { letPass, openScene, type SceneWindow } from '../../test/scene.ts';

const open = (address: string) => openScene(address, { clockAt: '2026-11-08T07:00:00Z' });
/**
 * Keeps only the first word of each label, the invoice number, in the order of the list.
 */
const rows = (scene: SceneWindow) =>
  scene.locator('[data-row]').evaluateAll(rows => rows.map(row => row.ariaLabel?.split(' ')[0]));
const openRow = (scene: SceneWindow) =>
  scene.evaluate(() => document.querySelector('[data-row][aria-current]')?.ariaLabel?.split(' ')[0] ?? null);

/**
 * Waits 2.5 seconds after every key, so that each one acts on a settled screen.
 */
async function press(scene: SceneWindow, ...keys: string[]) {
  for (const key of keys) {
    await scene.keyboard.press(key);
    await letPass(scene, 2500);
  }
}

async function searchFor(scene: SceneWindow, typed: string) {
  await scene.getByRole('searchbox').fill(typed);
  await letPass(scene, 1000);
}

// `listed` holds the rows before Enter, and `hidden` those that Enter adds below them. For “ee” on
// the first screen, R1-010 and R1-042 are followed by R1-011 and R1-004.
test.each([
  ['front-desk/invoices/Day', 'ee', ['R1-010', 'R1-042'], ['R1-011', 'R1-004']],
  ['front-desk/invoices/MoneyOfCashier', 'patient', ['R1-008', 'R1-004', 'R1-002'], ['R1-009', 'R1-006']],
  ['front-desk/handover/Reports', 'ee', ['R1-042', 'R1-010'], ['R1-011', 'R1-004']],
  ['laboratory/worklist/Enter', 'amm', ['R1-011'], ['R1-004']],
  ['laboratory/worklist/Collect', 'evi', ['R1-005'], ['R1-010']],
])('%s: Enter after “%s” lists the hidden patients below the others, and opens nobody until ↓ is pressed', async (...row) => {
  const [address, typed, listed, hidden] = row;
  const scene = await open(address);
  // Only this screen needs a status filter to hide some of the matches.
  if (address.endsWith('Day')) {
    await scene.getByRole('button', { name: /^Status/ }).click();
    await letPass(scene, 1000);
    await scene.getByRole('menuitemradio', { name: /^Ready/ }).click();
    await letPass(scene, 1000);
  }
  await searchFor(scene, typed);
  expect(await rows(scene)).toEqual(listed);
  // Pressing Enter again must not open the first row either.
  await press(scene, 'Enter', 'Enter', 'Enter');
  expect([await rows(scene), await openRow(scene)]).toEqual([[...listed, ...hidden], null]);
  await scene.getByText('Press ↑ or ↓ to choose an invoice.').waitFor();
  await press(scene, 'ArrowDown');
  expect(await openRow(scene)).toBe(listed[0]);
});

test('if no invoice is open, a value typed after Enter in the empty search doesn’t become the number of another patient', async () => {
  const scene = await open('laboratory/worklist/ToCount');
  // The invoice that was open last has left the computer.
  await scene.evaluate(() => {
    // Replaces the last quoted text before the closing braces with an id that no invoice has.
    // `window.name` survives a reload, so the screen then looks for this invoice in vain.
    window.name = window.name.replace(/"[^"]*"(?=}}}$)/, '"gone"');
  });
  await scene.reload();
  await letPass(scene, 1000);
  expect([await rows(scene), await openRow(scene)]).toEqual([['R1-001', 'R1-002'], null]);
  await scene.getByRole('searchbox').focus();
  await scene.keyboard.press('Enter');
  await letPass(scene, 1200);
  // The keys follow each other quickly, like a typed value. If the search box took the 2, it could
  // mean R1-002, which is in the list.
  for (const key of ['2', 'Enter']) {
    await scene.keyboard.press(key);
    await letPass(scene, 300);
  }
  expect(await openRow(scene)).toBe(null);
});
