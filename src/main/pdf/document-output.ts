// Creates, saves, prints and sends documents.
import type { Desktop } from '../../shell/index.ts';
import type { Log } from '../log.ts';
import { outboxDir, printDir } from './document-folders.ts';
import { openTableFile, saveFile, type TableFile } from './file-dialogs.ts';
import { FONTS } from './fonts.ts';
import { createPdfPrinter, type PdfPrinter } from './printer.ts';
import { createRenderer, type Renderer } from './renderer.ts';
import { createWhatsApp, type WhatsAppSend } from './whatsapp.ts';

export interface DocumentOutput extends Renderer {
  print: PdfPrinter['print'];
  cancelPrints: PdfPrinter['cancelAll'];
  /** Returns false if the user cancelled or logged out, or if the application was locked, before a file name was chosen. */
  save(file: Uint8Array, fileName: string, leaving: AbortSignal): Promise<boolean>;
  /**
   * Reads a table, such as a price list, from a file that the user chooses. Returns null if the user cancelled or logged out, or
   * if the application was locked.
   */
  open(leaving: AbortSignal): Promise<TableFile | null>;
  whatsapp(send: WhatsAppSend): Promise<void>;
  /** The time printed on documents. */
  now(): Date;
}

export type DocumentDesktop = Pick<
  Desktop,
  'folders' | 'showPrintDialog' | 'openPath' | 'showSaveDialog' | 'showOpenDialog' | 'showInFolder' | 'openLink'
>;

export function createDocumentOutput(desktop: DocumentDesktop, log: Pick<Log, 'info'>): DocumentOutput {
  const { folders, showPrintDialog, openPath, showInFolder, openLink } = desktop;
  const now = () => new Date();
  const renderer = createRenderer(FONTS);
  const printer = createPdfPrinter({
    showPrintDialog,
    openPath,
    dir: printDir(folders),
    now,
    note: note => log.info(`Print: ${note}`),
  });
  return {
    // `measure` is a getter, because the fonts are loaded only when they are first used.
    get measure() {
      return renderer.measure;
    },
    get letterheadMeasure() {
      return renderer.letterheadMeasure;
    },
    draw: renderer.draw,
    selfCheck: renderer.selfCheck,
    print: printer.print,
    cancelPrints: printer.cancelAll,
    save: (file, fileName, leaving) => saveFile(desktop, file, fileName, leaving),
    open: leaving => openTableFile(desktop, leaving),
    whatsapp: createWhatsApp({ dir: outboxDir(folders), now, showInFolder, openLink }),
    now,
  };
}
