/** A refused rule or command: the code is for programs and crosses to the window, the message is for people and stays here. */
export class DomainError extends Error {
  override readonly name: string = 'DomainError';
  readonly code: string;

  constructor(code: string, message: string) {
    super(message);
    this.code = code;
  }
}
