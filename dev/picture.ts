// Takes a picture of a window that runs without a display, and tells where Playwright can drive it.
import { existsSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { chromium } from 'playwright-core';
import { openFolders } from '../src/shell/folders.ts';

const { userData } = openFolders(false, process.env);
const portFile = join(userData, 'window/DevToolsActivePort');
const address = `http://127.0.0.1:${existsSync(portFile) ? readFileSync(portFile, 'utf8').split('\n')[0] : ''}`;
const browser = await chromium.connectOverCDP(address).catch(() => {
  console.error('There is no window to look at. Start the application first: npm start');
  process.exit(1);
});
const path = resolve(process.argv[2] ?? 'dist/picture.png');
await browser.contexts()[0]?.pages()[0]?.screenshot({ path });
await browser.close();
console.log(`${path}\nTo click in it: chromium.connectOverCDP('${address}')`);
