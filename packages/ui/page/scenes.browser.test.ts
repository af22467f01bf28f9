import { expect, test } from 'vitest';
import { readFaintWords } from '../../ui-kit/test/faint-words.ts';
import { openPage } from '../../ui-kit/test/pages.ts';
import type {} from './gallery.tsx';

const WINDOWS = 3;

async function listScenes(): Promise<string[]> {
  const gallery = await openPage('ui/page/');
  await gallery.waitForFunction(() => window.scenes);
  return gallery.evaluate(() => window.scenes ?? []);
}

/** Goes through the scenes that no other window has taken yet. */
async function look(scenes: string[], faults: string[]) {
  const page = await openPage('ui/page/scene.html', { viewport: { width: 1024, height: 768 } });
  const address = page.url();
  let scene: string | undefined;
  const complain = (fault: string) => scene && faults.push(`${scene}: ${fault}`);
  page.on('pageerror', error => complain(error.message));
  page.on('console', message => message.type() === 'error' && complain(message.text()));
  for (scene = scenes.pop(); scene; scene = scenes.pop()) {
    await page.goto('about:blank');
    await page.goto(`${address}#${scene}`);
    await page.getByRole('main').waitFor();
    await page.waitForTimeout(50);
    for (const theme of ['light', 'dark']) {
      await page.evaluate(theme => document.documentElement.setAttribute('data-theme', theme), theme);
      for (const words of await page.evaluate(readFaintWords)) complain(`faint in the ${theme} theme: ${words}`);
    }
    const isCut = await page.evaluate(() => document.documentElement.scrollWidth > window.innerWidth);
    if (isCut) complain('wider than the window');
  }
}

// As many scenes as there are screens, on a computer that may be busy.
test('every scene is drawn without a complaint, inside a narrow window and legible in both themes', {
  timeout: 900_000,
}, async () => {
  const scenes = await listScenes();
  const faults: string[] = [];
  await Promise.all(Array.from({ length: WINDOWS }, () => look(scenes, faults)));
  expect(faults).toEqual([]);
});
