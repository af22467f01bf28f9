// The errors of requests to the lab's server, one class for each way in which the sync must react. They contain nothing that the
// server sent.

/** The server could not be reached, or its response was unusable. */
export class TransportError extends Error {
  override readonly name = 'TransportError';
  readonly code: 'OFFLINE' | 'TIMEOUT' | 'SERVER_ERROR' | 'INVALID_RESPONSE';
  /** True if the connection broke during the transfer. A smaller request may then succeed. */
  readonly brokeOff: boolean;

  constructor(code: TransportError['code'], brokeOff = code === 'TIMEOUT') {
    super(code);
    this.code = code;
    this.brokeOff = brokeOff;
  }
}

export const isBrokenTransfer = (error: unknown): boolean => error instanceof TransportError && error.brokeOff;

/** Thrown if the server doesn't accept this computer. All data on this computer is kept. */
export class LabComputerBlockedError extends Error {
  override readonly name = 'LabComputerBlockedError';
  readonly code: 'LAB_COMPUTER_BLOCKED' | 'LAB_COMPUTER_RETIRED';

  constructor(code: LabComputerBlockedError['code'] = 'LAB_COMPUTER_BLOCKED') {
    super('This computer is not allowed to sync');
    this.code = code;
  }
}

/** The server refuses this version of the application, or has sent a change that only a newer version can read. */
export class UpgradeRequiredError extends Error {
  override readonly name = 'UpgradeRequiredError';

  constructor(message = 'This app must be updated to keep syncing') {
    super(message);
  }
}

/** The server rejected the request as invalid. Sending it again can't help. */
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

/**
 * Thrown if an entry from the server is unreadable, or if an earlier entry is missing on this computer. None of the entries in
 * the same response are applied.
 */
export class SyncIntegrityError extends Error {
  override readonly name = 'SyncIntegrityError';
  readonly code: 'INVALID_PAYLOAD' | 'SYNC_GAP';

  constructor(code: SyncIntegrityError['code'], message: string) {
    super(message);
    this.code = code;
  }
}
