// A fake API for scenes and tests. A test can hold back its responses and then send them late, in another order or as errors.
import type { Bridge } from '@orvane/requests';
import { USUAL_ANSWERS } from './usual-answers.ts';

type AnswerOf<Ask extends (...args: never[]) => Promise<unknown>> =
  Awaited<ReturnType<Ask>> | ((...args: Parameters<Ask>) => Awaited<ReturnType<Ask>>);

/** The response to each request, or a function that calculates it. The function can call `refuse`. */
export type Answers = { [Name in keyof Bridge]?: AnswerOf<Bridge[Name]> };

export type Call = { name: string; args: unknown[] };

type Held = { resolve: (data: unknown) => void; reject: (refusal: Error) => void };

/** How the gallery responds to all requests. */
export type Manner = 'at once' | 'slowly' | 'never' | { refused: string };

const SLOWLY_MS = 2000;

export class MadeUpBridge {
  readonly calls: Call[] = [];
  readonly api: Bridge;
  /** The delay before each response, in ms, as on a slow computer. */
  lateMs = 0;
  /** The requests that wait for a response from the test, by name. A name without an entry gets its response at once. */
  readonly #held = new Map<string, Held[]>();
  readonly #losing = new Set<string>();
  readonly #answers: Answers;
  readonly #manner: Manner;

  constructor(answers: Answers, manner: Manner, held: readonly string[]) {
    this.#answers = { ...USUAL_ANSWERS, ...answers };
    this.#manner = manner;
    for (const name of held) this.hold(name);
    const ask = (name: string, args: unknown[]) => this.#ask(name, args);
    const asked: Record<string, (...args: unknown[]) => Promise<unknown>> = {};
    this.api = new Proxy(asked, {
      get(functions, name) {
        if (typeof name !== 'string') return undefined;
        functions[name] ??= (...args) => ask(name, args);
        return functions[name];
      },
    }) as unknown as Bridge;
  }

  note = (name: string, ...args: unknown[]): void => {
    this.calls.push({ name, args });
  };

  /** From now on, requests with this name wait until `settle` is called. */
  hold(name: string): void {
    if (!this.#held.has(name)) this.#held.set(name, []);
  }

  /** The next request with this name is carried out, but its response never arrives. */
  loseAnswer(name: string): void {
    this.#losing.add(name);
  }

  /**
   * Responds to a waiting request or refuses it. `which` is its position; 0 is the oldest one. Returns false if there is no such
   * request.
   */
  settle(name: string, which: number, answer: { data?: unknown } | { refused: string }): boolean {
    const [call] = this.#held.get(name)?.splice(which, 1) ?? [];
    if (!call) return false;
    if ('refused' in answer) call.reject(new Error(answer.refused));
    else call.resolve(answer.data);
    return true;
  }

  async #ask(name: string, args: unknown[]): Promise<unknown> {
    this.note(name, ...args);
    const held = this.#held.get(name);
    if (held) return new Promise((resolve, reject) => held.push({ resolve, reject }));
    if (this.#manner === 'never') return new Promise(() => {});
    const lateMs = this.#manner === 'slowly' ? SLOWLY_MS : this.lateMs;
    if (lateMs > 0) await new Promise(resolve => setTimeout(resolve, lateMs));
    if (typeof this.#manner === 'object') throw new Error(this.#manner.refused);
    if (!(name in this.#answers)) {
      console.error(`The scene makes up no answer to ${name}.`);
      throw new Error('NOT_MADE_UP');
    }
    const answer: unknown = this.#answers[name as keyof Bridge];
    const data = asSent(typeof answer === 'function' ? await answer(...args) : answer);
    if (this.#losing.delete(name)) throw new Error('SERVER_ERROR');
    return data;
  }
}

/** Copies the data, because responses from the real back end are always new objects. */
const asSent = (data: unknown): unknown => (data === undefined ? undefined : JSON.parse(JSON.stringify(data)));
