/*
 * Tests how a print ends, with a simulated print dialog and PDF viewer but real files in a
 * temporary folder. `setUp` creates the printer and records its notes and the paths it opens. The
 * tests then check the outcome together with these records: answered dialogs, the fallback to the
 * viewer, and dialogs that are closed by a timeout, by the user leaving or by the application.
 */
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PrintEnding } from '../../shell/index.ts';
import { createPdfPrinter, PRINT_WAIT_MS } from './printer.ts';

const PDF = Buffer.from('%PDF-made up');
/**
 * Nothing keeps the controller, so this signal never aborts. It stands for a user who stays.
 */
const STAYING = new AbortController().signal;

let dir: string;
beforeEach(() => {
  // This inner folder doesn't exist yet. A test can therefore tell that no file was written from
  // the folder still being absent.
  dir = join(mkdtempSync(join(tmpdir(), 'orvane-')), 'Orvane print');
});
afterEach(() => {
  // One test uses fake timers. They are reset here so that they don't affect the next test, even
  // if that test fails.
  vi.useRealTimers();
  rmSync(join(dir, '..'), { recursive: true });
});

/** Creates a `PdfPrinter` whose dialogs end in the given ways. Without an ending, a dialog stays open until it is closed. */
function setUp({ endings = [] as PrintEnding[], viewerProblem = '' } = {}) {
  const notes: string[] = [];
  const opened: string[] = [];
  const printer = createPdfPrinter({
    async showPrintDialog(pdf, _, end) {
      expect(pdf).toBe(PDF);
      // Each print takes the next ending from the list, so a test that prints twice needs two.
      const ending = endings.shift();
      if (ending) return ending;
      // A signal that has already aborted doesn't send the event again, so waiting for it would
      // never end.
      if (!end.aborted) await once(end, 'abort');
      return 'cancelled';
    },
    openPath: async path => {
      opened.push(path);
      return viewerProblem;
    },
    dir,
    now: () => new Date(),
    note: note => notes.push(note),
  });
  return { printer, notes, opened };
}

it.each([
  ['printed', 'printed through the print dialog.'],
  ['cancelled', 'cancelled in the print dialog.'],
  ['unclear', 'the print dialog closed without telling whether it printed.'],
] as const)('a print whose dialog ends as %s opens no PDF viewer and leaves no file', async (ending, note) => {
  const { printer, notes, opened } = setUp({ endings: [ending] });
  expect(await printer.print(PDF, 'R1-007', STAYING)).toBe(ending);
  expect([notes, opened]).toEqual([[note], []]);
  // The folder is created only when a PDF goes to the viewer.
  expect(() => readdirSync(dir)).toThrow('ENOENT');
});

describe('without a print dialog', () => {
  it.each([
    ['R1-007 report 14.32', ['R1-007 report 14.32 (2).pdf', 'R1-007 report 14.32.pdf']],
    ['../../R1/007', ['....R1007 (2).pdf', '....R1007.pdf']],
  ])('a PDF with the title %j is opened in the viewer under this name, even if the name is taken', async (title, files) => {
    const { printer, notes, opened } = setUp({ endings: ['not-shown', 'not-shown'] });
    // Prints once for each expected file. The second print finds the name taken and gets ` (2)`,
    // which sorts first because a space comes before a dot.
    for (const _ of files) expect(await printer.print(PDF, title, STAYING)).toBe('opened');
    expect(readdirSync(dir).sort()).toEqual(files);
    expect(opened.sort()).toEqual(files.map(name => join(dir, name)));
    expect(readFileSync(opened[0] ?? '')).toEqual(PDF);
    expect(notes[0]).toBe('opened in the system PDF viewer (no print dialog could be shown).');
  });

  it('printing fails if the viewer can’t open the PDF either', async () => {
    const { printer, notes } = setUp({ endings: ['not-shown'], viewerProblem: 'no application' });
    await expect(printer.print(PDF, '', STAYING)).rejects.toMatchObject({ code: 'PRINT_FAILED' });
    // The note about opening the viewer is written before the attempt, so the failure is the last
    // note.
    expect(notes.at(-1)).toBe('the system PDF viewer could not open it either.');
  });
});

describe('an open print dialog is closed, and its print counts as cancelled,', () => {
  it('if nobody answers it for too long', async () => {
    // The fake timers must be in place before `print` starts its timeout.
    vi.useFakeTimers();
    const { printer, notes } = setUp();
    const ended = vi.fn();
    const print = printer.print(PDF, '', STAYING).finally(ended);
    // One millisecond before the limit the print must still be waiting, and the next one ends it.
    await vi.advanceTimersByTimeAsync(PRINT_WAIT_MS - 1);
    expect(ended).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(await print).toBe('cancelled');
    expect(notes).toEqual(['no answer from the print dialog in time; counted as cancelled.']);
  });

  it('if the user leaves, even before the dialog opens', async () => {
    const { printer, notes, opened } = setUp({ endings: [] });
    const leaving = new AbortController();
    const print = printer.print(PDF, '', leaving.signal);
    leaving.abort();
    // The first print was already waiting when the signal aborted. The second starts with an
    // aborted signal, and its note is `notes[1]`.
    expect([await print, await printer.print(PDF, '', leaving.signal)]).toEqual(['cancelled', 'cancelled']);
    expect(notes[1]).toBe('the user left before the print dialog was answered; counted as cancelled.');
    expect(opened).toEqual([]);
  });

  it('if the application closes', async () => {
    const { printer, notes } = setUp();
    const prints = [printer.print(PDF, '', STAYING), printer.print(PDF, '', STAYING)];
    // Both prints are registered before `print` first waits, so they can be cancelled straight
    // away.
    printer.cancelAll();
    expect(await Promise.all(prints)).toEqual(['cancelled', 'cancelled']);
    expect(notes[1]).toBe('the app closed while the print dialog was open; counted as cancelled.');
  });
});
