// What every request passes through before its work runs, and its answer on the way back. A row of an area's table names the
// check of its payload, who may ask, and the work; the wrapper says what else is checked. The order of the checks stands here.
import type { CounterContext, FinanceContext, LabContext, UseCaseContext } from '@orvane/application';
import { AccessError } from '@orvane/application';
import { DomainError, holds, type Permission, type PermissionNeed } from '@orvane/domain';
import type { Answer, Request } from '@orvane/requests';
import type { z } from 'zod';
import type { DesktopCore } from '../../core/desktop-core.ts';
import type { HttpAdminServer } from '../../core/sync/http-admin-server.ts';
import type { Frame, PersonsFrame } from './frame.ts';
import { refuse } from './register.ts';
import { safely } from './safely.ts';

/** The field names of a payload, those of each form where it has several. */
type FieldOf<Payload> = Payload extends unknown ? keyof Payload : never;

/** The back end's half of a request. The fields stand apart, so that a check may take more than the window sends. */
export interface Row<Payload, Data, Field = FieldOf<Payload>> {
  answer(frame: Frame, channel: string, sent: unknown): Promise<Answer<Data>>;
  /** Never set: it carries what the check takes, to be compared with what the window sends. */
  takes?: (payload: Payload, field: Field) => void;
}

/** One row for each request of an area, taking what the window sends and answering what it was promised. */
export type Rows<Area> = {
  [Key in keyof Area]: Area[Key] extends Request<string, never, infer Payload, infer Data> ? Row<Payload, Data> : never;
};

/** A read's answer is dropped when the person was locked out meanwhile; what was written keeps its answer. */
export type Kind = 'read' | 'write';

type Schema = z.ZodType;
type Work<Checked extends Schema, Args extends unknown[], Data> = (
  payload: z.output<Checked>,
  core: DesktopCore,
  ...args: Args
) => Data | Promise<Data>;

/** A computer that is activated; anyone may ask, also while the screen is locked. */
export function labComputer<Checked extends Schema, Data>(
  schema: Checked,
  work: Work<Checked, [Frame], Data>,
): Row<z.input<Checked>, Data> {
  return {
    async answer(frame, channel, sent) {
      const checked = check(schema, sent);
      if (!checked) return refuse('INVALID_REQUEST');
      const core = frame.runtime?.core;
      if (!core) return refuse('NOT_READY');
      if (!core.identity()) return refuse('NOT_ACTIVATED');
      return safely<Data>(channel, frame.log, () => work(checked.payload, core, frame));
    },
  };
}

/** Anyone who is logged in; for what concerns this computer alone and tells nothing of a person. */
export const loggedIn = <Checked extends Schema, Data>(schema: Checked, work: Work<Checked, [], Data>) =>
  labComputer(schema, (payload, core) => {
    personOf(core);
    return work(payload, core);
  });

/** Patients and the audit log. */
export const patient = <Checked extends Schema, Data>(
  schema: Checked,
  permission: Permission,
  kind: Kind,
  work: Work<Checked, [UseCaseContext], Data>,
) => labComputer(schema, (payload, core) => asPerson(core, { need: [permission], kind }, ({ ctx }) => work(payload, core, ctx)));

/** The counter's work, also offline. Without a need, anyone who is logged in may ask. */
export const counter = <Checked extends Schema, Data>(
  schema: Checked,
  need: readonly Permission[] | null,
  kind: Kind,
  work: Work<Checked, [CounterContext, readonly string[]], Data>,
) =>
  labComputer(schema, (payload, core) =>
    asPerson(core, { need, kind }, async ({ ctx, permissions }) =>
      work(payload, core, await core.invoicing.context(ctx), permissions),
    ),
  );

/** The lab's work and its documents, also offline. */
export const lab = <Checked extends Schema, Data>(
  schema: Checked,
  need: readonly Permission[],
  kind: Kind,
  work: Work<Checked, [LabContext, readonly string[], PersonsFrame], Data>,
) =>
  labComputer(schema, (payload, core, frame) =>
    asPerson(core, { need, kind }, async ({ ctx, permissions, leaving }) =>
      work(payload, core, await core.lab.context(ctx), permissions, { ...frame, leaving }),
    ),
  );

