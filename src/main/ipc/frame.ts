import type { Bootstrapped } from '../bootstrap.ts';
import type { Log } from '../log.ts';
import type { DocumentOutput } from '../pdf/index.ts';
import type { Updater } from '../updates/index.ts';
import type { Confirmations } from './confirmations.ts';
import type { PageWatch } from './page-watch.ts';

/** What the back end's start gives to the requests. */
export interface HandlerInputs extends Bootstrapped {
  log: Log;
  about: { appVersion: string; computerName: string };
  /** Null when this run can make no PDFs. Its writer is loaded after the window's first questions, so they don't wait for it. */
  documents: Promise<DocumentOutput | null>;
  /** Null where nothing checks for newer versions. */
  updates: Updater | null;
}

/** What every request works with. */
export interface Frame extends HandlerInputs {
  confirmations: Confirmations;
  pageWatch: PageWatch;
}

/** What a request works with that a person has asked for. */
export interface PersonsFrame extends Frame {
  /** Fires when they leave the computer: no dialog of theirs stays for whoever comes next. */
  leaving: AbortSignal;
}
