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
    // Contrast is measured by `readFaintWords` instead, in both themes.
    'color-contrast': { enabled: false },
    // This rule rejects names such as "Mark CBC collected" for a button that shows "Mark collected". Screen readers need the
    // longer name.
    'label-content-name-mismatch': { enabled: false },
    // This rule isn't needed, because the browser itself lets the Tab key reach a scrolling area that has no controls.
    'scrollable-region-focusable': { enabled: false },
  },
  resultTypes: ['violations'],
  preload: false,
};

/** Returns the page's accessibility problems. */
export async function readBarriers(page: Page): Promise<string[]> {
  const isReady = await page.evaluate(() => 'axe' in window);
  if (!isReady) {
    await showPage(page);
    // The script is loaded by its address, since the browser then caches it in compiled form.
    await page.addScriptTag({ url: '/axe.js' });
  }
  const found = await page.evaluate(async standard => {
    const { violations } = await window.axe.run(standard);
    return violations.flatMap(({ id, nodes }) => nodes.map(({ html, target }) => ({ id, html, at: String(target[0]) })));
  }, STANDARD);
  const barriers: string[] = [];
  for (const { id, html, at } of found) {
    // The check `target-size` measures only the visible circle of the ⓘ button, and finds it too small. But the area that reacts
    // to clicks is 24 pixels wide, so this result is left out.
    const isHint = html.includes('aria-label="About ');
    if (id !== 'target-size' || !(isHint || (await isLargeEnoughAfterScrolling(page, at)))) barriers.push(`${id}: ${html}`);
  }
  return barriers;
}

/** The bar with the main buttons may cover a control until the user scrolls. The check `target-size` then finds it too small. */
const isLargeEnoughAfterScrolling = (page: Page, selector: string): Promise<boolean> =>
  page.evaluate(async selector => {
    document.querySelector(selector)?.scrollIntoView({ block: 'center' });
    const { violations } = await window.axe.run(selector, { runOnly: ['target-size'] });
    return violations.length === 0;
  }, selector);

async function listScenes(): Promise<string[]> {
  const gallery = await openPage('ui/page/');
  await gallery.waitForFunction(() => window.scenes);
  return gallery.evaluate(() => window.scenes ?? []);
}

/**
 * Checks scenes, which are pages and components with made-up data, until the shared list is empty. Several windows do this at the
 * same time.
 */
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
    // The problems in `found` may come from an earlier scene (a page or component with made-up data). So this scene is checked
    // again alone, and only that result counts.
    found = [];
    await page.goto(new URL(`?alone=${scene}#${scene}`, page.url()).href);
    await readFaults(page, found);
    faults.push(...found.map(fault => `${scene}: ${fault}`));
  }
}

/** Checks the page or component that is currently shown. Adds the problems to `found`, such as text with too little contrast. */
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

/**
 * The time limit, in milliseconds, for checking all scenes (pages and components with made-up data). It is long, since there are
 * many and the computer may be busy.
 */
export const SCENES_TIMEOUT = 900_000;

/**
 * Checks scenes, which are pages and components with made-up data. Each must cause no errors, fit into a narrow window, be
 * readable in both themes, and be accessible.
 */
export async function lookAtScenes(isWanted: (scene: string) => boolean): Promise<void> {
  const scenes = (await listScenes()).filter(isWanted);
  expect(scenes).not.toEqual([]);
  const faults: string[] = [];
  await Promise.all(Array.from({ length: WINDOWS }, () => look(scenes, faults)));
  expect(faults).toEqual([]);
}
