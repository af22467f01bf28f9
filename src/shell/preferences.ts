// What the window's browser must not do with what staff type and see.
import { lstatSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';

/** Where the browser is told to put what it keeps of crashes. */
export const CRASH_FOLDER = 'crashes';

const ALL_DOWNLOADS = 3;
const BLOCKED = 2;

const PREFERENCES = {
  // The browser would offer to keep staff passwords, and would keep typed names and addresses to complete them.
  credentials_enable_service: false,
  autofill: { profile_enabled: false, credit_card_enabled: false },
  profile: {
    password_manager_enabled: false,
    // The page gets no folder or file of its own wish to read or write; a file field still opens the one that is picked.
    default_content_setting_values: { file_system_read_guard: BLOCKED, file_system_write_guard: BLOCKED },
  },
  translate: { enabled: false },
  search: { suggest_enabled: false },
  // What leaves the window as a file or on paper is made by the back end; a page with patients on it is never saved as it is.
  download_restrictions: ALL_DOWNLOADS,
  printing: { enabled: false },
  // An address such as mailto: would start another program. Whatever the browser loads itself is judged request by request.
  policy: {
    url_blocklist: ['*'],
    url_allowlist: ['http://*', 'https://*', 'file://*', 'data:*', 'blob:*', 'about:*', 'chrome://*', 'devtools://*'],
  },
};

/** Sets them in the browser's own file, which holds much else. */
export function writePreferences(profileFolder: string): void {
  const folder = join(profileFolder, 'Default');
  const path = join(folder, 'Preferences');
  const old = readPreferences(path);
  const wanted = merge(old, PREFERENCES);
  // Nothing to write at most starts, which then need no room on the disk.
  if (isDeepStrictEqual(old, wanted)) return;
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  writeFileSync(path, JSON.stringify(wanted));
}

/**
 * The browser notes what stands in the page's fields, to bring it back after a crash, and keeps parts of a crashed page's memory
 * for its maker. A file in the place of a folder leaves it nowhere to write.
 */
export async function keepNoTraces(profileFolder: string): Promise<void> {
  const traces: [inside: string, name: string][] = [
    ['Default', 'Sessions'],
    [CRASH_FOLDER, 'new'],
  ];
  // Elsewhere nothing needs these, and a full disk without room for them would keep the window from opening.
  if (process.platform === 'win32') traces.push([CRASH_FOLDER, 'reports'], ['Crashpad', 'reports']);
  for (const [inside, name] of traces) {
    const folder = join(profileFolder, inside);
    const place = join(folder, name);
    if (lstatSync(place, { throwIfNoEntry: false })?.isFile()) continue;
    await rm(place, { recursive: true, force: true });
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    writeFileSync(place, '');
  }
}

interface Preferences {
  [name: string]: Preferences | unknown;
}

function readPreferences(path: string): Preferences {
  try {
    return JSON.parse(readFileSync(path, 'utf8'));
  } catch {
    return {}; // absent at the first start; a damaged one the browser would drop as well
  }
}

function merge(old: Preferences, wanted: Preferences): Preferences {
  const merged = { ...old };
  for (const [name, value] of Object.entries(wanted)) {
    merged[name] = isGroup(value) ? merge(isGroup(old[name]) ? old[name] : {}, value) : value;
  }
  return merged;
}

const isGroup = (value: unknown): value is Preferences => typeof value === 'object' && value !== null && !Array.isArray(value);
