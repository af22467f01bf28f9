/*
 * `size` gives the current limit, `carry` adjusts it after each exchange, and `allIsThrough`
 * restores the usual size at once.
 */
import { isBrokenTransfer } from './errors.ts';

const GROWTH = 1.1;

/** Makes requests smaller after a broken transfer, and gradually larger again after each success. */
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
      // Rounding up lets even a size of 1 grow: 1.1 becomes 2.
      this.#size = Math.min(Math.ceil(this.#size * GROWTH), this.#usual);
      return answer;
    } catch (error) {
      // Halves what was actually sent, which may be less than the limit. One item stays 1.
      if (isBrokenTransfer(error)) this.#size = Math.ceil(items / 2);
      throw error;
    }
  }

  allIsThrough(): void {
    this.#size = this.#usual;
  }
}
