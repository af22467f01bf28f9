import { brokeOff } from './errors.ts';

const GROWTH = 1.1;

/**
 * How much travels at once. What broke off on a poor line would break off there again and again, so the next exchange carries
 * half as much, and those after it a little more each, until everything is through.
 */
export class Portion {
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
      if (brokeOff(error)) this.#size = Math.ceil(items / 2);
      throw error;
    }
  }

  allIsThrough(): void {
    this.#size = this.#usual;
  }
}
