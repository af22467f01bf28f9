/**
 * What the back end needs from the operating system, such as windows and dialogs. Only code in `src/shell` depends on how windows
 * and dialogs work.
 */
export interface Desktop {
  /** False if the application runs from its sources. In this case, features for developers are available. */
  readonly isPackaged: boolean;
  /** The application's name as users see it. */
  readonly appName: string;
  readonly folders: Folders;
  readonly safeStorage: SafeStorage;

  /**
   * Returns true if this process may run, and false if the application is already running. `onSecondStart` is called in the first
   * process when a second one starts. It must return false if the first process is closing. The second process then waits to take
   * its place.
   */
  claimSingleInstance(onSecondStart: () => boolean | Promise<boolean>): Promise<boolean>;
  /** Resolves when windows and dialogs can be opened. */
  ready(): Promise<void>;

  /** Opens the window and starts to load its page. */
  openMainWindow(settings: WindowSettings): Promise<MainWindow>;
  /**
   * Sets the handler of the page's requests. Requests that arrive earlier wait until the handler is set. The handler must never
   * throw, but return errors to the page.
   */
  onRequest(answer: (request: WindowRequest) => Promise<unknown>): void;

  /**
   * Prints a PDF with a dialog over the window's page. The dialog closes without printing when `end` aborts or the application
   * quits. If another print dialog is still open, this one opens after it. The print job is called `name`, which other users of the
   * computer can see.
   */
  showPrintDialog(pdf: Uint8Array, name: string, end: AbortSignal): Promise<PrintEnding>;
  /**
   * Returns the chosen path, or undefined if the user cancelled. The dialog is cancelled when `end` aborts or the application
   * quits.
   */
  showSaveDialog(question: SaveQuestion, end: AbortSignal): Promise<string | undefined>;
  showOpenDialog(question: OpenQuestion, end: AbortSignal): Promise<string | undefined>;

  /** Opens a file with the system's default application. Returns the error message, or an empty text if the file was opened. */
  openPath(path: string): Promise<string>;
  /** Opens the system's file manager with the file selected. */
  showInFolder(path: string): Promise<void>;
  /** Opens a web address in the user's own browser. */
  openLink(url: string): Promise<void>;

  /**
   * Closes the window after its page has saved the last changes. The page gets the event `lastEvent`, and its listeners add
   * promises to the event's `detail`. The window closes when these have settled, or after a short time.
   */
  closeWindow(lastEvent: string): Promise<void>;
  /** Ends the application. An `onQuit` hook can delay this by calling `hold`, and must then call `exit` itself. */
  quit(): void;
  onQuit(hook: (quit: { hold(): void }) => void): void;
  /**
   * Closes the window, runs `lastStep` and ends the process, without calling the quit hooks. Only the first call has an effect.
   */
  exit(code: number, lastStep?: () => void): Promise<never>;
}

export interface Folders {
  /** The folder in which the application stores this user's data. */
  readonly userData: string;
  readonly documents: string;
  /** The folder for temporary files, which other users of the computer can't read. */
  readonly temporary: string;
}

/** Encrypts texts with a secret that the operating system stores for this user on this computer. */
export interface SafeStorage {
  isEncryptionAvailable(): boolean;
  /** The name of the system's key store, or "basic_text" if texts wouldn't be encrypted. */
  getSelectedStorageBackend(): string;
  encryptString(text: string): Buffer;
  decryptString(sealed: Buffer): string;
}

export interface WindowSettings {
  /** The folder of the built page. The window shows its `index.html`. */
  pageFolder: string;
  /** This script gives the page an object for sending requests to the back end. The script runs before the page's own scripts. */
  bridgeScript: string;
}

/** A request from the page, unchecked, with the window and frame that sent it. */
export interface WindowRequest {
  readonly channel: unknown;
  readonly payload: unknown;
  readonly sender: { readonly window: MainWindow; readonly isMainFrame: boolean };
}

/** The application's window. After it has closed, its functions do nothing. */
export interface MainWindow {
  /** Shows the window and gives it the focus, even if it was minimised. Returns false if it has closed. */
  bringToFront(): Promise<boolean>;
  /** Reloads the page without using a cache. */
  reload(): void;
  /** Calls `hook` each time the page has loaded. If it is loaded already, also calls `hook` immediately. */
  onLoaded(hook: () => void): void;
  /**
   * Sets the function that chooses a file when the user clicks a file input. `choose` returns the file's path or undefined, and
   * must never throw.
   */
  onFileWanted(choose: () => Promise<string | undefined>): void;
  onClosed(hook: () => void): void;
}

/**
 * How a print ended. "unclear" means that only the user knows whether there is a printed document, for example because the printer
 * was paused. "not-shown" means that no dialog could be opened.
 */
export type PrintEnding = 'printed' | 'cancelled' | 'unclear' | 'not-shown';

interface FileQuestion {
  /** The type of file, as the dialog shows it to the user. */
  label: string;
  /** File extensions without the dot. */
  extensions: readonly string[];
}

export interface SaveQuestion extends FileQuestion {
  proposedPath: string;
}

export type OpenQuestion = FileQuestion;
