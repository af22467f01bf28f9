import type { Protocol } from 'devtools-protocol';
import type { Session } from './connection.ts';

/** Whether a new page of the browser is a print dialog. When it appears, it has no address yet. */
export const isPrintDialog = ({ type, url }: Protocol.Target.TargetInfo): boolean => type === 'other' && url === '';

/**
 * How the browser's dialog ended. "unclear" means that the dialog didn't tell, or that the user saved the document as a PDF file.
 * "system-dialog" means that the system's own print dialog has replaced this one.
 */
export type DialogEnding = 'printed' | 'cancelled' | 'unclear' | 'system-dialog';

const BINDING = 'tellBackEnd';

/**
 * Runs in the dialog, which asks the browser for everything by calling `chrome.send` with a name, such as "doPrint". The browser
 * responds through `cr.webUIResponse`. This script passes the names on to the back end.
 *
 * The browser's flag `--force-app-mode` hides "Save as PDF" and the link to the system's dialog. The script shows them again.
 */
const SCRIPT = `{
  const { send } = chrome;
  const tell = (name, printer) => ${BINDING}(JSON.stringify({ name, printer }));
  const changeResponses = () => {
    const respond = globalThis.cr?.webUIResponse;
    if (!respond) return;
    cr.webUIResponse = (id, isDone, response) => {
      if (id.startsWith('getInitialSettings')) response.isInAppKioskMode = false;
      if (id.startsWith('doPrint') && !isDone) tell('refused');
      return respond(id, isDone, response);
    };
  };
  chrome.send = (name, details) => {
    tell(name, name === 'doPrint' ? JSON.parse(details[1]).deviceName : undefined);
    if (name === 'getInitialSettings') changeResponses();
    return send.call(chrome, name, details);
  };
}`;

/** The dialog's name for the choice to save a PDF file. It is the same in all languages. */
const PDF_FILE = 'Save as PDF';

/** The ending that each request of the dialog leads to. The last of these requests counts. */
const ENDINGS: Readonly<Record<string, (printer: string) => DialogEnding>> = {
  getInitialSettings: () => 'cancelled',
  doPrint: printer => (printer === PDF_FILE ? 'unclear' : 'printed'),
  // The printer refused the document, or the user chose no file. The dialog stays open.
  refused: () => 'cancelled',
  showSystemDialog: () => 'system-dialog',
};

/** The browser's print dialog. It is a page of its own, which the browser shows over the application's page. */
export class PrintDialog {
  readonly #session: Session;
  readonly #closed = Promise.withResolvers<DialogEnding>();
  /** Stays "unclear" if the dialog sends none of the requests in `ENDINGS`. Other browsers may have a different dialog. */
  #endingSoFar: DialogEnding = 'unclear';
  #isClosing = false;

  constructor(session: Session, frameId: string) {
    this.#session = session;
    session.on('Runtime.bindingCalled', ({ payload }) => {
      const { name, printer } = JSON.parse(payload);
      this.#endingSoFar = ENDINGS[name]?.(printer) ?? this.#endingSoFar;
    });
    session.on('Runtime.executionContextCreated', ({ context }) => {
      if (context.auxData?.frameId !== frameId) return;
      session.post('Runtime.evaluate', { expression: SCRIPT, contextId: context.id });
      if (this.#isClosing) this.close();
    });
    session.post('Runtime.addBinding', { name: BINDING });
    session.post('Runtime.enable');
  }

  /** Resolves when the dialog has closed. */
  get ending(): Promise<DialogEnding> {
    return this.#closed.promise;
  }

  setColourScheme(value: 'dark' | 'light'): void {
    this.#session.post('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-color-scheme', value }] });
  }

  /** Closes the dialog without printing. A dialog that is still loading closes when it has loaded. */
  close(): void {
    this.#isClosing = true;
    // The browser's command for closing pages doesn't close this dialog.
    this.#session.post('Runtime.evaluate', { expression: "chrome.send('dialogClose')" });
  }

  onClosed(): void {
    this.#closed.resolve(this.#endingSoFar);
  }
}
