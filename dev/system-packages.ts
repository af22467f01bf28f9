import { spawnSync } from 'node:child_process';
import { createRequire } from 'node:module';
import { findBrowser, hasDisplay, NO_BROWSER } from '../src/shell/browser.ts';
import { findProgram } from '../src/shell/programs.ts';

/** A program that the application or its tests need on this computer, and the Debian package that contains it. */
interface Need {
  package: string;
  isMet(): boolean;
}

const program =
  (name: string, ...others: string[]) =>
  () =>
    findProgram([name, ...others]) !== undefined;

const BROWSER: Need = { package: 'chromium', isMet: () => findBrowser(process.env.ORVANE_BROWSER) !== undefined };
/** This browser is optional. It only makes the tests of the screens faster. */
const QUICK_BROWSER: Need = { package: 'chromium-headless-shell', isMet: program('chromium-headless-shell') };
const FILE_DIALOGS: Need = { package: 'zenity', isMet: () => !hasDisplay() || program('zenity', 'kdialog')() };
const KEY_STORE: readonly Need[] = [
  { package: 'dbus-daemon', isMet: program('dbus-run-session') },
  { package: 'gnome-keyring', isMet: program('gnome-keyring-daemon') },
];

/** The names of the program that receives documents for the printers. It may be outside the users' PATH. */
export const PRINT_SERVICE = ['cupsd', '/usr/sbin/cupsd'];
/** The tests of the print dialog need a screen, a printer and a keyboard of their own. */
const PRINTING: readonly Need[] = [
  { package: 'xvfb', isMet: program('Xvfb') },
  { package: 'cups-daemon', isMet: () => findProgram(PRINT_SERVICE) !== undefined },
  { package: 'xdotool', isMet: program('xdotool') },
];

/** The script that checks the code's imports gets the list of source files from git. */
const GIT: Need = { package: 'git', isMet: program('git') };

/** Installs the missing system packages. If that isn't possible, it prints what to install and ends the process. */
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
    // On a new computer the package lists are empty or old, so they are updated before a second attempt.
    if (!install(missing) && !(aptGet('update') && install(missing))) {
      fail(`These packages could not be installed: ${missing.join(', ')}${onUbuntu}`);
    }
    // Even after the installation, a usable browser may be missing. Ubuntu may install it in the package format Snap, which this
    // application can't use.
    if (!BROWSER.isMet()) fail(NO_BROWSER);
  }
  if (forChecks && mayInstall && !QUICK_BROWSER.isMet()) install([QUICK_BROWSER.package]);
}

/**
 * Installs what the tests of the print dialog need, and returns the packages that are still missing. These tests only run on
 * Linux.
 */
export function installForPrintTests(): readonly string[] {
  const missing = () => PRINTING.filter(need => !need.isMet()).map(need => need.package);
  if (process.platform !== 'linux' || missing().length === 0) return [];
  const mayInstall = process.getuid?.() === 0 && findProgram(['apt-get']) !== undefined;
  if (mayInstall && !install(missing()) && aptGet('update')) install(missing());
  return missing();
}

/** Whether the package for the key store can be loaded. It needs a library that a new Windows installation lacks. */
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
  // A new computer may be busy with its own updates, so apt-get waits for up to five minutes.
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
