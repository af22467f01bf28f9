/**
 * The error that is thrown when an input or a command breaks a rule. The back end sends only its code to the window, since the
 * message may name a patient.
 */
export class DomainError extends Error {
  override readonly name: string = 'DomainError';
  readonly code: string;

  constructor(code: string, message: string) {
    super(message);
    this.code = code;
  }
}
