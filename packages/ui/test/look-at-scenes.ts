import type axe from 'axe-core';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { readFaintWords } from '../../ui-kit/test/faint-words.ts';
import { openPage, showPage } from '../../ui-kit/test/pages.ts';
import type {} from '../page/gallery.tsx';
import type {} from '../page/show-scene.tsx';

const WINDOWS = 3;

declare global {
  interface Window {
    axe: typeof axe;
  }
}

const STANDARD: axe.RunOptions = {
  runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
  rules: {
    // Measured here in both themes.
    'color-contrast': { enabled: false },
    // The names of many buttons say for which row or with which key they work, amid the words that are drawn.
    'label-content-name-mismatch': { enabled: false },
    // The browser itself brings Tab to a pane that scrolls and holds nothing to press.
    'scrollable-region-focusable': { enabled: false },
  },
  resultTypes: ['violations'],
  preload: false,
};

/** What would shut out people who don't see the screen or use no mouse. */
export async function readBarriers(page: Page): Promise<string[]> {
  const isReady = await page.evaluate(() => 'axe' in window);
  if (!isReady) {
    await showPage(page);
    // By its address the browser keeps it compiled, which it does with no text that a test hands over.
    await page.addScriptTag({ url: '/axe.js' });
  }
  const found = await page.evaluate(async standard => {
    const { violations } = await window.axe.run(standard);
    return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => ({ id, html })));
  }, STANDARD);
  // An ⓘ takes the pointer on 24 px, beyond the circle that is measured.
  const isHint = ({ id, html }: (typeof found)[number]) => id === 'target-size' && html.includes('aria-label="About ');
  return found.filter(barrier => !isHint(barrier)).map(({ id, html }) => `${id}: ${html}`);
}

async function listScenes(): Promise<string[]> {
  const gallery = await openPage('ui/page/');
  await gallery.waitForFunction(() => window.scenes);
  return gallery.evaluate(() => window.scenes ?? []);
}

/** Goes through the scenes that no other window has taken yet. */
async function look(scenes: string[], faults: string[]) {
  const page = await openPage('ui/page/scene.html', { viewport: { width: 1024, height: 768 } });
  let found: string[] = [];
  page.on('pageerror', error => found.push(error.message));
  page.on('console', message => message.type() === 'error' && found.push(message.text()));
  for (let scene = scenes.pop(); scene; scene = scenes.pop()) {
    found = [];
    await page.evaluate(scene => window.showScene(scene), scene);
    await readFaults(page, found);
    if (found.length === 0) continue;
    // One scene may leave something to the next. What counts is how it looks on a page of its own.
    found = [];
    await page.goto(new URL(`?alone=${scene}#${scene}`, page.url()).href);
    await readFaults(page, found);
    faults.push(...found.map(fault => `${scene}: ${fault}`));
  }
}

/** Adds what is wrong with the scene that shows. */
async function readFaults(page: Page, found: string[]) {
  await page.getByRole('main').waitFor();
  await page.waitForTimeout(50);
  for (const theme of ['light', 'dark']) {
    await page.evaluate(theme => document.documentElement.setAttribute('data-theme', theme), theme);
    for (const words of await page.evaluate(readFaintWords)) found.push(`faint in the ${theme} theme: ${words}`);
  }
  if (await page.evaluate(() => document.documentElement.scrollWidth > window.innerWidth)) found.push('wider than the window');
  found.push(...(await readBarriers(page)));
}

/** As many scenes as there are screens, on a computer that may be busy, in ms. */
export const SCENES_TIMEOUT = 900_000;

/** Every scene is drawn without a complaint, inside a narrow window, legible in both themes and open to everyone. */
export async function lookAtScenes(isWanted: (scene: string) => boolean): Promise<void> {
  const scenes = (await listScenes()).filter(isWanted);
  expect(scenes).not.toEqual([]);
  const faults: string[] = [];
  await Promise.all(Array.from({ length: WINDOWS }, () => look(scenes, faults)));
  expect(faults).toEqual([]);
}
