import type { PrintSession, PrintWindow } from './desktop.ts';

/**
 * Doesn't print, because browsers don't report whether the user printed or cancelled. Instead, every print is reported as failed,
 * so that the PDF is opened in the system's viewer.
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
