import { isBrokenTransfer } from './errors.ts';

const GROWTH = 1.1;

/**
 * Adapts the size of requests to the connection. If a transfer breaks off, the next one is half as large. Each success then
 * increases the size by 10 per cent, up to the usual size.
 */
export class TransferSize {
  readonly #usual: number;
  #size: number;

  constructor(usual: number) {
    this.#usual = usual;
    this.#size = usual;
  }

  get size(): number {
    return this.#size;
  }

  async carry<Answer>(items: number, exchange: () => Promise<Answer>): Promise<Answer> {
    try {
      const answer = await exchange();
      this.#size = Math.min(Math.ceil(this.#size * GROWTH), this.#usual);
      return answer;
    } catch (error) {
      if (isBrokenTransfer(error)) this.#size = Math.ceil(items / 2);
      throw error;
    }
  }

  allIsThrough(): void {
    this.#size = this.#usual;
  }
}
