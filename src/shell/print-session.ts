import type { PrintSession, PrintWindow } from './desktop.ts';

/**
 * No browser tells what became of a print made in its dialog, so a print window here shows nothing and answers every print
 * as failed. Whoever prints then opens the file in the system's own viewer.
 */
export const printSession: PrintSession = {
  allowOnly: () => {},
  openWindow: () => new UnseenPrintWindow(),
};

class UnseenPrintWindow implements PrintWindow {
  isClosed = false;

  async load(): Promise<void> {}

  onFrameLoaded(hook: () => void): void {
    queueMicrotask(hook);
  }

  async print(): Promise<{ success: false; reason: string }> {
    return { success: false, reason: 'this system does not tell what became of a print' };
  }

  close(): void {
    this.isClosed = true;
  }
}
