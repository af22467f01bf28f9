// A script that saves a picture of the application's window, if the application is running without a display.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { findOrCreateFolders } from '../src/shell/folders.ts';
import { requestHeadlessScreenshot } from '../src/shell/pictures.ts';

const picture = await requestHeadlessScreenshot(findOrCreateFolders(false, process.env).userData);
if (!picture) {
  console.error('There is no window to look at. Start the application first: npm start');
  process.exit(1);
}
const path = resolve(process.argv[2] ?? 'dist/picture.png');
mkdirSync(dirname(path), { recursive: true });
writeFileSync(path, picture, { mode: 0o600 });
console.log(path);
