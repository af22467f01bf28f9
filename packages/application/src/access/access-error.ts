/** Why a login, an unlock or a call for a logged-in person was refused. */
export type AccessErrorCode =
  | 'NOT_LOGGED_IN'
  | 'NEEDS_ONLINE_LOGIN'
  | 'INVALID_LOGIN'
  | 'INVALID_PIN'
  | 'PIN_UNAVAILABLE'
  /** The person must log in with the lab's server at hand before they may work here again. */
  | 'CONNECT_TO_LOG_IN'
  | 'CLOCK_BEHIND'
  | 'OFFLINE'
  | 'NO_LAB_ACCESS'
  | 'TOO_MANY_ATTEMPTS'
  | 'BUSY'
  | 'PASSWORD_UNCHANGED'
  | 'INVALID_REQUEST';

/** Says nothing but its code: what was typed must not travel with it. */
export class AccessError extends Error {
  override readonly name = 'AccessError';
  readonly code: AccessErrorCode;

  constructor(code: AccessErrorCode) {
    super(code);
    this.code = code;
  }
}

export const isAccessError = (error: unknown, code: AccessErrorCode): boolean =>
  error instanceof AccessError && error.code === code;
