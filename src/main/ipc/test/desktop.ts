// Replaces the application's windows and dialogs in automated tests. PDFs and files are really created, and the test decides how
// each dialog ends.
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import type { PrintEnding } from '../../../shell/index.ts';
import { createDocumentOutput, type DocumentOutput } from '../../pdf/index.ts';

/** A file that was printed, saved or sent. Printed documents have no name, unless they are opened in the PDF viewer. */
export interface GivenFile {
  readonly name: string;
  readonly bytes: Uint8Array;
}

export interface TestDesktop {
  output: DocumentOutput;
  /** The folder that the save dialog suggests. */
  documents: string;
  /** How the print dialog ends, which the automated test can set. */
  print: PrintEnding;
  /**
   * How the save dialog ends. If true, the file is saved under the suggested name. If false, the dialog is cancelled. If
   * "undecided", it stays open until the back end closes it.
   */
  saves: boolean | 'undecided';
  /** How many save dialogs have been opened. */
  asked: number;
  /** The path that the dialog for opening a file returns, or undefined if the dialog is cancelled. */
  picked: string | undefined;
  /** The files that were printed, saved or prepared for a WhatsApp chat, with the oldest first. */
  given: GivenFile[];
  /** The links to WhatsApp chats that were opened. */
  links: string[];
  close(): void;
}

export function createFakeDesktop(): TestDesktop {
  const root = mkdtempSync(join(tmpdir(), 'orvane-desktop-'));
  const folders = { userData: join(root, 'data'), documents: join(root, 'Documents'), temporary: join(root, 'tmp') };
  mkdirSync(folders.documents);

  const give = (path: string) => void desktop.given.push({ name: basename(path), bytes: readFileSync(path) });
  const output = createDocumentOutput(
    {
      folders,
      async showPrintDialog(pdf, _, end) {
        if (end.aborted) return 'cancelled';
        if (desktop.print !== 'not-shown') desktop.given.push({ name: '', bytes: pdf });
        return desktop.print;
      },
      async openPath(path) {
        give(path);
        return '';
      },
      async showSaveDialog({ proposedPath }, end) {
        if (end.aborted) return undefined;
        desktop.asked++;
        if (desktop.saves === 'undecided') await once(end, 'abort');
        if (desktop.saves !== true) return undefined;
        // The file is written only after the dialog has closed, so its content is read later.
        desktop.given.push({
          name: basename(proposedPath),
          get bytes() {
            return readFileSync(proposedPath);
          },
        });
        return proposedPath;
      },
      showOpenDialog: async () => desktop.picked,
      showInFolder: async path => give(path),
      openLink: async url => void desktop.links.push(url),
    },
    { info() {} },
  );
  const desktop: TestDesktop = {
    output,
    documents: folders.documents,
    print: 'printed',
    saves: true,
    asked: 0,
    picked: undefined,
    given: [],
    links: [],
    close: () => rmSync(root, { recursive: true }),
  };
  return desktop;
}
