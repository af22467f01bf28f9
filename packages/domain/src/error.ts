/**
 * The error of a refused rule or command. Only the code is sent to the window; the message is for developers and stays in the
 * back end.
 */
export class DomainError extends Error {
  override readonly name: string = 'DomainError';
  readonly code: string;

  constructor(code: string, message: string) {
    super(message);
    this.code = code;
  }
}
