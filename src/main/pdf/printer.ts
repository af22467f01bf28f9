// Prints a PDF from a hidden window. If that fails, opens the PDF in the system's viewer, where the user can print it.
import { randomUUID } from 'node:crypto';
import { unlinkSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import { DomainError } from '@orvane/domain';
import type { PrintOutcome } from '@orvane/requests';
import { fileNameStem } from '@orvane/templates';
import type { Desktop, PrintAnswer, PrintSession, PrintWindow } from '../../shell/index.ts';
import { clearOldFilesAndWrite } from './document-folders.ts';

/** How long to wait for a window to show the PDF, in milliseconds. After that, the print dialog opens anyway. */
export const VIEWER_WAIT_MS = 5_000;
/** How long to wait for the user to answer the print dialog, in milliseconds. */
export const PRINT_WAIT_MS = 600_000;

export interface PdfPrinterDeps {
  session: PrintSession;
  openPath: Desktop['openPath'];
  /** The folder for PDFs that are being printed. */
  dir: string;
  now(): Date;
  note(note: string): void;
}

export interface PdfPrinter {
  /** Prints a PDF. If printing fails, the PDF is opened in the system's viewer, which shows `name` as the file name. */
  print(pdf: Uint8Array, name?: string): Promise<PrintOutcome>;
  /** Cancels every print whose dialog is still open. */
  cancelAll(): void;
}

/** The ways in which printing can end without a failure. In all these cases, the temporary PDF file is deleted. */
const DONE = {
  printed: { outcome: 'printed', note: 'printed through the print dialog.' },
  cancelled: { outcome: 'cancelled', note: 'cancelled in the print dialog.' },
  stopped: { outcome: 'cancelled', note: 'the app closed while the print dialog was open; counted as cancelled.' },
  timeout: { outcome: 'cancelled', note: 'no answer from the print dialog in time; counted as cancelled.' },
} as const;

type Ending = keyof typeof DONE | { problem: string };

export function createPdfPrinter(deps: PdfPrinterDeps): PdfPrinter {
  const { session, openPath, dir, now, note } = deps;
  const shown = new Set<string>();
  const stops = new Set<() => void>();
  session.allowOnly(url => shown.has(url));

  /**
   * Prints in a hidden window, which opens the system's print dialog. Ends with the dialog's result, a failure, a cancellation or
   * the time-out, whichever comes first.
   */
  async function printInWindow(url: string): Promise<Ending> {
    const { promise: ending, resolve: end } = Promise.withResolvers<Ending>();
    const stop = () => end('stopped');
    const timer = setTimeout(() => end('timeout'), PRINT_WAIT_MS);
    stops.add(stop);
    shown.add(url);
    let window: PrintWindow | undefined;
    try {
      window = session.openWindow();
      askDialog(window, url).then(end, () => end(NOT_SHOWN));
      return await ending;
    } catch {
      return NOT_SHOWN;
    } finally {
      clearTimeout(timer);
      stops.delete(stop);
      shown.delete(url);
      if (window && !window.isClosed) window.close();
    }
  }

  async function openInViewer(file: string, problem: string): Promise<PrintOutcome> {
    note(`opened in the system PDF viewer (${problem}).`);
    if (!(await openPath(file))) return 'opened';
    note('the system PDF viewer could not open it either.');
    throw new DomainError('PRINT_FAILED', 'Neither the print window nor the PDF viewer could take it.');
  }

  return {
    // Nothing may be awaited before `printInWindow`, which registers the print for `cancelAll`. Otherwise a print could still
    // start while the application is ending.
    async print(pdf, name = '') {
      const stem = fileNameStem(name, { allowedSigns: '-.', max: 76, fallback: randomUUID() });
      const file = clearOldFilesAndWrite(dir, `${stem}.pdf`, pdf, now());
      const ending = await printInWindow(pathToFileURL(file).href);
      if (typeof ending === 'object') return openInViewer(file, ending.problem);
      discard(file);
      note(DONE[ending].note);
      return DONE[ending].outcome;
    },
    cancelAll() {
      for (const stop of stops) stop();
    },
  };
}

const NOT_SHOWN: Ending = { problem: 'the print window could not show it' };

async function askDialog(window: PrintWindow, url: string): Promise<Ending> {
  const isShown = firstFrame(window);
  await window.load(url);
  await isShown;
  // If the print was cancelled meanwhile, its dialog must not open.
  if (window.isClosed) return 'stopped';
  return endingOf(await window.print());
}

/** Waits until the window shows the PDF, but only for a few seconds, because some viewers never report this. */
function firstFrame(window: PrintWindow): Promise<void> {
  return new Promise(resolve => {
    const timer = setTimeout(resolve, VIEWER_WAIT_MS);
    window.onFrameLoaded(() => {
      clearTimeout(timer);
      resolve();
    });
  });
}

/** If the user pressed Cancel, operating systems report that printing failed, and give one of these reasons. */
const CANCELLED = new Set(['cancelled', 'canceled', 'print job canceled', 'print job cancelled']);

function endingOf(answer: PrintAnswer): Ending {
  if (answer.success) return 'printed';
  if (CANCELLED.has(answer.reason.toLowerCase())) return 'cancelled';
  return { problem: `print failed: ${safeReason(answer.reason)}` };
}

/** Returns "unknown" if the reason could contain a file's path, which must not be logged. */
function safeReason(reason: string): string {
  return /^[a-z][a-z\d .,:'_-]{0,79}$/i.test(reason) ? reason : 'unknown';
}

function discard(file: string): void {
  try {
    unlinkSync(file);
  } catch {
    // The file may still be locked by the viewer. It is then deleted later with the other old files.
  }
}
