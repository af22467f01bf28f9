import { expect, inject, test } from 'vitest';
import { readFaintWords } from '../../ui-kit/test/faint-words.ts';
import { openPage } from '../../ui-kit/test/pages.ts';
import type {} from './gallery.tsx';

test('every scene is drawn without a complaint, inside a narrow window, in words that are legible in both themes', async () => {
  const page = await openPage('ui/page/', { viewport: { width: 1024, height: 768 } });
  await page.waitForFunction(() => window.scenes);
  const scenes = await page.evaluate(() => window.scenes ?? []);
  const faults: string[] = [];
  let shown = '';
  page.on('pageerror', error => faults.push(`${shown}: ${error.message}`));
  page.on('console', message => message.type() === 'error' && faults.push(`${shown}: ${message.text()}`));
  for (const scene of scenes) {
    shown = scene;
    await page.goto('about:blank');
    await page.goto(`${inject('pages')}ui/page/scene.html#${scene}`);
    await page.getByRole('main').waitFor();
    await page.waitForTimeout(50);
    for (const theme of ['light', 'dark']) {
      await page.evaluate(theme => document.documentElement.setAttribute('data-theme', theme), theme);
      faults.push(...(await page.evaluate(readFaintWords)).map(words => `${scene}, ${theme}: faint: ${words}`));
    }
    const isCut = await page.evaluate(() => document.documentElement.scrollWidth > window.innerWidth);
    if (isCut) faults.push(`${scene}: wider than the window`);
  }
  expect(faults).toEqual([]);
}, 300_000);
