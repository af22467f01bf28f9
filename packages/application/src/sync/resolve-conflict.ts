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
import { type ExpectedPatient, keepPatient, type UpdatePatientDetails } from '../patients/index.ts';
import type { Clock, Ids, StoredAuditEvent, UseCaseContext } from '../store/index.ts';
import { type ConflictItem, conflictItem, isFirstRegistration, maySettle, typedDetails } from './conflict-items.ts';
import { type ConflictStore, type FlaggedChange, NOT_ADOPTED, type SettlementFollowUp } from './conflict-store.ts';
import type { CurrentPatient } from './sync-transport.ts';

/** How often a settlement is tried anew because a pull went on meanwhile. */
const CURSOR_RETRIES = 3;

export interface ConflictServer {
  /** Null when the server never saved the patient. */
  fetchCurrent(patientId: string): Promise<CurrentPatient | null>;
  resolve(token: string, changeId: string, body: ResolveConflictRequest): Promise<ResolveConflictResponse['status']>;
}

interface ResolveConflictDeps {
  /** Its settlements ask for a sync once they have committed. */
  store: ConflictStore;
  server: ConflictServer;
  /** Runs a call with the person's online login, for as long as they are at the computer. */
  authenticated: <Result>(actorId: string, call: (token: string) => Promise<Result>) => Promise<Result>;
  update: UpdatePatientDetails;
  clock: Clock;
  ids: Ids;
}

/** To let the version on the server stand, or to make one's own change again on top of it. */
export type ConflictChoice = 'keep-current' | 'apply-mine';

export interface SettleOptions {
  permissions: readonly string[];
  /** The server's version that the person decided on; null when the patient was never saved there. */
  expected: ExpectedPatient | null;
  reason?: string | undefined;
}

interface Decision {
  ctx: UseCaseContext;
  change: FlaggedChange;
  choice: ConflictChoice;
  options: SettleOptions;
  /** The later refused or conflicting changes of the same patient. */
  behind: FlaggedChange[];
}

/** Lists the changes that the server did not take, and settles those of patients, the only records with versions to pick from. */
export class ResolveConflict {
  readonly #deps: ResolveConflictDeps;

  constructor(deps: ResolveConflictDeps) {
    this.#deps = deps;
  }

  /** From this computer alone, so offline too. */
  async list({ actorId }: UseCaseContext, permissions: readonly string[]): Promise<ConflictItem[]> {
    const seen = new Set<string>();
    const items: ConflictItem[] = [];
    for (const change of await this.#deps.store.flagged()) {
      const { aggregateId } = change.entry;
      const waiting = seen.has(aggregateId);
      seen.add(aggregateId);
      const item = maySettle(change.entry, actorId, permissions) ? conflictItem(change, waiting) : null;
      if (item) items.push(item);
    }
    return items;
  }

  /** The patient as the server holds it now. */
  async current({ actorId }: UseCaseContext, permissions: readonly string[], id: string): Promise<CurrentPatient | null> {
    const change = (await this.#deps.store.flagged()).find(one => one.id === id);
    if (!change || !maySettle(change.entry, actorId, permissions)) throw refuse('CONFLICT_NOT_FOUND');
    if (change.entry.aggregateType !== 'patient') throw refuse('NOT_A_PATIENT_CHANGE');
    return this.#deps.server.fetchCurrent(change.entry.aggregateId);
  }

  async execute(ctx: UseCaseContext, id: string, choice: ConflictChoice, options: SettleOptions): Promise<void> {
    const flagged = await this.#deps.store.flagged();
    const change = flagged.find(one => one.id === id);
    if (!change) throw refuse('CONFLICT_NOT_FOUND');
    if (!maySettle(change.entry, ctx.actorId, options.permissions)) throw refuse('FORBIDDEN');
    if (change.entry.aggregateType !== 'patient') throw refuse('NOT_A_PATIENT_CHANGE');
    if (choice === 'apply-mine' && !hasPermission(options.permissions, 'patients.write')) throw refuse('NEEDS_PATIENTS_WRITE');
    const ofPatient = flagged.filter(({ entry }) => entry.aggregateId === change.entry.aggregateId);
    if (ofPatient[0] !== change) throw refuse('RESOLVE_EARLIER_FIRST');
    // Behind a held change nothing is sent; behind one whose server version was adopted, the newer edit must go first.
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

    const mine = typedDetails(entry);
    let registration: PatientChange | null = null;
    if (choice === 'apply-mine') {
      // Judged now, before anyone is told: today's rules may refuse what was typed under earlier ones.
      if (adopted) updatePatientDetails(adopted, mine);
      else registration = registerPatient({ id: entry.aggregateId, labId: ctx.labId }, mine);
    }

    // A registration that the server never saved is discarded with everything made on it.
    const cleared = !adopted && choice === 'keep-current' ? behind : [];
    if (cleared.some(one => !maySettle(one.entry, ctx.actorId, options.permissions))) throw refuse('FORBIDDEN');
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
      if (registration) keepPatient(tx, ctx, this.#deps, registration, 0);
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
