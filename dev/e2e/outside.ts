// For tests: a script takes the place of the programs that open files and links. It only records what it should open.
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { inject } from 'vitest';

/** To show a file in its folder, the application runs `dbus-send`. This prefix precedes the file's address in the arguments. */
const SHOWN = 'array:string:';

export interface Outside {
  /** The environment variables with which the application must be started. */
  env: NodeJS.ProcessEnv;
  /** The files and links that the application has opened so far. Also contains the files that it showed in the file manager. */
  opened(): string[];
  /**
   * A test folder that replaces the user's Documents folder. No file dialogs appear: files are saved here under the suggested
   * name. When the application asks for a file to open, it gets the one saved last.
   */
  documents: string;
}

const fileDialog = (documents: string) => `#!/bin/sh
for given; do case $given in --filename=*) echo "\${given#--filename=}"; exit;; esac; done
ls -td '${documents}'/* | head -n 1
`;

export function standInForOutside(): Outside {
  const folder = mkdtempSync(join(inject('dataFolders'), 'outside-'));
  const list = join(folder, 'opened');
  // The documents go to a folder of the test, so that the real Documents folder stays unchanged.
  const documents = join(folder, 'Documents');
  mkdirSync(documents);
  writeFileSync(join(folder, 'user-dirs.dirs'), `XDG_DOCUMENTS_DIR="${documents}"\n`);
  writeFileSync(join(folder, 'zenity'), fileDialog(documents), { mode: 0o755 });
  writeFileSync(list, '');
  for (const program of ['xdg-open', 'dbus-send']) {
    writeFileSync(
      join(folder, program),
      `#!/bin/sh\nfor last; do [ "$last" = string: ] || what=$last; done\necho "$what" >> '${list}'\n`,
      {
        mode: 0o755,
      },
    );
  }
  return {
    documents,
    env: { PATH: [folder, process.env.PATH].join(delimiter), XDG_CONFIG_HOME: folder },
    opened: () =>
      readFileSync(list, 'utf8')
        .split('\n')
        .filter(Boolean)
        .map(what => (what.startsWith(SHOWN) ? fileURLToPath(what.slice(SHOWN.length)) : what)),
  };
}

/** Saves the report on the screen through its menu, and returns the content of the saved file. */
export async function saveReport(page: Page, { documents }: Outside, as: 'PDF' | 'Spreadsheet'): Promise<Buffer> {
  const before = new Set(readdirSync(documents));
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByRole('menuitem', { name: as }).click();
  await page.getByText('Saved.', { exact: true }).waitFor();
  const [saved, ...more] = readdirSync(documents).filter(file => !before.has(file));
  if (saved === undefined || more.length > 0) throw new Error(`Not one file was saved: ${[saved, ...more].join(', ')}`);
  return readFileSync(join(documents, saved));
}
