import { spawnSync } from 'node:child_process';
import { createRequire } from 'node:module';
import { findBrowser, hasDisplay, NO_BROWSER } from '../src/shell/browser.ts';
import { findProgram } from '../src/shell/programs.ts';

/** What the application or its tests call on this computer, and the Debian package that brings it. */
interface Need {
  package: string;
  isMet(): boolean;
}

const program =
  (name: string, ...others: string[]) =>
  () =>
    findProgram([name, ...others]) !== undefined;

const BROWSER: Need = { package: 'chromium', isMet: () => findBrowser(process.env.ORVANE_BROWSER) !== undefined };
/** The screens' tests run faster with it, and without it all the same. */
const QUICK_BROWSER: Need = { package: 'chromium-headless-shell', isMet: program('chromium-headless-shell') };
const FILE_DIALOGS: Need = { package: 'zenity', isMet: () => !hasDisplay() || program('zenity', 'kdialog')() };
const KEY_STORE: readonly Need[] = [
  { package: 'dbus-daemon', isMet: program('dbus-run-session') },
  { package: 'gnome-keyring', isMet: program('gnome-keyring-daemon') },
];

/** The order of imports is checked over the files that git knows. */
const GIT: Need = { package: 'git', isMet: program('git') };

/** Installs what is missing, or ends with one sentence that names it. */
export function installSystemPackages({ withKeyStore, forChecks = false }: { withKeyStore: boolean; forChecks?: boolean }): void {
  if (process.platform !== 'linux') {
    if (!BROWSER.isMet()) fail('Install Google Chrome, Chromium or Microsoft Edge first: the window is one of its pages.');
    if (process.platform === 'win32' && !loadsKeyring()) {
      fail('Install the Microsoft Visual C++ Redistributable first: the database key can’t be kept safe without it.');
    }
    return;
  }
  const missing = [BROWSER, FILE_DIALOGS, ...(withKeyStore ? KEY_STORE : []), ...(forChecks ? [GIT] : [])]
    .filter(need => !need.isMet())
    .map(need => need.package);
  const mayInstall = process.getuid?.() === 0 && findProgram(['apt-get']) !== undefined;
  if (missing.length > 0) {
    const onUbuntu = missing.includes(BROWSER.package)
      ? '\nOn Ubuntu, install Google Chrome in place of chromium: the one there can’t open the window.'
      : '';
    if (!mayInstall) fail(`Install these packages first: sudo apt-get install ${missing.join(' ')}${onUbuntu}`);
    console.log(`Installing ${missing.join(', ')} …`);
    // The lists of a fresh machine are empty or old.
    if (!install(missing) && !(aptGet('update') && install(missing))) {
      fail(`These packages could not be installed: ${missing.join(', ')}${onUbuntu}`);
    }
    // The package may have brought a snap.
    if (!BROWSER.isMet()) fail(NO_BROWSER);
  }
  if (forChecks && mayInstall && !QUICK_BROWSER.isMet()) install([QUICK_BROWSER.package]);
}

/** A new Windows lacks a library that this package is linked with. */
function loadsKeyring(): boolean {
  try {
    createRequire(import.meta.url)('@napi-rs/keyring');
    return true;
  } catch {
    return false;
  }
}

const install = (packages: readonly string[]) => aptGet('install', '--yes', '--no-install-recommends', ...packages);

function aptGet(...args: string[]): boolean {
  // A fresh machine may be busy with updates of its own.
  const patient = ['--quiet', '--quiet', '--option', 'DPkg::Lock::Timeout=300'];
  const { status } = spawnSync('apt-get', [...patient, ...args], {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
  return status === 0;
}

function fail(sentence: string): never {
  console.error(sentence);
  process.exit(1);
}
