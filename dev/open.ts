// Opens the application from its sources, with what this computer lacks set up before.
import { pathToFileURL } from 'node:url';
import { hasDisplay } from '../src/shell/browser.ts';
import { openFolders } from '../src/shell/folders.ts';
import { claimSingleInstance, tellRunningCopy } from '../src/shell/single-instance.ts';
import { BACK_END, buildApplication } from './build.ts';
import { needsDemoLab, openDemoLab } from './demo-lab.ts';
import { needsOwnKeyStore, openOwnKeyStore } from './key-store.ts';
import { installSystemPackages } from './system-packages.ts';

const { userData } = openFolders(false, process.env);
let isSetUp = false;
/** From then on the application itself knows whether it runs or is about to end. */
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
  // Tests build once before all of them start.
  process.env.ORVANE_IS_BUILT ? undefined : buildApplication(),
]);
if (keyStore) process.env.DBUS_SESSION_BUS_ADDRESS = keyStore;
if (demoLab) process.env.ORVANE_SERVER_URL = demoLab;

if (!hasDisplay()) {
  const folder = process.env.ORVANE_USER_DATA ? `ORVANE_USER_DATA='${userData}' ` : '';
  console.log(`\nThere is no display here, so the window runs unseen. To look at it: ${folder}npm run picture`);
}
// Failures then name the lines of the sources, not those of the built files.
process.setSourceMapsEnabled(true);
isSetUp = true;
await import(pathToFileURL(BACK_END).href);
