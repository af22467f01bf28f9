// One lab as its server holds it: the log of its records, what its administrators set up, and its audit log.
// Every change is one commit: written to the file first, then held, then told to the computers that listen.
import { randomUUID } from 'node:crypto';
import type { AuditPage, ResolveConflictRequest, SyncedEntry } from '@orvane/contracts';
import { Journal } from './journal.ts';
import { Log } from './log.ts';
import { type Setup, type SetupPart, SNAPSHOT_PARTS } from './setup.ts';

export type AuditEntry = AuditPage['entries'][number];

type PartSet = { [Part in SetupPart]: { kind: 'set'; part: Part; value: Setup[Part] } }[SetupPart];

export type Change = PartSet | { kind: 'entry'; entry: SyncedEntry } | { kind: 'audit'; entry: AuditEntry } | Conflict;

/** A pushed change of a patient that the server answered with a conflict, and how a person ended it. */
export interface Conflict {
  kind: 'conflict';
  changeId: string;
  patientId: string;
  resolution: ResolveConflictRequest['resolution'] | null;
}

/** An entry that the server itself writes; the log adds the rest. */
type ServerEntry = Pick<SyncedEntry, 'aggregateType' | 'aggregateId' | 'type' | 'payload'> & { actorId?: string };

export class Lab {
  readonly log = new Log();
  readonly audit: AuditEntry[] = [];
  readonly conflicts = new Map<string, Conflict>();
  readonly #setup: Setup;
  readonly #revisions = new Map<SetupPart, number>();
  readonly #journal: Journal<Change>;
  readonly #listeners = new Set<() => void>();
  readonly #now: () => Date;

  constructor(file: string | null, first: () => Setup, now: () => Date = () => new Date()) {
    this.#now = now;
    this.#journal = new Journal(file);
    const held: Partial<Setup> = {};
    this.#setup = held as Setup;
    for (const changes of this.#journal.commits()) for (const change of changes) this.#apply(change);
    if (!held.lab) {
      const setup = first();
      this.commit((Object.keys(setup) as SetupPart[]).map(part => ({ kind: 'set', part, value: setup[part] }) as PartSet));
    }
  }

  get setup(): Readonly<Setup> {
    return this.#setup;
  }

  now(): string {
    return this.#now().toISOString();
  }

  revision(...parts: SetupPart[]): number {
    return parts.reduce((sum, part) => sum + (this.#revisions.get(part) ?? 0), 0);
  }

  commit(changes: Change[]): void {
    if (changes.length === 0) return;
    this.#journal.write(changes);
    for (const change of changes) this.#apply(change);
    for (const tell of this.#listeners) tell();
  }

  /** Replaces one part of the set-up and announces the new revision of a snapshot that computers hold. */
  set<Part extends SetupPart>(part: Part, value: Setup[Part]): void {
    const changes: Change[] = [{ kind: 'set', part, value } as PartSet];
    if (part in SNAPSHOT_PARTS) {
      const payload = { snapshot: part, revision: String(this.revision(part) + 1) };
      changes.push(this.entry({ aggregateType: 'snapshot', aggregateId: randomUUID(), type: 'SnapshotRevised', payload }));
    }
    this.commit(changes);
  }

  entry(written: ServerEntry): Change {
    const at = this.now();
    return {
      kind: 'entry',
      entry: {
        id: randomUUID(),
        labId: this.setup.lab.id,
        labComputerId: null,
        actorId: null,
        schemaVersion: 1,
        baseVersion: 0,
        ...written,
        origin: 'server',
        skippable: false,
        occurredAt: at,
        receivedAt: at,
        serverSeq: this.log.nextPosition,
      },
    };
  }

  /** Calls back after every commit, until the answered function is called. */
  listen(tell: () => void): () => void {
    this.#listeners.add(tell);
    return () => this.#listeners.delete(tell);
  }

  #apply(change: Change): void {
    if (change.kind === 'entry') this.log.add(change.entry);
    else if (change.kind === 'audit') this.audit.push(change.entry);
    else if (change.kind === 'conflict') this.conflicts.set(change.changeId, change);
    else {
      Object.assign(this.#setup, { [change.part]: change.value });
      this.#revisions.set(change.part, this.revision(change.part) + 1);
    }
  }
}
