// What tests do to the connection: hold back answers, refuse the next request, and see what was asked.
import type { MiddlewareHandler } from 'hono';
import { bearer } from './guards.ts';
import { sentWith } from './reading.ts';
import { Refusal } from './refusal.ts';

/** A method and a path as the table of routes writes them: "POST /finance/months/:month/close". */
type RouteName = `${'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'} /${string}`;

interface Refused {
  route: RegExp;
  refusal: Refusal;
  /** Whether the change is made first, as when an answer is lost. */
  afterwards: boolean;
}

interface SeenRequest {
  method: string;
  path: string;
  body: unknown;
}

const matcher = (route: RouteName): RegExp => new RegExp(`^${route.replace(/:[^/]+/g, '[^/]+')}$`);

export class Traffic {
  /** Every token that a computer or a person has shown, for tests that look for one where none may stand. */
  readonly tokens = new Set<string>();
  readonly #held = new Map<RegExp, Promise<void>>();
  readonly #refused: Refused[] = [];
  #seen: SeenRequest[] | null = null;

  /** Holds back the answers of a route until the answered function is called. The work itself is done. */
  hold(route: RouteName): () => void {
    const { promise, resolve } = Promise.withResolvers<void>();
    const matches = matcher(route);
    this.#held.set(matches, promise);
    return () => {
      this.#held.delete(matches);
      resolve();
    };
  }

  refuseNext(route: RouteName, status: Refusal['status'], code: string | null, when: 'before' | 'after' = 'before'): void {
    this.#refused.push({ route: matcher(route), refusal: new Refusal(status, code), afterwards: when === 'after' });
  }

  /** The requests that come from now on, in their order. */
  watch(): readonly SeenRequest[] {
    this.#seen = [];
    return this.#seen;
  }

  readonly middleware: MiddlewareHandler = async (c, next) => {
    const asked = `${c.req.method} ${c.req.path}`;
    for (const token of [bearer(c), c.req.header('x-lab-computer-token')]) if (token) this.tokens.add(token);
    if (this.#seen) {
      this.#seen.push({ method: c.req.method, path: c.req.path, body: await sentWith(c) });
    }
    const place = this.#refused.findIndex(({ route }) => route.test(asked));
    const [refused] = place < 0 ? [] : this.#refused.splice(place, 1);
    if (refused && !refused.afterwards) throw refused.refusal;
    await next();
    for (const [route, letGo] of this.#held) if (route.test(asked)) await letGo;
    if (refused) throw refused.refusal;
  };
}
