// Opens the application from its sources, with what this computer lacks set up before.
import { hasDisplay } from '../src/shell/browser.ts';
import { openFolders } from '../src/shell/folders.ts';
import { buildWindow } from './build.ts';
import { needsOwnKeyStore, openOwnKeyStore } from './key-store.ts';
import { installSystemPackages } from './system-packages.ts';

const { userData } = openFolders(false, process.env);
const withKeyStore = needsOwnKeyStore(userData);
installSystemPackages({ withKeyStore });
const [address] = await Promise.all([
  withKeyStore ? openOwnKeyStore(userData) : undefined,
  // Tests build once before all of them start.
  process.env.ORVANE_IS_BUILT ? undefined : buildWindow(),
]);
if (address) process.env.DBUS_SESSION_BUS_ADDRESS = address;

if (!hasDisplay()) {
  // Nobody can sit before this window, so it takes a visitor: on a port of its own choice, open to this computer alone.
  process.env.ORVANE_DEBUG_PORT ??= '0';
  console.log('There is no display here, so the window runs unseen. To look at it: npm run picture');
}
await import('../src/main/index.ts');
