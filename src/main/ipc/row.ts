// Creates the handlers for the window's requests. Each handler first checks the payload, and usually the login and the user's
// permissions.
import type { CounterContext, FinanceContext, LabContext, UseCaseContext } from '@orvane/application';
import { AccessError } from '@orvane/application';
import { DomainError, holds, type Permission, type PermissionNeed } from '@orvane/domain';
import type { Answer, Request } from '@orvane/requests';
import type { z } from 'zod';
import type { DesktopCore } from '../../core/desktop-core.ts';
import type { HttpAdminServer } from '../../core/sync/http-admin-server.ts';
import type { Frame, PersonsFrame } from './frame.ts';
import { refusedAnswer } from './register.ts';
import { safely } from './safely.ts';

/** The field names of a payload. For a union type, these are the fields of all its members. */
type FieldOf<Payload> = Payload extends unknown ? keyof Payload : never;

/**
 * Handles one kind of request. `Field` lets the compiler check that the schema knows every payload field that the window sends.
 */
export interface Row<Payload, Data, Field = FieldOf<Payload>> {
  answer(frame: Frame, channel: string, sent: unknown): Promise<Answer<Data>>;
  /**
   * Never set. The compiler needs only the type of this property, to compare the payload in the handler's schema with the payload
   * that the window sends.
   */
  takes?: (payload: Payload, field: Field) => void;
}

/**
 * The handlers for a group of requests, such as those about the catalog. The compiler checks the payload and the response of
 * each.
 */
export type Rows<Area> = {
  [Key in keyof Area]: Area[Key] extends Request<string, never, infer Payload, infer Data> ? Row<Payload, Data> : never;
};

/**
 * Whether a request reads or changes data. If the screen is locked or the user logs out before the response, the response to a
 * "read" is dropped. The response to a "write" is still returned.
 */
export type Kind = 'read' | 'write';

type Schema = z.ZodType;
type Work<Checked extends Schema, Args extends unknown[], Data> = (
  payload: z.output<Checked>,
  core: DesktopCore,
  ...args: Args
) => Data | Promise<Data>;

/** A request that needs an activated computer but no login, so it also works while the screen is locked. */
export function labComputer<Checked extends Schema, Data>(
  schema: Checked,
  work: Work<Checked, [Frame], Data>,
): Row<z.input<Checked>, Data> {
  return {
    async answer(frame, channel, sent) {
      const checked = check(schema, sent);
      if (!checked) return refusedAnswer('INVALID_REQUEST');
      const core = frame.runtime?.core;
      if (!core) return refusedAnswer('NOT_READY');
      if (!core.identity()) return refusedAnswer('NOT_ACTIVATED');
      return safely<Data>(channel, frame.log, () => work(checked.payload, core, frame));
    },
  };
}

/** A request that any logged-in user may send, whatever their permissions. Don't use it for data about people. */
export const loggedIn = <Checked extends Schema, Data>(schema: Checked, work: Work<Checked, [], Data>) =>
  labComputer(schema, (payload, core) => {
    personOf(core);
    return work(payload, core);
  });

/** Defines a request about patients. Only users with the given permission may send it. */
export const patient = <Checked extends Schema, Data>(
  schema: Checked,
  permission: Permission,
  kind: Kind,
  work: Work<Checked, [UseCaseContext], Data>,
) => labComputer(schema, (payload, core) => asPerson(core, { need: [permission], kind }, ({ ctx }) => work(payload, core, ctx)));

/** A request of the front desk, available offline. If `need` is null, any logged-in user may send it. */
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

/**
 * Handles a request about lab tests, or one that prints, saves or sends documents. These requests also work offline, unless a
 * document needs another lab's letterhead.
 */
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

/**
 * Defines a request about the lab's money. It needs only the records that are stored on this computer, so it also works offline.
 */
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

/**
 * Creates the handler for a request about conflicts or flags (warnings about records). `work` must check the user's permissions
 * itself.
 */
export const flagged = <Checked extends Schema, Data>(
  schema: Checked,
  work: Work<Checked, [UseCaseContext & { permissions: readonly string[] }, () => void], Data>,
) =>
  labComputer(schema, (payload, core) =>
    asPerson(core, { need: null, kind: 'read' }, ({ ctx, permissions, checkSame }) =>
      work(payload, core, { ...ctx, permissions }, checkSame),
    ),
  );

/** A request that only the company's administrators may send. They must be logged in online. */
export const companyAdmin = <Checked extends Schema, Data>(schema: Checked, work: Work<Checked, [], Data>) =>
  labComputer(schema, (payload, core) =>
    asPerson(core, { need: null, kind: 'read' }, () => {
      if (!core.session.isCompanyAdmin()) throw forbidden();
      return work(payload, core);
    }),
  );

/** Creates the handler for a request that only makes one call to the lab's server, with the user's token. */
export const onServer = <Checked extends Schema, Data>(
  schema: Checked,
  need: PermissionNeed,
  call: (server: HttpAdminServer, token: string, payload: z.output<Checked>) => Promise<Data>,
) => admin(schema, need, (payload, core) => core.admin((server, token) => call(server, token, payload)));

/**
 * Defines a request, usually to the lab's server. `kind` is "read" even for changes, because a late response to a "read" is
 * dropped. The next user must not see responses such as activation codes.
 */
export const admin = <Checked extends Schema, Data>(
  schema: Checked,
  need: PermissionNeed,
  work: Work<Checked, [PersonsFrame], Data>,
) =>
  labComputer(schema, (payload, core, frame) =>
    asPerson(core, { need, kind: 'read' }, ({ leaving }) => work(payload, core, { ...frame, leaving })),
  );

/** A request that needs neither an activated computer nor a login. It has no payload. */
export function noSession<Data>(work: (frame: Frame) => Data | Promise<Data>): Row<undefined, Data> {
  return {
    async answer(frame, channel, sent) {
      return sent === undefined ? safely<Data>(channel, frame.log, () => work(frame)) : refusedAnswer('INVALID_REQUEST');
    },
  };
}

/**
 * Returns null if the payload is invalid or nested too deeply. `validate` runs first, because `parse` collects every error, which
 * could fill the memory.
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
  /** The required permissions. If null, the handler of the request checks them itself. */
  need: PermissionNeed | null;
  kind: Kind;
}

interface Asking {
  ctx: UseCaseContext;
  /** The user's permissions when the request was received, even if somebody else is logged in by now. */
  permissions: readonly string[];
  /**
   * Throws if the user who sent the request has since logged out or been replaced by another user, or if the application was
   * locked. A handler that has waited for other work must call this before it calls the lab's server. Otherwise it could use the
   * next user's login.
   */
  checkSame: () => void;
  /** Aborts when the user logs out or is replaced by another user, or when the application is locked. */
  leaving: AbortSignal;
}

/**
 * Runs the work as the user who is logged in now. If this user logs out or the application is locked before the work ends, the
 * response to a "read" request is dropped. The next user must not see it.
 */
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
