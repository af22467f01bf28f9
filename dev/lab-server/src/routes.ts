// Defines the server's routes. Each has a method, a path, the required permissions, a schema for its input, and a function that
// handles the request.
import { type Context, Hono } from 'hono';
import { z } from 'zod';
import { type AuditNote, makeAuditEntry } from './audit.ts';
import type { Company } from './company.ts';
import { type Caller, callerOf, checkNeed, type Need, personsComputer } from './guards.ts';
import type { Lab, Parts, ServerEntry } from './lab.ts';
import { read, readJsonBody } from './reading.ts';
import type { LabComputer } from './setup.ts';

/** What a route's function receives. The fields of `Caller` say who sent the request, and in which lab this person acts. */
export interface Ask<Param extends string = never> extends Caller {
  company: Company;
  /** The person's computer, and the lab to which it belongs. This lab may differ from `lab`, whose data the person manages. */
  computer: LabComputer;
  computersLab: Lab;
  param: (name: Param) => string;
  /** Saves log entries, audit entries and changed parts of the setup in one commit, so that either all are stored or none. */
  change: (audit: AuditNote | AuditNote[], parts: Parts, entries?: ServerEntry[]) => void;
}

type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

export interface Route {
  method: Method;
  path: string;
  need: Need;
  answer: (ask: Ask<string>, sent: unknown) => unknown;
}

type ParamsOf<Path extends string> = Path extends `${string}:${infer Param}/${infer Rest}`
  ? Param | ParamsOf<Rest>
  : Path extends `${string}:${infer Param}`
    ? Param
    : never;

/** The schema for a route that reads neither a body nor a query. */
export const noInput = z.unknown().transform(() => undefined);

const route =
  (method: Method) =>
  <Path extends string, Schema extends z.ZodType>(
    path: Path,
    need: Need,
    schema: Schema,
    work: (ask: Ask<ParamsOf<Path>>, sent: z.output<Schema>) => unknown,
  ): Route => ({ method, path, need, answer: (ask, sent) => work(ask, read(schema, sent)) });

/** Defines a route that reads its input from the query. The other methods read their input from the body. */
export const get = route('GET');
export const post = route('POST');
export const put = route('PUT');
export const patch = route('PATCH');
export const remove = route('DELETE');

/** The first route that fits a path is used. So a path like `/tests/new` must come before one like `/tests/:id`. */
export function serveRoutes(company: Company, routes: readonly Route[]): Hono {
  const served = new Hono();
  for (const { method, path, need, answer } of routes) {
    served.on(method, path, async c => {
      const { lab: computersLab, computer } = personsComputer(company, c);
      const caller = callerOf(company, c);
      checkNeed(caller, need);
      const sent = method === 'GET' ? c.req.query() : await readJsonBody(c);
      const { lab, person } = caller;
      const answered = answer(
        {
          ...caller,
          company,
          computer,
          computersLab,
          param: name => c.req.param(name) ?? '',
          change: (audit, parts, entries = []) =>
            lab.change(parts, [
              ...entries.map(entry => lab.entry({ actorId: person.id, ...entry })),
              ...[audit].flat().map(note => makeAuditEntry(lab, person, computer, note)),
            ]),
        },
        sent,
      );
      return answerWith(c, answered);
    });
  }
  return served;
}

function answerWith(c: Context, answered: unknown): Response {
  if (answered instanceof Response) return answered;
  return answered === undefined ? c.body(null, 204) : c.json(answered as object);
}
