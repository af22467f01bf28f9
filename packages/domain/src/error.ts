/** Thrown if an input or a command breaks a rule. The window receives only the code, because the message may name a patient. */
export class DomainError extends Error {
  override readonly name: string = 'DomainError';
  readonly code: string;

  constructor(code: string, message: string) {
    super(message);
    this.code = code;
  }
}
