// Saves pictures of scenes (pages and components with made-up data) in dist/pictures. Each argument is a scene or a file of
// scenes:
//   npx node packages/ui/test/pictures.ts admin/staff overview/home/Empty
import { mkdir } from 'node:fs/promises';
import type { Page } from 'playwright-core';
import { launchBrowser } from '../../ui-kit/test/browser.ts';
import { servePages } from '../../ui-kit/test/served-pages.ts';
import type {} from '../page/gallery.tsx';

const WIDTHS = [1320, 1024];
const FOLDER = 'dist/pictures';

/**
 * The first two entries are the paths of Node and of this script. Without arguments the list is
 * empty, so no scene matches and no picture is saved.
 */
const wanted = process.argv.slice(2);
const pages = await servePages();
const browser = await launchBrowser();
await mkdir(FOLDER, { recursive: true });
for (const colorScheme of ['light', 'dark'] as const) {
  for (const width of WIDTHS) {
    const context = await browser.newContext({ viewport: { width, height: 800 }, colorScheme, reducedMotion: 'reduce' });
    const page = await context.newPage();
    page.on('pageerror', error => console.error(error.message));
    for (const scene of await scenesOf(page)) {
      // The addresses of two scenes differ only after the #, so going straight from one to the
      // next wouldn't load the page again. The blank page in between forces a fresh load.
      await page.goto('about:blank');
      await page.goto(`${pages.url}ui/page/scene.html#${scene}`);
      await page.getByRole('main').waitFor();
      await page.waitForTimeout(500);
      // Slashes would be taken for folders, so `overview/home/Empty` becomes
      // `overview-home-Empty-1320-light.png`.
      const path = `${FOLDER}/${scene.replaceAll('/', '-')}-${width}-${colorScheme}.png`;
      await page.screenshot({ path });
      console.log(path);
    }
  }
}
await browser.close();
pages.close();

async function scenesOf(page: Page): Promise<string[]> {
  await page.goto(`${pages.url}ui/page/`);
  await page.waitForFunction(() => window.scenes);
  const all = await page.evaluate(() => window.scenes ?? []);
  // The added slash makes only whole parts of the address match: `admin/staff` selects
  // `admin/staff/Empty`, but not `admin/staffing/Empty`.
  return all.filter(scene => wanted.some(one => scene === one || scene.startsWith(`${one}/`)));
}
