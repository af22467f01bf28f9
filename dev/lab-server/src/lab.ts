// The data of one lab on the server: the log of its records, its setup, and its audit log.
import { randomUUID } from 'node:crypto';
import { type AuditEntry, eventTypeSchemaVersion, type ResolveConflictRequest, type SyncedEntry } from '@orvane/contracts';
import { calendarDate } from '@orvane/domain';
import type { Company } from './company.ts';
import { Log, type NewEntry } from './log.ts';
import type { CompanySetup, LabView, Setup } from './setup.ts';
import { type Snapshot, snapshotsChangedBy } from './snapshots.ts';

/** What the server knows about a computer from its requests. */
export interface Seen {
  appVersion: string | null;
  appVersionSeenAt: string | null;
  lastSyncedAt: string | null;
}

/**
 * A change to a patient's record that conflicted with a newer version on the server. `resolution` is null until a user resolves
 * the conflict.
 */
export interface Conflict {
  kind: 'conflict';
  changeId: string;
  patientId: string;
  resolution: ResolveConflictRequest['resolution'] | null;
}

export type Parts = Partial<Setup & CompanySetup>;

export type LabChange =
  | { kind: 'set'; part: string; value: unknown }
  | { kind: 'entry'; entry: NewEntry }
  | { kind: 'audit'; entry: AuditEntry }
  | { kind: 'seen'; labComputerId: string; seen: Seen }
  | Conflict;

/** A log entry written by the server itself. The log adds the missing fields. */
export type ServerEntry = Pick<SyncedEntry, 'aggregateType' | 'aggregateId' | 'type' | 'payload'> & { actorId?: string };

const SEEN_IS_KEPT_EVERY_MS = 60_000;
const NEVER_SEEN: Seen = { appVersion: null, appVersionSeenAt: null, lastSyncedAt: null };

export class Lab implements LabView {
  readonly log = new Log();
  readonly audit: AuditEntry[] = [];
  readonly conflicts = new Map<string, Conflict>();
  readonly setup: Readonly<Setup>;
  readonly #company: Company;
  readonly #seen = new Map<string, Seen>();
  readonly #seenKeptAt = new Map<string, number>();
  readonly #listeners = new Set<() => void>();

  constructor(company: Company, setup: Setup) {
    this.#company = company;
    this.setup = setup;
  }

  get id(): string {
    return this.setup.lab.id;
  }

  get company(): Readonly<CompanySetup> {
    return this.#company.setup;
  }

  now(): string {
    return this.#company.now();
  }

  today(): string {
    return calendarDate(this.now(), this.setup.settings.timeZone);
  }

  /** Writes changes of this lab in one commit, and notifies its computers. */
  commit(changes: LabChange[]): void {
    this.#company.commit(changes.map(change => ({ labId: this.id, ...change })));
  }

  /** Changes parts of the setup. The changes in `others` are saved in the same step: either all are saved or none. */
  change(parts: Parts, others: LabChange[] = []): void {
    this.#company.change(this, parts, others);
  }

  set<Part extends keyof Setup>(part: Part, value: Setup[Part]): void {
    this.change({ [part]: value });
  }

  /** Makes every computer of the lab download a part of the setup again, such as the catalog. */
  announce(snapshot: Snapshot): void {
    this.commit([this.#revised(snapshot)]);
  }

  /**
   * Computers store snapshots of the lab's setup, such as the catalog. This function returns a log entry for each snapshot that a
   * change affects, so that computers download it again.
   */
  revisionsBy(parts: Parts): LabChange[] {
    return snapshotsChangedBy(this, parts).map(snapshot => this.#revised(snapshot));
  }

  entry(written: ServerEntry): LabChange {
    const at = this.now();
    return {
      kind: 'entry',
      entry: {
        id: randomUUID(),
        labId: this.id,
        labComputerId: null,
        actorId: null,
        schemaVersion: eventTypeSchemaVersion(written.type),
        baseVersion: 0,
        ...written,
        origin: 'server',
        skippable: false,
        occurredAt: at,
        receivedAt: at,
      },
    };
  }

  seen(labComputerId: string): Seen {
    return this.#seen.get(labComputerId) ?? NEVER_SEEN;
  }

  /**
   * Records when a computer was last seen. Writes to the file at most once a minute, unless the application's version has
   * changed.
   */
  see(labComputerId: string, news: Partial<Seen>): void {
    const held = this.seen(labComputerId);
    const seen = { ...held, ...news };
    this.#seen.set(labComputerId, seen);
    const now = Date.parse(this.now());
    const keptAt = this.#seenKeptAt.get(labComputerId) ?? 0;
    if (seen.appVersion === held.appVersion && Math.abs(now - keptAt) < SEEN_IS_KEPT_EVERY_MS) return;
    this.#seenKeptAt.set(labComputerId, now);
    this.#company.keep([{ labId: this.id, kind: 'seen', labComputerId, seen }]);
  }

  /** Calls `tell` each time changes were saved, until the returned function is called. */
  listen(tell: () => void): () => void {
    this.#listeners.add(tell);
    return () => this.#listeners.delete(tell);
  }

  tellComputers(): void {
    for (const tell of this.#listeners) tell();
  }

  /** Applies a change that is already written to the server's data file. Only `Company` may call this. */
  apply(change: LabChange): void {
    if (change.kind === 'entry') this.log.add(change.entry);
    else if (change.kind === 'audit') this.audit.push(change.entry);
    else if (change.kind === 'conflict') this.conflicts.set(change.changeId, change);
    else if (change.kind === 'seen') this.#seen.set(change.labComputerId, change.seen);
    else Object.assign(this.setup, { [change.part]: change.value });
  }

  #revised(snapshot: Snapshot): LabChange {
    const payload = { snapshot, revision: String(this.log.revisionOf(snapshot) + 1) };
    return this.entry({ aggregateType: 'snapshot', aggregateId: randomUUID(), type: 'SnapshotRevised', payload });
  }
}
