import type axe from 'axe-core';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { readFaintWords } from '../../ui-kit/test/faint-words.ts';
import { openPage, showPage } from '../../ui-kit/test/pages.ts';
import type {} from '../page/gallery.tsx';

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
  await showPage(page);
  // By its address the browser keeps it compiled, which it does with no text that a test hands over.
  await page.addScriptTag({ url: '/axe.js' });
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
  const address = new URL(page.url());
  let scene: string | undefined;
  const complain = (fault: string) => scene && faults.push(`${scene}: ${fault}`);
  page.on('pageerror', error => complain(error.message));
  page.on('console', message => message.type() === 'error' && complain(message.text()));
  for (scene = scenes.pop(); scene; scene = scenes.pop()) {
    // Behind the "#" alone, another scene would only have the page start once more.
    address.searchParams.set('scene', scene);
    address.hash = scene;
    await page.goto(address.href);
    await page.getByRole('main').waitFor();
    await page.waitForTimeout(50);
    for (const theme of ['light', 'dark']) {
      await page.evaluate(theme => document.documentElement.setAttribute('data-theme', theme), theme);
      for (const words of await page.evaluate(readFaintWords)) complain(`faint in the ${theme} theme: ${words}`);
    }
    const isCut = await page.evaluate(() => document.documentElement.scrollWidth > window.innerWidth);
    if (isCut) complain('wider than the window');
    for (const barrier of await readBarriers(page)) complain(barrier);
  }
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
