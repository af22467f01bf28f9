// Sets the preferences of the browser that shows the application's window. The browser must not store or share anything that
// users type or see.
import { lstatSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';

/** The folder for the browser's crash reports. */
export const CRASH_FOLDER = 'crashes';

const ALL_DOWNLOADS = 3;
const BLOCKED = 2;

const PREFERENCES = {
  // The browser must not save staff passwords, or typed names and addresses.
  credentials_enable_service: false,
  autofill: { profile_enabled: false, credit_card_enabled: false },
  profile: {
    password_manager_enabled: false,
    // These settings keep the page from reading or writing files by itself. File inputs still work, because the user chooses the
    // file.
    default_content_setting_values: { file_system_read_guard: BLOCKED, file_system_write_guard: BLOCKED },
  },
  translate: { enabled: false },
  search: { suggest_enabled: false },
  // The back end creates all files, so the browser must not. A page saved by the browser could contain patients' data.
  download_restrictions: ALL_DOWNLOADS,
  // Only the back end opens print dialogs. The browser's own commands for it are switched off by the flag `--force-app-mode`.
  printing: { enabled: true },
  // Blocks addresses such as `mailto:`, which would start another program. The allowed addresses are loaded by the browser
  // itself, and `lockDownWebContents` checks them. The browser's PDF viewer is a `chrome-extension:`, and the preview in its print
  // dialog a `chrome-untrusted:` page.
  policy: {
    url_blocklist: ['*'],
    url_allowlist: [
      ...['http://*', 'https://*', 'file://*', 'data:*', 'blob:*', 'about:*', 'chrome://*', 'devtools://*'],
      ...['chrome-extension://*', 'chrome-untrusted://*'],
    ],
  },
};

/** Adds `PREFERENCES` to the browser's preferences file and keeps all other settings. */
export function writeBrowserPreferences(profileFolder: string): void {
  const folder = join(profileFolder, 'Default');
  const path = join(folder, 'Preferences');
  const old = readPreferences(path);
  const wanted = merge(old, PREFERENCES);
  // Writes the file only if a preference has changed. So the application can usually start even if the disk is full.
  if (isDeepStrictEqual(old, wanted)) return;
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  writeFileSync(path, JSON.stringify(wanted));
}

/**
 * Keeps the browser from storing typed texts and crash reports, which may contain patients' data. For this, empty files get the
 * names of the folders that the browser would create.
 */
export async function blockSessionAndCrashFiles(profileFolder: string): Promise<void> {
  const traces: [inside: string, name: string][] = [
    ['Default', 'Sessions'],
    [CRASH_FOLDER, 'new'],
  ];
  // An empty file with the same name keeps the browser from creating a folder. The browser uses these two folders only on
  // Windows. On other systems, creating the files would be useless, and would make the start fail if the disk is full.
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
    return {}; // the file is missing at the first start, and the browser ignores a damaged one too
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
