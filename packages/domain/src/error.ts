/**
 * The error of a refused rule or command. The back end sends only its code to the window, since the message may name a patient.
 */
export class DomainError extends Error {
  override readonly name: string = 'DomainError';
  readonly code: string;

  constructor(code: string, message: string) {
    super(message);
    this.code = code;
  }
}