/** This computer's own money records, also offline. */
export const finance = <Checked extends Schema, Data>(
  schema: Checked,
  need: PermissionNeed,
  kind: Kind,
  work: Work<Checked, [FinanceContext], Data>,
) =>
  labComputer(schema, (payload, core) =>
    asPerson(core, { need, kind }, async ({ ctx, permissions }) =>
      work(payload, core, await core.finance.context(ctx, permissions)),
    ),
  );

/** Flags and changes in conflict: what each person sees of them is the use case's to decide. */
export const flagged = <Checked extends Schema, Data>(
  schema: Checked,
  work: Work<Checked, [UseCaseContext & { permissions: readonly string[] }, () => void], Data>,
) =>
  labComputer(schema, (payload, core) =>
    asPerson(core, { need: null, kind: 'read' }, ({ ctx, permissions, checkSame }) =>
      work(payload, core, { ...ctx, permissions }, checkSame),
    ),
  );

/** What only a company's administrators may do, logged in online. */
export const companyAdmin = <Checked extends Schema, Data>(schema: Checked, work: Work<Checked, [], Data>) =>
  labComputer(schema, (payload, core) =>
    asPerson(core, { need: null, kind: 'read' }, () => {
      if (!core.session.isCompanyAdmin()) throw forbidden();
      return work(payload, core);
    }),
  );

/** One call to the lab's server with the person's login, and its answer as it came. */
export const onServer = <Checked extends Schema, Data>(
  schema: Checked,
  need: PermissionNeed,
  call: (server: HttpAdminServer, token: string, payload: z.output<Checked>) => Promise<Data>,
) => admin(schema, need, (payload, core) => core.admin((server, token) => call(server, token, payload)));

/**
 * What the lab's server does for the person. Every answer is dropped that outlived a lock, a write's too: a new activation
 * code, told once, must not come up on another person's screen.
 */
export const admin = <Checked extends Schema, Data>(
  schema: Checked,
  need: PermissionNeed,
  work: Work<Checked, [PersonsFrame], Data>,
) =>
  labComputer(schema, (payload, core, frame) =>
    asPerson(core, { need, kind: 'read' }, ({ leaving }) => work(payload, core, { ...frame, leaving })),
  );

/** What needs neither an activated computer nor a person, and takes nothing. */
export function noSession<Data>(work: (frame: Frame) => Data | Promise<Data>): Row<undefined, Data> {
  return {
    async answer(frame, channel, sent) {
      return sent === undefined ? safely<Data>(channel, frame.log, () => work(frame)) : refuse('INVALID_REQUEST');
    },
  };
}

/**
 * A payload nested beyond all measure exhausts the check, which refuses it like any other. Tested before it is read: a reading
 * lists every fault, and those of millions of wrong cells take gigabytes.
 */
export function check<Checked extends Schema>(schema: Checked, sent: unknown): { payload: z.output<Checked> } | null {
  try {
    return schema.validate(sent) ? { payload: schema.parse(sent) } : null;
  } catch {
    return null;
  }
}

export const forbidden = () => new DomainError('FORBIDDEN', 'FORBIDDEN');

function personOf(core: DesktopCore) {
  const person = core.session.current();
  if (!person) throw new AccessError('NOT_LOGGED_IN');
  return person;
}

interface Asked {
  /** Null leaves the decision to the work. */
  need: PermissionNeed | null;
  kind: Kind;
}

interface Asking {
  ctx: UseCaseContext;
  /** As they were when the request was taken up, whoever is logged in by now. */
  permissions: readonly string[];
  /** Refuses when the person was locked out or another one came. A later call to the server would run as whoever is there. */
  checkSame: () => void;
  /** Fires when that happens. */
  leaving: AbortSignal;
}

/** Runs the work as whoever is logged in now, and gives its answer to nobody else. */
async function asPerson<Data>(
  core: DesktopCore,
  { need, kind }: Asked,
  work: (asking: Asking) => Data | Promise<Data>,
): Promise<Data> {
  const { staffId, permissions } = personOf(core);
  if (need && !holds(permissions, need)) throw forbidden();
  const identity = core.identity();
  if (!identity) throw new DomainError('NOT_ACTIVATED', 'This computer has no identity');
  const leaving = core.session.leaving();
  const checkSame = () => {
    if (leaving.aborted) throw new AccessError('NOT_LOGGED_IN');
  };
  const { labId, labComputerId } = identity;
  const data = await work({ ctx: { labId, labComputerId, actorId: staffId }, permissions, checkSame, leaving });
  if (kind === 'read') checkSame();
  return data;
}
