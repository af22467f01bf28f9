import type { Bootstrapped } from '../bootstrap.ts';
import type { Log } from '../log.ts';
import type { DocumentOutput } from '../pdf/index.ts';
import type { Updater } from '../updates/index.ts';
import type { Confirmations } from './confirmations.ts';
import type { PageWatch } from './page-watch.ts';

/** What the back end creates at its start and passes to the request handlers. */
export interface HandlerInputs extends Bootstrapped {
  log: Log;
  about: { appVersion: string; computerName: string };
  /**
   * Creates PDFs; null if that isn't possible. It is a promise because the PDF library is loaded after the window's first
   * requests.
   */
  documents: Promise<DocumentOutput | null>;
  /** Null if the application doesn't look for updates. */
  updates: Updater | null;
}

/** What every request handler can use. */
export interface Frame extends HandlerInputs {
  confirmations: Confirmations;
  pageWatch: PageWatch;
}

/** The objects that a request handler can use while a user is logged in. */
export interface PersonsFrame extends Frame {
  /**
   * Aborts when the user logs out or the application is locked, to close the user's dialogs before somebody else uses the
   * computer.
   */
  leaving: AbortSignal;
}
