// Prints a PDF through the system's print dialog, from a hidden window that reaches nothing but that file. Where no window
// can print it, the system's own PDF viewer opens it and the person prints from there.
import { randomUUID } from 'node:crypto';
import { unlinkSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import { DomainError } from '@orvane/domain';
import type { PrintOutcome } from '@orvane/requests';
import { fileNameStem } from '@orvane/templates';
import type { Desktop, PrintAnswer, PrintSession, PrintWindow } from '../../shell/index.ts';
import { putDocument } from './document-folders.ts';

/** How long a window may take to show a PDF before its dialog opens all the same. */
export const VIEWER_WAIT_MS = 5_000;
/** How long a print waits for the dialog's answer. */
export const PRINT_WAIT_MS = 600_000;

export interface PdfPrinterDeps {
  session: PrintSession;
  openPath: Desktop['openPath'];
  /** Where a PDF lies while it prints. */
  dir: string;
  now(): Date;
  note(note: string): void;
}

export interface PdfPrinter {
  /** `name` is what its window and the system's viewer call the print. */
  print(pdf: Uint8Array, name?: string): Promise<PrintOutcome>;
  /** Stops every print that still waits for its dialog. */
  cancelAll(): void;
}

/** The endings after which the file is no longer needed. */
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

  /** Ends with whatever comes first: the dialog's answer, a failure to get that far, a stop or the end of the wait. */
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
    // Nothing waits before the print can be stopped: one that starts while the application closes must not outlast it.
    async print(pdf, name = '') {
      const stem = fileNameStem(name, { signs: '-.', max: 76, fallback: randomUUID() });
      const file = putDocument(dir, `${stem}.pdf`, pdf, now());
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
  // Stopped meanwhile: its dialog must not open any more.
  if (window.isClosed) return 'stopped';
  return endingOf(await window.print());
}

/** Waits until the viewer shows something, though not for ever: some viewers never say so. */
function firstFrame(window: PrintWindow): Promise<void> {
  return new Promise(resolve => {
    const timer = setTimeout(resolve, VIEWER_WAIT_MS);
    window.onFrameLoaded(() => {
      clearTimeout(timer);
      resolve();
    });
  });
}

/** How desktops word it that the person pressed Cancel. */
const CANCELLED = new Set(['cancelled', 'canceled', 'print job canceled', 'print job cancelled']);

function endingOf(answer: PrintAnswer): Ending {
  if (answer.success) return 'printed';
  if (CANCELLED.has(answer.reason.toLowerCase())) return 'cancelled';
  return { problem: `print failed: ${safeReason(answer.reason)}` };
}

/** A reason goes into the log only when it can't hold a path or a patient's data. */
function safeReason(reason: string): string {
  return /^[a-z][a-z\d .,:'_-]{0,79}$/i.test(reason) ? reason : 'unknown';
}

function discard(file: string): void {
  try {
    unlinkSync(file);
  } catch {
    // Still held by the viewer that showed it; it goes with the day's old files.
  }
}
