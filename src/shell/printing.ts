import { once } from 'node:events';
import { setTimeout as wait } from 'node:timers/promises';
import { type Connection, Session } from './connection.ts';
import type { PrintEnding } from './desktop.ts';
import { PRINTED_PDF_URL } from './page-files.ts';
import { isPrintDialog, PrintDialog } from './print-dialog.ts';

/** How long a print dialog may take to open, in milliseconds. */
const LONGEST_OPENING_MS = 8000;
/**
 * How long after the last print the browser's temporary files are deleted, in milliseconds. The printer has opened them by then.
 */
const FILES_KEPT_MS = 30_000;

/**
 * Prints the PDF. The browser names the print job, or the saved file, after the page's title. So the page's title is `name` until
 * the dialog has closed. Meanwhile, the frame's `title` holds the page's original title. If the user has locked the application,
 * the page is hidden until it reloads, and nothing is printed.
 */
const printInFrame = (name: string) => `{
  const frame = document.createElement('iframe');
  frame.src = '${PRINTED_PDF_URL}';
  frame.hidden = true;
  frame.title = document.title;
  frame.addEventListener('load', () => {
    if (document.body.hidden) return;
    document.title = ${JSON.stringify(name)};
    frame.contentWindow.print();
  });
  document.body.append(frame);
  getComputedStyle(document.documentElement).colorScheme;
}`;
const REMOVE_FRAME = `{
  const frame = document.querySelector('iframe[src="${PRINTED_PDF_URL}"]');
  if (frame) document.title = frame.title;
  frame?.remove();
}`;
/** A script that shows the notice about ignored keys. */
const SHOW_NOTICE = "dispatchEvent(new Event('keysignored'))";
/** A script that locks the application, as if the user had pressed Ctrl+L on the page. */
const PRESS_LOCK_KEY = "document.dispatchEvent(new KeyboardEvent('keydown', { key: 'l', code: 'KeyL', ctrlKey: true }))";
/** A script that returns whether the page shows the notice about ignored keys. */
const IS_NOTICE_SHOWN = "document.querySelector('[role=alert]:popover-open') !== null";

/**
 * Prints PDFs with the browser's own print dialog. The browser can only print what a page shows, so the application's page loads
 * the PDF into a hidden frame.
 */
export class Printing {
  readonly #browser: Session;
  readonly #connection: Connection;
  readonly #deletePrintedFiles: () => void;
  /** The open dialogs, by their session in the browser. */
  readonly #dialogs = new Map<string, PrintDialog>();
  #lastPrint: Promise<unknown> = Promise.resolve();
  /** Until a print has succeeded on Linux, the dialogs load the browser's list of printers before they print. */
  #loadsPrinters = process.platform === 'linux';
  /** Receives the dialog of the running print. Other dialogs are closed, since they would print the application's page. */
  #onOpened: ((dialog: PrintDialog) => void) | undefined;
  #running: AbortController | undefined;
  #deletion: NodeJS.Timeout | undefined;
  #pdf: Uint8Array | undefined;

  constructor(browser: Session, connection: Connection, deletePrintedFiles: () => void) {
    this.#browser = browser;
    this.#connection = connection;
    this.#deletePrintedFiles = deletePrintedFiles;
    browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      if (!isPrintDialog(targetInfo)) return;
      const dialog = new PrintDialog(new Session(connection, sessionId), targetInfo.targetId, this.#loadsPrinters);
      this.#dialogs.set(sessionId, dialog);
      if (this.#onOpened) this.#onOpened(dialog);
      else dialog.close();
      this.#onOpened = undefined;
    });
    browser.on('Target.detachedFromTarget', ({ sessionId }) => {
      this.#dialogs.get(sessionId)?.onClosed();
      this.#dialogs.delete(sessionId);
    });
  }

  /** The PDF that is being printed. It is the only document that the page may load into a frame. */
  get pdf(): Uint8Array | undefined {
    return this.#pdf;
  }

  /** Cancels the running print, even if its dialog hasn't opened yet. */
  cancel(): void {
    this.#running?.abort();
  }

  /** Prints a PDF, after the dialogs of earlier prints have closed. The browser can show only one dialog. */
  print(page: Session, pdf: Uint8Array, name: string, end: AbortSignal): Promise<PrintEnding> {
    const print = this.#lastPrint.then(() => (end.aborted ? 'cancelled' : this.#showDialog(page, pdf, name, end)));
    this.#lastPrint = print;
    return print;
  }

  async #showDialog(page: Session, pdf: Uint8Array, name: string, end: AbortSignal): Promise<PrintEnding> {
    // Otherwise, the deletion after an earlier print could also delete the file of this one.
    clearTimeout(this.#deletion);
    this.#running = new AbortController();
    const aborted = once(AbortSignal.any([end, this.#running.signal]), 'abort').then(() => 'cancelled' as const);
    const opened = new Promise<PrintDialog>(resolve => {
      this.#onOpened = resolve;
    });
    this.#pdf = pdf;
    const begun = page.send('Runtime.evaluate', { expression: printInFrame(name) }).catch(() => null); // fails if the page has gone
    const answered = Promise.race([opened, wait(LONGEST_OPENING_MS, null)]).then(async dialog => {
      if (!dialog) return 'not-shown';
      dialog.onLoading = () => this.#ignorePressesAfterTyping(dialog, page);
      dialog.onKeyIgnored = () => page.post('Runtime.evaluate', { expression: SHOW_NOTICE });
      dialog.onLockKey = () => page.post('Runtime.evaluate', { expression: PRESS_LOCK_KEY });
      const colourScheme = (await begun)?.result.value;
      if (colourScheme) dialog.setColourScheme(colourScheme);
      return this.#endingOf(dialog);
    });
    const ending = await Promise.race([answered, aborted]);
    this.#onOpened = undefined;
    this.#pdf = undefined;
    for (const dialog of this.#dialogs.values()) dialog.close();
    // Removes the frame, so that a system dialog that is still open can't print the PDF later.
    page.post('Runtime.evaluate', { expression: REMOVE_FRAME });
    this.#deletion = setTimeout(this.#deletePrintedFiles, FILES_KEPT_MS).unref();
    return ending;
  }

  /** If the user is still typing when the dialog opens, the next Space or Enter would print by accident. */
  async #ignorePressesAfterTyping(dialog: PrintDialog, page: Session): Promise<void> {
    const answer = await page.send('Runtime.evaluate', { expression: IS_NOTICE_SHOWN }).catch(() => null); // fails if the page has gone
    if (answer?.result.value) dialog.ignorePresses();
  }

  async #endingOf(dialog: PrintDialog): Promise<PrintEnding> {
    const ending = await dialog.ending;
    // The system's own print dialog may have replaced this one.
    if (ending === 'unclear') await this.#waitForSystemDialog().catch(() => {}); // fails if the page has gone
    if (ending === 'printed') this.#loadsPrinters = false;
    return ending;
  }

  /**
   * Waits for a response from the process that draws the PDF. It doesn't respond until the user has closed the system's own print
   * dialog.
   */
  async #waitForSystemDialog(): Promise<void> {
    const { targetInfos } = await this.#browser.send('Target.getTargets', { filter: [{ type: 'iframe' }] });
    const viewer = targetInfos.find(({ url }) => url === PRINTED_PDF_URL);
    if (!viewer) return;
    const { sessionId } = await this.#browser.send('Target.attachToTarget', { targetId: viewer.targetId, flatten: true });
    await new Session(this.#connection, sessionId).send('Runtime.evaluate', { expression: '0' });
  }
}
