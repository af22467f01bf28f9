// Lets automated tests disturb the connection to the server: delay responses, refuse the next request, and read all requests.
import type { MiddlewareHandler } from 'hono';
import { bearer } from './guards.ts';
import { readJsonBody } from './reading.ts';
import { Refusal } from './refusal.ts';

/** A method and a path as in the table of routes, such as "POST /finance/months/:month/close". */
type RouteName = `${'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'} /${string}`;

interface Refused {
  route: RegExp;
  refusal: Refusal;
  /**
   * Whether the server makes the change before it refuses the request. Automated tests use this to simulate a lost response: the
   * change is saved, but the computer sees an error.
   */
  afterwards: boolean;
}

interface SeenRequest {
  method: string;
  path: string;
  body: unknown;
}

const matcher = (route: RouteName): RegExp => new RegExp(`^${route.replace(/:[^/]+/g, '[^/]+')}$`);

export class Traffic {
  /**
   * Every token that a computer or a person has sent. Automated tests check that none of these tokens appears in a file or a log.
   */
  readonly tokens = new Set<string>();
  readonly #held = new Map<RegExp, Promise<void>>();
  readonly #refused: Refused[] = [];
  #seen: SeenRequest[] | null = null;

  /**
   * Delays the responses of a route until the returned function is called. The server still handles the requests without delay.
   */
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

  /** Returns a list to which all requests from now on are added. */
  watch(): readonly SeenRequest[] {
    this.#seen = [];
    return this.#seen;
  }

  readonly middleware: MiddlewareHandler = async (c, next) => {
    const asked = `${c.req.method} ${c.req.path}`;
    for (const token of [bearer(c), c.req.header('x-lab-computer-token')]) if (token) this.tokens.add(token);
    if (this.#seen) {
      this.#seen.push({ method: c.req.method, path: c.req.path, body: await readJsonBody(c) });
    }
    const place = this.#refused.findIndex(({ route }) => route.test(asked));
    const [refused] = place < 0 ? [] : this.#refused.splice(place, 1);
    if (refused && !refused.afterwards) throw refused.refusal;
    await next();
    for (const [route, letGo] of this.#held) if (route.test(asked)) await letGo;
    if (refused) throw refused.refusal;
  };
}
