/**
 * All that the back end needs of a desktop: a window, dialogs, folders, the system's key store and an orderly end.
 * Only this folder knows how each of them is reached.
 */
export interface Desktop {
  /** False when the application runs from its source folder; development behaviour is for those runs only. */
  readonly isPackaged: boolean;
  /** As people know the application. */
  readonly appName: string;
  readonly folders: Folders;
  readonly safeStorage: SafeStorage;

  /**
   * Answers false when another copy runs already; that copy's `onSecondStart` is called instead. If that says false, the other
   * copy is about to end, and this one waits to take its place.
   */
  claimSingleInstance(onSecondStart: () => boolean | Promise<boolean>): Promise<boolean>;
  /** Waits until the desktop can be used. */
  ready(): Promise<void>;

  /** Opens the window and begins to load its page. */
  openMainWindow(settings: WindowSettings): Promise<MainWindow>;
  /**
   * Sets who answers the page's requests; until then they wait. The answer never fails: what went wrong is for the page to
   * be told.
   */
  onRequest(answer: (request: WindowRequest) => Promise<unknown>): void;
  readonly printSession: PrintSession;

  /** The chosen path, or undefined when the person cancelled. The dialog ends as cancelled when `end` fires or a quit begins. */
  showSaveDialog(question: SaveQuestion, end: AbortSignal): Promise<string | undefined>;
  showOpenDialog(question: OpenQuestion, end: AbortSignal): Promise<string | undefined>;

  /** Opens a file with the system's default application; answers an empty text, or what went wrong. */
  openPath(path: string): Promise<string>;
  /** Shows a file, selected, in the system's file manager. */
  showInFolder(path: string): Promise<void>;
  /** Opens a web address in the person's own browser. */
  openLink(url: string): Promise<void>;

  /**
   * Closes the window once its page has saved what was typed last: it is sent this event, whose `detail` takes the promises to
   * wait for. Neither holds up the end for long.
   */
  closeWindow(lastEvent: string): Promise<void>;
  /** Asks the application to end; each hook may hold the quit and end the process itself with `exit`. */
  quit(): void;
  onQuit(hook: (quit: { hold(): void }) => void): void;
  /** Closes the window, takes the last step and ends the process, without asking the quit hooks. The first call counts. */
  exit(code: number, lastStep?: () => void): Promise<never>;
}

export interface Folders {
  /** This person's data of this application. */
  readonly userData: string;
  readonly documents: string;
  /** For files that are needed for a while; nobody else on this computer can read them. */
  readonly temporary: string;
}

/** Encrypts with a secret that the operating system keeps for this person on this computer. */
export interface SafeStorage {
  isEncryptionAvailable(): boolean;
  /** The name of the system's key store in use; "basic_text" where texts would be kept in the clear. */
  getSelectedStorageBackend(): string;
  encryptString(text: string): Buffer;
  decryptString(sealed: Buffer): string;
}

export interface WindowSettings {
  /** The folder of the built page; its index.html is what the window shows. */
  pageFolder: string;
  /** The script that puts the bridge object into the page before the page's own scripts run. */
  bridgeScript: string;
}

/** One request of the page to the back end, as the page sent it, with the page and the frame that it came from. */
export interface WindowRequest {
  readonly channel: unknown;
  readonly payload: unknown;
  readonly sender: { readonly window: MainWindow; readonly isMainFrame: boolean };
}

/** Once the window has closed, its operations do nothing. */
export interface MainWindow {
  /** Restores the window when it is minimised, shows it and gives it the focus. Answers false when it has closed. */
  bringToFront(): Promise<boolean>;
  /** Loads the page again, past every cache. */
  reload(): void;
  /** Called each time the page has finished loading, and at once when it has already. */
  onLoaded(hook: () => void): void;
  /** Sets who asks for the file when the person presses a file box of the page. The answer, a path or nothing, never fails. */
  onFileWanted(choose: () => Promise<string | undefined>): void;
  onClosed(hook: () => void): void;
}

/** The browsing session that print windows share; it lives in memory and reaches only what its filter lets through. */
export interface PrintSession {
  allowOnly(filter: (url: string) => boolean): void;
  openWindow(): PrintWindow;
}

/** A hidden window that shows one PDF and opens the system's print dialog for it. */
export interface PrintWindow {
  readonly isClosed: boolean;
  load(url: string): Promise<void>;
  /** Called when a frame of the window has finished loading. */
  onFrameLoaded(hook: () => void): void;
  print(): Promise<PrintAnswer>;
  close(): void;
}

/** The reason is "cancelled" when the person cancelled in the dialog. */
export type PrintAnswer = { success: true } | { success: false; reason: string };

interface FileQuestion {
  /** The kind of file the dialog offers, in the person's words. */
  label: string;
  /** Without the dot. */
  extensions: readonly string[];
}

export interface SaveQuestion extends FileQuestion {
  proposedPath: string;
}

export type OpenQuestion = FileQuestion;
