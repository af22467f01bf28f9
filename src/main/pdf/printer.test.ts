import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PrintAnswer, PrintWindow } from '../../shell/index.ts';
import { createPdfPrinter, PRINT_WAIT_MS } from './printer.ts';

const PDF = Buffer.from('%PDF-made up');

let dir: string;
beforeEach(() => {
  dir = join(mkdtempSync(join(tmpdir(), 'orvane-')), 'Orvane print');
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(join(dir, '..'), { recursive: true });
});

/** A fake print window that loads at once. The test decides how its print dialog ends. */
class FakeWindow implements PrintWindow {
  isClosed = false;
  url = '';
  readonly dialog = Promise.withResolvers<PrintAnswer>();
  asked = false;
  async load(url: string) {
    this.url = url;
  }
  onFrameLoaded(hook: () => void) {
    hook();
  }
  print() {
    this.asked = true;
    return this.dialog.promise;
  }
  close() {
    this.isClosed = true;
  }
}

function setUp({ openPath = async () => '', window = () => new FakeWindow() as PrintWindow } = {}) {
  const windows: FakeWindow[] = [];
  const notes: string[] = [];
  const opened: string[] = [];
  let allows = (_url: string) => false;
  const printer = createPdfPrinter({
    session: {
      allowOnly: filter => {
        allows = filter;
      },
      openWindow: () => {
        const made = window();
        if (made instanceof FakeWindow) windows.push(made);
        return made;
      },
    },
    openPath: path => {
      opened.push(path);
      return openPath();
    },
    dir,
    now: () => new Date(),
    note: note => notes.push(note),
  });
  const dialogOf = async (index: number) => {
    await vi.waitFor(() => expect(windows[index]?.asked).toBe(true), 20_000);
    return windows[index] as FakeWindow;
  };
  return { printer, windows, notes, opened, dialogOf, allows: (url: string) => allows(url) };
}

describe('a print', () => {
  it.each([
    [{ success: true }, 'printed', 'printed through the print dialog.'],
    [{ success: false, reason: 'cancelled' }, 'cancelled', 'cancelled in the print dialog.'],
    [{ success: false, reason: 'Print job canceled' }, 'cancelled', 'cancelled in the print dialog.'],
  ] as const)('for which the dialog returns %o is %s, and its file is deleted', async (answer, outcome, note) => {
    const { printer, dialogOf, notes, opened, allows } = setUp();
    const print = printer.print(PDF);
    const window = await dialogOf(0);
    expect(readFileSync(fileURLToPath(window.url))).toEqual(PDF);
    expect(allows(window.url)).toBe(true);
    expect(allows('file:///etc/passwd')).toBe(false);

    window.dialog.resolve(answer);
    expect(await print).toBe(outcome);
    expect(notes).toEqual([note]);
    expect([readdirSync(dir), opened, window.isClosed, allows(window.url)]).toEqual([[], [], true, false]);
  });

  it.each([
    ['Invalid printer settings', 'print failed: Invalid printer settings'],
    ['/home/anna/report.pdf', 'print failed: unknown'],
    ['x'.repeat(81), 'print failed: unknown'],
  ])('that fails with the reason %j is opened in the system’s PDF viewer', async (reason, why) => {
    const { printer, dialogOf, notes, opened } = setUp();
    const print = printer.print(PDF);
    (await dialogOf(0)).dialog.resolve({ success: false, reason });
    expect(await print).toBe('opened');
    expect(notes).toEqual([`opened in the system PDF viewer (${why}).`]);
    expect(opened).toEqual(readdirSync(dir).map(name => join(dir, name)));
  });

  it.each([
    [
      'cannot be made',
      () => {
        throw new Error('no window');
      },
    ],
    ['cannot load it', () => Object.assign(new FakeWindow(), { load: () => Promise.reject(new Error('blocked')) })],
  ])('whose window %s fails only if the PDF viewer fails too', async (_, window) => {
    const { printer, notes } = setUp({ window, openPath: async () => 'no application' });
    await expect(printer.print(PDF)).rejects.toMatchObject({ code: 'PRINT_FAILED' });
    expect(notes).toEqual([
      'opened in the system PDF viewer (the print window could not show it).',
      'the system PDF viewer could not open it either.',
    ]);
    expect(readdirSync(dir)).toHaveLength(1);
  });

  it.each([
    ['R1-007 report 14.32', ['R1-007 report 14.32 (2).pdf', 'R1-007 report 14.32.pdf']],
    ['../../R1/007', ['....R1007 (2).pdf', '....R1007.pdf']],
  ])('with the title %j gets this file name, even if another print has the same title', async (name, files) => {
    const { printer, dialogOf } = setUp();
    const prints = [printer.print(PDF, name), printer.print(PDF, name)];
    expect(readdirSync(dir).sort()).toEqual(files);
    for (const index of [0, 1]) (await dialogOf(index)).dialog.resolve({ success: true });
    expect(await Promise.all(prints)).toEqual(['printed', 'printed']);
  });

  it('is cancelled if nobody answers the dialog for too long', async () => {
    vi.useFakeTimers();
    const { printer, windows } = setUp();
    const print = printer.print(PDF);
    await vi.advanceTimersByTimeAsync(PRINT_WAIT_MS - 1);
    expect(windows[0]?.isClosed).toBe(false);
    await vi.advanceTimersByTimeAsync(1);
    expect(await print).toBe('cancelled');
    expect([windows[0]?.isClosed, readdirSync(dir)]).toEqual([true, []]);
  });

  it('continues even if the window never reports that it shows the PDF', async () => {
    vi.useFakeTimers();
    const { printer, windows } = setUp({ window: () => Object.assign(new FakeWindow(), { onFrameLoaded: () => {} }) });
    const print = printer.print(PDF);
    await vi.advanceTimersByTimeAsync(5_000);
    windows[0]?.dialog.resolve({ success: true });
    expect(await print).toBe('printed');
  });
});

describe('when the application closes', () => {
  it('every print that is still waiting is cancelled', async () => {
    const { printer, dialogOf, notes } = setUp();
    const prints = [printer.print(PDF), printer.print(PDF), printer.print(PDF)];
    (await dialogOf(1)).dialog.resolve({ success: true });
    expect(await prints[1]).toBe('printed');
    printer.cancelAll();
    expect(await Promise.all(prints)).toEqual(['cancelled', 'printed', 'cancelled']);
    expect(notes.at(-1)).toBe('the app closed while the print dialog was open; counted as cancelled.');
    expect(readdirSync(dir)).toEqual([]);
  });

  it('a print that has only just started opens no dialog', async () => {
    const { printer, windows } = setUp();
    const print = printer.print(PDF);
    printer.cancelAll();
    expect(await print).toBe('cancelled');
    await new Promise(setImmediate);
    expect(windows[0]).toMatchObject({ isClosed: true, asked: false });
  });
});
