// How an exchange with the lab's server can fail, told apart by what the sync client must do next. None of them carries
// anything that the server sent.

/** The server could not be reached, or gave no usable answer. */
export class TransportError extends Error {
  override readonly name = 'TransportError';
  readonly code: 'OFFLINE' | 'TIMEOUT' | 'SERVER_ERROR' | 'INVALID_RESPONSE';
  /** The connection stood, and gave way under what it carried: less at a time may get through. */
  readonly brokeOff: boolean;

  constructor(code: TransportError['code'], brokeOff = code === 'TIMEOUT') {
    super(code);
    this.code = code;
    this.brokeOff = brokeOff;
  }
}

export const brokeOff = (error: unknown): boolean => error instanceof TransportError && error.brokeOff;

/** The server does not accept this computer. Its data stays as it is. */
export class LabComputerBlockedError extends Error {
  override readonly name = 'LabComputerBlockedError';
  readonly code: 'LAB_COMPUTER_BLOCKED' | 'LAB_COMPUTER_RETIRED';

  constructor(code: LabComputerBlockedError['code'] = 'LAB_COMPUTER_BLOCKED') {
    super('This computer is not allowed to sync');
    this.code = code;
  }
}

/** The server turns this version away, or its log holds an entry that is too new to read. */
export class UpgradeRequiredError extends Error {
  override readonly name = 'UpgradeRequiredError';

  constructor(message = 'This app must be updated to keep syncing') {
    super(message);
  }
}

/** A fault of this client: sending the same again cannot help. */
export class BadRequestError extends Error {
  override readonly name = 'BadRequestError';

  constructor() {
    super('The server rejected the request as malformed');
  }
}

export class BatchTooLargeError extends Error {
  override readonly name = 'BatchTooLargeError';

  constructor() {
    super('The upload was too large');
  }
}

/** A pulled entry that this version could apply only by guessing, so nothing of its page is applied. */
export class SyncIntegrityError extends Error {
  override readonly name = 'SyncIntegrityError';
  readonly code: 'INVALID_PAYLOAD' | 'SYNC_GAP';

  constructor(code: SyncIntegrityError['code'], message: string) {
    super(message);
    this.code = code;
  }
}
