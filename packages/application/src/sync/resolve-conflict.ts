import type { ConflictAuditAction, ResolveConflictRequest, ResolveConflictResponse } from '@orvane/contracts';
import {
  DomainError,
  hasPermission,
  type PatientChange,
  type PatientDetails,
  registerPatient,
  samePatientDetails,
  updatePatientDetails,
} from '@orvane/domain';
import { type ExpectedPatient, storeAndQueuePatient, type UpdatePatientDetails } from '../patients/index.ts';
import type { Clock, Ids, StoredAuditEvent, UseCaseContext } from '../store/index.ts';
import {
  type ConflictItem,
  describeConflict,
  isFirstRegistration,
  maySettleConflict,
  typedPatientDetails,
} from './conflict-items.ts';
import { type ConflictStore, type FlaggedChange, NOT_ADOPTED, type SettlementFollowUp } from './conflict-store.ts';
import type { CurrentPatient } from './sync-transport.ts';

/** How many times to try again to resolve a conflict. An attempt fails if new entries arrive from the server meanwhile. */
const CURSOR_RETRIES = 3;

export interface ConflictServer {
  /** Fetches the server's version of a patient. Returns null if the server never saved the patient. */
  fetchCurrent(patientId: string): Promise<CurrentPatient | null>;
  resolve(token: string, changeId: string, body: ResolveConflictRequest): Promise<ResolveConflictResponse['status']>;
}

interface ResolveConflictDeps {
  /** The refused and conflicting changes. When a user has resolved one of them, a sync starts. */
  store: ConflictStore;
  server: ConflictServer;
  /** Runs `call` with the session token of the user `actorId`. Throws if this user is no longer the active one. */
  authenticated: <Result>(actorId: string, call: (token: string) => Promise<Result>) => Promise<Result>;
  update: UpdatePatientDetails;
  clock: Clock;
  ids: Ids;
}

/** `keep-current` keeps the server's version. `apply-mine` applies the user's own change on top of it. */
export type ConflictChoice = 'keep-current' | 'apply-mine';

export interface SettleOptions {
  permissions: readonly string[];
  /**
   * The patient's data on the server, as the user saw it when choosing which version to keep. Null if the server never saved the
   * patient.
   */
  expected: ExpectedPatient | null;
  reason?: string | undefined;
}

interface Decision {
  ctx: UseCaseContext;
  change: FlaggedChange;
  choice: ConflictChoice;
  options: SettleOptions;
  /** The refused or conflicting changes to the same patient that were made after `change`. */
  behind: FlaggedChange[];
}

/**
 * Lists the changes that the server didn't accept. For a patient, the user can choose between this computer's version and the
 * server's version. Changes to other records are only listed.
 */
export class ResolveConflict {
  readonly #deps: ResolveConflictDeps;

  constructor(deps: ResolveConflictDeps) {
    this.#deps = deps;
  }

  /** Reads the refused and conflicting changes from this computer's database, so it also works offline. */
  async list({ actorId }: UseCaseContext, permissions: readonly string[]): Promise<ConflictItem[]> {
    const seen = new Set<string>();
    const items: ConflictItem[] = [];
    for (const change of await this.#deps.store.flagged()) {
      const { aggregateId } = change.entry;
      const waiting = seen.has(aggregateId);
      seen.add(aggregateId);
      const item = maySettleConflict(change.entry, actorId, permissions) ? describeConflict(change, waiting) : null;
      if (item) items.push(item);
    }
    return items;
  }

  /** Fetches the server's current version of a patient. `id` is the id of a refused or conflicting change to this patient. */
  async current({ actorId }: UseCaseContext, permissions: readonly string[], id: string): Promise<CurrentPatient | null> {
    const change = (await this.#deps.store.flagged()).find(one => one.id === id);
    if (!change || !maySettleConflict(change.entry, actorId, permissions)) throw refuse('CONFLICT_NOT_FOUND');
    if (change.entry.aggregateType !== 'patient') throw refuse('NOT_A_PATIENT_CHANGE');
    return this.#deps.server.fetchCurrent(change.entry.aggregateId);
  }

  async execute(ctx: UseCaseContext, id: string, choice: ConflictChoice, options: SettleOptions): Promise<void> {
    const flagged = await this.#deps.store.flagged();
    const change = flagged.find(one => one.id === id);
    if (!change) throw refuse('CONFLICT_NOT_FOUND');
    if (!maySettleConflict(change.entry, ctx.actorId, options.permissions)) throw refuse('FORBIDDEN');
    if (change.entry.aggregateType !== 'patient') throw refuse('NOT_A_PATIENT_CHANGE');
    if (choice === 'apply-mine' && !hasPermission(options.permissions, 'patients.write')) throw refuse('NEEDS_PATIENTS_WRITE');
    const ofPatient = flagged.filter(({ entry }) => entry.aggregateId === change.entry.aggregateId);
    if (ofPatient[0] !== change) throw refuse('RESOLVE_EARLIER_FIRST');
    // Earlier changes to this patient must be sent before the user can resolve this one. If this computer already has the
    // server's version of the patient, later changes must be sent first too. Otherwise, later changes wait until the user has
    // resolved this one.
    const isAdopted = change.status === 'conflicted' && change.reason !== NOT_ADOPTED;
    if (change.pendingAhead || (isAdopted && change.pendingBehind)) throw refuse('WAIT_FOR_SYNC');

    const decision: Decision = { ctx, change, choice, options, behind: ofPatient.slice(1) };
    await this.#deps.authenticated(ctx.actorId, token => this.#settle(decision, token));
  }

  async #settle(decision: Decision, token: string): Promise<void> {
    for (let attempt = 0; attempt <= CURSOR_RETRIES; attempt++) {
      try {
        return await this.#attempt(decision, token);
      } catch (error) {
        if (!(error instanceof DomainError && error.code === 'CURSOR_MOVED')) throw error;
      }
    }
    throw refuse('TRY_AGAIN');
  }

