// The shape of a route: one line says its method and path, who may use it, what it reads, and the work that answers.
import { type Context, Hono } from 'hono';
import { z } from 'zod';
import { type AuditNote, notedEntry } from './audit.ts';
import type { Company } from './company.ts';
import { type Caller, callerOf, checkNeed, type Need, personsComputer } from './guards.ts';
import type { Lab, Parts, ServerEntry } from './lab.ts';
import { read, sentWith } from './reading.ts';
import type { LabComputer } from './setup.ts';

/** What a route's work is given: who asks, and the lab that they act in. */
export interface Ask<Param extends string = never> extends Caller {
  company: Company;
  /** The computer that the person sits at, and its lab: another one than they act in, when they look at a second lab. */
  computer: LabComputer;
  computersLab: Lab;
  param: (name: Param) => string;
  /** The one way to change anything: new parts of the set-up, entries of the log and their audit entries in one commit. */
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

/** For a route that reads neither a body nor a query. */
export const nothing = z.unknown().transform(() => undefined);

const route =
  (method: Method) =>
  <Path extends string, Schema extends z.ZodType>(
    path: Path,
    need: Need,
    schema: Schema,
    work: (ask: Ask<ParamsOf<Path>>, sent: z.output<Schema>) => unknown,
  ): Route => ({ method, path, need, answer: (ask, sent) => work(ask, read(schema, sent)) });

/** Reads the query; the others read the body. */
export const get = route('GET');
export const post = route('POST');
export const put = route('PUT');
export const patch = route('PATCH');
export const remove = route('DELETE');

/** Earlier routes win, so fixed words stand before a parameter in the same place. */
export function serveRoutes(company: Company, routes: readonly Route[]): Hono {
  const served = new Hono();
  for (const { method, path, need, answer } of routes) {
    served.on(method, path, async c => {
      const { lab: computersLab, computer } = personsComputer(company, c);
      const caller = callerOf(company, c);
      checkNeed(caller, need);
      const sent = method === 'GET' ? c.req.query() : await sentWith(c);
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
              ...[audit].flat().map(note => notedEntry(lab, person, computer, note)),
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
