// Starts the application from its sources, after setting up what is missing on this computer.
import { pathToFileURL } from 'node:url';
import { hasDisplay } from '../src/shell/browser.ts';
import { findOrCreateFolders } from '../src/shell/folders.ts';
import { claimSingleInstance, tellRunningCopy } from '../src/shell/single-instance.ts';
import { BACK_END_SCRIPT, buildApplication } from './build.ts';
import { needsDemoLab, openDemoLab } from './demo-lab.ts';
import { needsOwnKeyStore, openOwnKeyStore } from './key-store.ts';
import { installSystemPackages } from './system-packages.ts';

const { userData } = findOrCreateFolders(false, process.env);
let isSetUp = false;
/**
 * Called when the user starts the application again. Returns true to end that second process. Returns false if the running
 * application is about to end; the second process then takes its place.
 */
const isGoingOn = () => !isSetUp || tellRunningCopy(userData);
if ((await tellRunningCopy(userData)) || !(await claimSingleInstance(userData, isGoingOn, 'setting-up'))) {
  console.log('The application is started already; its window comes to the front.');
  process.exit();
}

const withKeyStore = needsOwnKeyStore(userData);
installSystemPackages({ withKeyStore });
const [keyStore, demoLab] = await Promise.all([
  withKeyStore ? openOwnKeyStore(userData) : undefined,
  needsDemoLab(userData) ? openDemoLab(userData) : undefined,
  // Tests set this variable, since they have already built the application.
  process.env.ORVANE_IS_BUILT ? undefined : buildApplication(),
]);
if (keyStore) process.env.DBUS_SESSION_BUS_ADDRESS = keyStore;
if (demoLab) process.env.ORVANE_SERVER_URL = demoLab;

if (!hasDisplay()) {
  const folder = process.env.ORVANE_USER_DATA ? `ORVANE_USER_DATA='${userData}' ` : '';
  console.log(`\nThere is no display here, so the window runs unseen. To look at it: ${folder}npm run picture`);
}
// Makes error messages show the lines of the source files instead of the built files.
process.setSourceMapsEnabled(true);
isSetUp = true;
await import(pathToFileURL(BACK_END_SCRIPT).href);
