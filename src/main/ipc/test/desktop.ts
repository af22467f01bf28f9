// A desktop without a screen: documents are really made, and its person answers each dialog as the test says.
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { PrintAnswer, PrintWindow } from '../../../shell/index.ts';
import { createDocumentOutput, type DocumentOutput } from '../../pdf/index.ts';

/** A file as it left the application. */
export interface GivenFile {
  readonly name: string;
  readonly bytes: Uint8Array;
}

export interface TestDesktop {
  output: DocumentOutput;
  /** The folder that the save dialog offers. */
  documents: string;
  /** How the print dialog ends. Where it fails, the document is left to the system's viewer. */
  print: PrintAnswer;
  /** Whether the save dialog is confirmed, under the name that it offers; undecided, it stays open until it is ended. */
  saves: boolean | 'undecided';
  /** How many save dialogs have opened. */
  asked: number;
  /** The file picked in the open dialog; undefined when it is cancelled. */
  picked: string | undefined;
  /** What was printed, saved or laid beside a chat, in its order. */
  given: GivenFile[];
  /** The chats that were opened. */
  links: string[];
  close(): void;
}

export function openTestDesktop(): TestDesktop {
  const root = mkdtempSync(join(tmpdir(), 'orvane-desktop-'));
  const folders = { userData: join(root, 'data'), documents: join(root, 'Documents'), temporary: join(root, 'tmp') };
  mkdirSync(folders.documents);

  const give = (path: string) => void desktop.given.push({ name: basename(path), bytes: readFileSync(path) });
  const printWindow = (): PrintWindow => ({
    isClosed: false,
    load: async url => give(fileURLToPath(url)),
    onFrameLoaded: hook => hook(),
    print: async () => desktop.print,
    close() {},
  });
  const output = createDocumentOutput(
    {
      folders,
      printSession: { allowOnly() {}, openWindow: printWindow },
      openPath: async () => '',
      async showSaveDialog({ proposedPath }, end) {
        if (end.aborted) return undefined;
        desktop.asked++;
        if (desktop.saves === 'undecided') await once(end, 'abort');
        if (desktop.saves !== true) return undefined;
        // Written once the dialog has answered.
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
    print: { success: true },
    saves: true,
    asked: 0,
    picked: undefined,
    given: [],
    links: [],
    close: () => rmSync(root, { recursive: true }),
  };
  return desktop;
}
