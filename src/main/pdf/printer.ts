// Prints a PDF with a print dialog. If no dialog can be shown, opens the PDF in the system's viewer, where the user can print it.
import { randomUUID } from 'node:crypto';
import { DomainError } from '@orvane/domain';
import type { PrintOutcome } from '@orvane/requests';
import { fileNameStem } from '@orvane/templates';
import type { Desktop } from '../../shell/index.ts';
import { clearOldFilesAndWrite } from './document-folders.ts';

/** How long to wait for the user to answer the print dialog, in milliseconds. */
export const PRINT_WAIT_MS = 600_000;

export interface PdfPrinterDeps {
  showPrintDialog: Desktop['showPrintDialog'];
  openPath: Desktop['openPath'];
  /** The folder for PDFs that are opened in the system's viewer. */
  dir: string;
  now(): Date;
  note(note: string): void;
}

export interface PdfPrinter {
  /**
   * Prints a PDF. The print dialog closes without printing if `leaving` aborts. The print job is called `title`, and so is the file
   * if the PDF is saved or opened in the system's viewer instead.
   */
  print(pdf: Uint8Array, title: string, leaving: AbortSignal): Promise<PrintOutcome>;
  /** Cancels every print whose dialog is still open. */
  cancelAll(): void;
}

const ENDING_NOTES = {
  printed: 'printed through the print dialog.',
  cancelled: 'cancelled in the print dialog.',
  unclear: 'the print dialog closed without telling whether it printed.',
} as const;

/** The notes on prints that were cancelled because the application closed the dialog, not the user. */
const CLOSED_NOTES = {
  quit: 'the app closed while the print dialog was open; counted as cancelled.',
  leaving: 'the user left before the print dialog was answered; counted as cancelled.',
  timeout: 'no answer from the print dialog in time; counted as cancelled.',
} as const;

export function createPdfPrinter({ showPrintDialog, openPath, dir, now, note }: PdfPrinterDeps): PdfPrinter {
  const prints = new Set<AbortController>();

  async function openInViewer(pdf: Uint8Array, name: string): Promise<PrintOutcome> {
    const file = clearOldFilesAndWrite(dir, `${name}.pdf`, pdf, now());
    note('opened in the system PDF viewer (no print dialog could be shown).');
    if (!(await openPath(file))) return 'opened';
    note('the system PDF viewer could not open it either.');
    throw new DomainError('PRINT_FAILED', 'Neither the print dialog nor the PDF viewer could be opened.');
  }

  return {
    async print(pdf, title, leaving) {
      const name = fileNameStem(title, { allowedSigns: '-.', max: 76, fallback: randomUUID() });
      const closing = new AbortController();
      const timer = setTimeout(() => closing.abort('timeout'), PRINT_WAIT_MS);
      prints.add(closing);
      const ending = await showPrintDialog(pdf, name, AbortSignal.any([leaving, closing.signal])).catch(
        () => 'not-shown' as const,
      );
      clearTimeout(timer);
      prints.delete(closing);

      const closedBy: keyof typeof CLOSED_NOTES | undefined = leaving.aborted ? 'leaving' : closing.signal.reason;
      if (closedBy && ending !== 'printed' && ending !== 'unclear') {
        note(CLOSED_NOTES[closedBy]);
        return 'cancelled';
      }
      if (ending === 'not-shown') return openInViewer(pdf, name);
      note(ENDING_NOTES[ending]);
      return ending;
    },
    cancelAll() {
      for (const print of prints) print.abort('quit');
    },
  };
}
