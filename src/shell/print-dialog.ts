import type { Protocol } from 'devtools-protocol';
import type { Session } from './connection.ts';
import type { PrintEnding } from './desktop.ts';
import { BINDING, buildPrintDialogScript, PDF_PRINTERS } from './print-dialog-script.ts';

/** Whether a new page of the browser is a print dialog. When it appears, it has no address yet. */
export const isPrintDialog = ({ type, url }: Protocol.Target.TargetInfo): boolean => type === 'other' && url === '';

type DialogEnding = Exclude<PrintEnding, 'not-shown'>;

/** A printer in the dialog's list. On Windows, the options don't tell whether it is ready. */
interface Printer {
  deviceName: string;
  printerOptions?: Record<string, string>;
}

/** On Linux and macOS, a paused printer has this state. */
const PAUSED = '5';

const isReady = ({ deviceName, printerOptions }: Printer): boolean =>
  !PDF_PRINTERS.includes(deviceName) &&
  printerOptions?.['printer-state'] !== PAUSED &&
  printerOptions?.['printer-is-accepting-jobs'] !== 'false';

/** The browser's print dialog. It is a page of its own, which the browser shows over the application's page. */
export class PrintDialog {
  readonly #session: Session;
  readonly #closed = Promise.withResolvers<DialogEnding>();
  readonly #readyPrinters = new Set<string>();
  /** Undefined while the dialog is loading. A dialog that closes before it has loaded has printed nothing. */
  #endingSoFar: DialogEnding | undefined;
  /** Whether there was an error in the dialog's script, which may then have missed a print. */
  #hasFailed = false;
  #isClosing = false;
  /** Called when the dialog starts to load. */
  onLoading: () => void = () => {};
  /** Called when a key was pressed that the dialog has no use for. */
  onKeyIgnored: () => void = () => {};
  /** Called when the user has pressed Ctrl+L to lock the application. The dialog then closes. */
  onLockKey: () => void = () => {};

  /** `loadsPrinters` must be true if the browser may not have loaded its list of printers yet. */
  constructor(session: Session, frameId: string, loadsPrinters: boolean) {
    this.#session = session;
    const script = buildPrintDialogScript(loadsPrinters);
    // A dialog that has sent no requests by now may print without telling the back end. Either the script came too late, because the
    // back end was busy, or this is a newer dialog that works differently.
    const markUnclearIfSilent = () => {
      this.#endingSoFar ??= 'unclear';
    };
    session.on('Runtime.bindingCalled', ({ payload }) => {
      try {
        const { name, details } = JSON.parse(payload);
        this.#hear(name, details);
      } catch {
        this.#hasFailed = true;
      }
    });
    session.on('Runtime.executionContextCreated', ({ context }) => {
      if (context.auxData?.frameId !== frameId) return;
      session.send('Runtime.evaluate', { expression: script, contextId: context.id }).then(({ result }) => {
        if (result.value !== 'loading') markUnclearIfSilent();
      }, markUnclearIfSilent);
      if (this.#isClosing) this.close();
    });
    session.on('Page.domContentEventFired', markUnclearIfSilent);
    // This command only fails if the dialog has already closed.
    session.send('Runtime.addBinding', { name: BINDING }).catch(markUnclearIfSilent);
    session.post('Runtime.enable');
    session.post('Page.enable');
  }

  #hear(name: string, details: unknown[]): void {
    switch (name) {
      case 'getInitialSettings':
        this.#endingSoFar = 'cancelled';
        this.onLoading();
        break;
      case 'printers-added':
        for (const printer of details[1] as Printer[]) if (isReady(printer)) this.#readyPrinters.add(printer.deviceName);
        break;
      case 'doPrint':
        this.#endingSoFar = this.#isPrintedAtOnce(String(details[1])) ? 'printed' : 'unclear';
        break;
      // The printer refused the document, or the user chose no file. The dialog stays open.
      case 'doPrint refused':
        this.#endingSoFar = 'cancelled';
        break;
      case 'showSystemDialog':
        this.#endingSoFar = 'unclear';
        break;
      case 'keyIgnored':
        this.onKeyIgnored();
        break;
      case 'lockKey':
        this.onLockKey();
        this.close();
        break;
      case 'failed':
        this.#hasFailed = true;
        break;
    }
  }

  /** Whether a ready printer gets the document without another dialog, in which the user could still cancel. */
  #isPrintedAtOnce(settings: string): boolean {
    // Older browsers write `OpenPDFInPreview`.
    const { deviceName, showSystemDialog, openPDFInPreview, OpenPDFInPreview } = JSON.parse(settings);
    return this.#readyPrinters.has(deviceName) && !showSystemDialog && !openPDFInPreview && !OpenPDFInPreview;
  }

  /** Resolves when the dialog has closed. */
  get ending(): Promise<DialogEnding> {
    return this.#closed.promise;
  }

  setColourScheme(value: 'dark' | 'light'): void {
    this.#session.post('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-color-scheme', value }] });
  }

  /** Ignores Space and Enter for a moment, because the user was typing when the dialog opened. */
  ignorePresses(): void {
    this.#session.post('Runtime.evaluate', { expression: "dispatchEvent(new Event('keysignored'))" });
  }

  /** Closes the dialog without printing. A dialog that is still loading closes when it has loaded. */
  close(): void {
    this.#isClosing = true;
    // The browser's command for closing pages doesn't close this dialog.
    this.#session.post('Runtime.evaluate', { expression: "chrome.send('dialogClose')" });
  }

  async onClosed(): Promise<void> {
    // Waits for the errors of earlier commands. The browser responds in order, and this command always fails.
    await this.#session.send('Runtime.disable').catch(() => {});
    this.#closed.resolve(this.#hasFailed ? 'unclear' : (this.#endingSoFar ?? 'cancelled'));
  }
}
