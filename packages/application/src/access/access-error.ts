/** Why a login, an unlock or a request that needs a login was refused. */
export type AccessErrorCode =
  | 'NOT_LOGGED_IN'
  | 'NEEDS_ONLINE_LOGIN'
  | 'INVALID_LOGIN'
  | 'INVALID_PIN'
  | 'PIN_UNAVAILABLE'
  /** The user must log in online once before they may work offline on this computer again. */
  | 'CONNECT_TO_LOG_IN'
  | 'CLOCK_BEHIND'
  | 'OFFLINE'
  | 'NO_LAB_ACCESS'
  | 'TOO_MANY_ATTEMPTS'
  | 'BUSY'
  | 'PASSWORD_UNCHANGED'
  | 'INVALID_REQUEST';

/** Carries only a code: a message could contain what the user typed, such as a password. */
export class AccessError extends Error {
  override readonly name = 'AccessError';
  readonly code: AccessErrorCode;
  /** True if there was no connection, so that the server can't have received the request. */
  readonly isUnsent: boolean;

  constructor(code: AccessErrorCode, isUnsent = false) {
    super(code);
    this.code = code;
    this.isUnsent = isUnsent;
  }
}

export const isAccessError = (error: unknown, code: AccessErrorCode): boolean =>
  error instanceof AccessError && error.code === code;