  async #attempt({ ctx, change, choice, options, behind }: Decision, token: string): Promise<void> {
    const { store, server } = this.#deps;
    const { entry } = change;
    const cursor = await store.cursor();
    const adopted = (await server.fetchCurrent(entry.aggregateId))?.state ?? null;
    if (!adopted && !isFirstRegistration(entry)) throw refuse('PATIENT_UNAVAILABLE');
    if (!isExpected(adopted, options.expected)) throw refuse('CONFLICT_CHANGED');

    const mine = typedPatientDetails(entry);
    let registration: PatientChange | null = null;
    if (choice === 'apply-mine') {
      // Checks the user's change before anything is sent, because the rules may have become stricter since the change was made.
      if (adopted) updatePatientDetails(adopted, mine);
      else registration = registerPatient({ id: entry.aggregateId, labId: ctx.labId }, mine);
    }

    // `keep-current` keeps what the server has. If the server never saved the patient, this discards the patient's registration
    // and all later changes to the patient.
    const cleared = !adopted && choice === 'keep-current' ? behind : [];
    if (cleared.some(one => !maySettleConflict(one.entry, ctx.actorId, options.permissions))) throw refuse('FORBIDDEN');
    if (!adopted && choice === 'keep-current' && behind.length !== change.behindIds.length) throw refuse('WAIT_FOR_SYNC');

    const plan = {
      id: change.id,
      adopted,
      expectedBehind: change.behindIds,
      cursor,
      audit: [],
      ...(registration && { keepBehindOn: registration.state }),
    };
    await store.check(plan);

    const reason = options.reason?.trim() || null;
    const request = toRequest(choice, reason);
    const isLogged = change.status === 'conflicted' && (await server.resolve(token, change.id, request)) === 'resolved';
    for (const one of cleared) await server.resolve(token, one.id, request);

    const event = (action: ConflictAuditAction, settled: FlaggedChange) =>
      this.#auditEvent(ctx, action, settled, request.resolution, reason);
    const audit = [
      ...(isLogged ? [] : [event(choice === 'apply-mine' ? 'conflict.applied-mine' : 'conflict.discarded', change)]),
      ...cleared.map(one => event('conflict.cleared', one)),
    ];
    const followUp: SettlementFollowUp = tx => {
      if (registration) storeAndQueuePatient(tx, ctx, this.#deps, registration, 0);
      else if (adopted && choice === 'apply-mine') {
        this.#deps.update.within(tx, ctx, entry.aggregateId, { version: adopted.version, details: adopted }, mine);
      }
    };
    await store.settle({ ...plan, audit }, followUp);
  }

  #auditEvent(
    ctx: UseCaseContext,
    action: ConflictAuditAction,
    { id, entry, reason: refusal }: FlaggedChange,
    resolution: ResolveConflictRequest['resolution'],
    reason: string | null,
  ): StoredAuditEvent {
    return {
      id: this.#deps.ids.next(),
      action,
      actorId: ctx.actorId,
      occurredAt: this.#deps.clock.now().toISOString(),
      targetId: entry.aggregateId,
      before: { changeId: id, payload: entry.payload, originalActorId: entry.actorId, refusal },
      after: { resolution },
      reason,
    };
  }
}

const refuse = (code: string) => new DomainError(code, code);

function isExpected(current: (PatientDetails & { version: number }) | null, expected: ExpectedPatient | null): boolean {
  if (!current || !expected) return !current && !expected;
  return current.version === expected.version && samePatientDetails(current, expected.details);
}

const toRequest = (choice: ConflictChoice, reason: string | null): ResolveConflictRequest => ({
  resolution: choice === 'apply-mine' ? 'applied-mine' : 'kept-current',
  ...(reason !== null && { reason }),
});
