// The lab's log of changes. It can be read page by page, by groups of related records, or as the current state of each patient.
import {
  eventTypeInfo,
  eventTypeSchemaVersion,
  type FlagRaised,
  SERVER_ONLY_RECORDS,
  type SnapshotRevised,
  type SyncedEntry,
  upgradeEntryIfPossible,
} from '@orvane/contracts';
import { type PatientState, replayPatientEvent } from '@orvane/domain';

/** A log entry without its position, which the log assigns. */
export type NewEntry = Omit<SyncedEntry, 'serverSeq'>;

/** The fields of a payload that can contain the id of the parent record, such as the invoice of a payment. */
const PARENT_KEYS = ['patientInvoiceId', 'voucherEntryId', 'vendorEntryId', 'labTestId', 'flagId'] as const;

const textOf = (payload: unknown, key: string): string | null => {
  const value = (payload as Record<string, unknown> | null)?.[key];
  return typeof value === 'string' ? value.toLowerCase() : null;
};

export const parentIdOf = (entry: Pick<SyncedEntry, 'payload' | 'type'>): string | null => {
  if (entry.type === 'FlagRaised') return textOf(entry.payload, 'aggregateId');
  for (const key of PARENT_KEYS) {
    const id = textOf(entry.payload, key);
    if (id) return id;
  }
  return null;
};

/**
 * If the entry creates an invoice's lab order, returns the ids of the ordered tests. Later entries contain only a test's id, so
 * the log must remember which invoice each test belongs to.
 */
const testIdsOf = (entry: SyncedEntry): string[] =>
  entry.type === 'PatientOrderOpened'
    ? (entry.payload as { tests: { id: string }[] }).tests.map(test => test.id.toLowerCase())
    : [];

/**
 * Adds the schema version, so that an older application refuses the patient's data instead of storing it without the new fields.
 */
export const sentPatient = (state: PatientState) => ({
  ...state,
  schemaVersion: eventTypeSchemaVersion('PatientDetailsUpdated'),
});

export class Log {
  /** All log entries. Entries in an older format are converted to the newest one. */
  readonly entries: SyncedEntry[] = [];
  /**
   * The entries that computers receive. They keep their original format, because older versions of the application can't read
   * newer formats.
   */
  readonly #shared: SyncedEntry[] = [];
  readonly #entryIds = new Set<string>();
  /** Maps the id of each record or test to the id of the first record in its group. For a payment, this is the invoice. */
  readonly #roots = new Map<string, string>();
  readonly #groups = new Map<string, SyncedEntry[]>();
  readonly #invoicesOf = new Map<string, string[]>();
  readonly #patients = new Map<string, { state: PatientState; changedById: string | null }>();
  readonly #revisions = new Map<string, number>();
  /**
   * The ids of flags (warnings about records) that aren't sent to the lab's computers, because the flagged records aren't sent
   * either.
   */
  readonly #ownFlags = new Set<string>();

  get lastPosition(): string {
    return String(this.entries.length);
  }

  add(added: NewEntry): void {
    const written: SyncedEntry = { ...added, serverSeq: String(this.entries.length + 1) };
    const entry = upgradeEntryIfPossible(written);
    this.entries.push(entry);
    this.#entryIds.add(entry.id);
    const id = entry.aggregateId.toLowerCase();
    const parent = parentIdOf(entry);
    const root = this.#roots.get(id) ?? (parent ? (this.#roots.get(parent) ?? parent) : id);
    for (const member of [id, ...testIdsOf(entry)]) this.#roots.set(member, root);
    if (entry.aggregateType === 'patient') this.#changePatient(entry);
    if (entry.type === 'SnapshotRevised') {
      const { snapshot, revision } = entry.payload as SnapshotRevised;
      this.#revisions.set(snapshot, Number(revision));
    }
    if (entry.type === 'PatientInvoiceIssued') {
      const patientId = textOf(entry.payload, 'patientId') ?? '';
      this.#invoicesOf.set(patientId, [...(this.#invoicesOf.get(patientId) ?? []), id]);
    }
    if (!this.#isForComputers(entry)) return;
    this.#shared.push(written);
    const group = this.#groups.get(root);
    if (group) group.push(written);
    else this.#groups.set(root, [written]);
  }

  /**
   * The latest revision number of a snapshot, which is setup data that every computer stores. It is 1 until the data changes for
   * the first time.
   */
  revisionOf(snapshot: string): number {
    return this.#revisions.get(snapshot) ?? 1;
  }

  holdsEntry(id: string): boolean {
    return this.#entryIds.has(id);
  }

  holdsRecord(id: string): boolean {
    return this.#roots.has(id.toLowerCase());
  }

  patient(id: string): { state: PatientState; changedById: string | null } | null {
    return this.#patients.get(id.toLowerCase()) ?? null;
  }

  page(after: string, limit: number): { entries: SyncedEntry[]; nextAfter: string; hasMore: boolean } {
    const start = this.#firstSharedAfter(BigInt(after));
    const entries = this.#shared.slice(start, start + limit);
    const hasMore = start + limit < this.#shared.length;
    return { entries, nextAfter: hasMore ? (entries.at(-1) as SyncedEntry).serverSeq : this.lastPosition, hasMore };
  }

  all(): SyncedEntry[] {
    return this.#shared;
  }

  /**
   * All entries of the group to which a record belongs: an invoice with its payments, lab work, flags, and the reports given to
   * the patient.
   */
  group(recordId: string): SyncedEntry[] {
    return this.#groups.get(this.#roots.get(recordId.toLowerCase()) ?? '') ?? [];
  }

  /** Each inner list contains all log entries about one invoice, converted to the newest format if possible. */
  invoicesOfPatient(id: string): SyncedEntry[][] {
    const invoiceIds = this.#invoicesOf.get(id.toLowerCase()) ?? [];
    return invoiceIds.map(invoiceId => this.group(invoiceId).map(entry => upgradeEntryIfPossible(entry)));
  }

  /**
   * Whether an entry of the log is sent to the lab's computers. Some records exist only on the server. Flags (warnings) about
   * these records aren't sent either, nor are later changes of such flags.
   */
  #isForComputers({ type, aggregateId, payload }: SyncedEntry): boolean {
    if (!eventTypeInfo(type)?.sentToComputers) return false;
    if (type !== 'FlagRaised') return !this.#ownFlags.has(aggregateId);
    const flagged = payload as Pick<FlagRaised, 'aggregateType' | 'aggregateId'>;
    const isOwn = SERVER_ONLY_RECORDS.has(flagged.aggregateType) || this.#ownFlags.has(flagged.aggregateId);
    if (isOwn) this.#ownFlags.add(aggregateId);
    return !isOwn;
  }

  #changePatient(entry: SyncedEntry): void {
    const ids = { id: entry.aggregateId, labId: entry.labId };
    const held = this.#patients.get(entry.aggregateId.toLowerCase())?.state ?? null;
    const state = replayPatientEvent(held, ids, { type: entry.type, payload: entry.payload });
    this.#patients.set(entry.aggregateId.toLowerCase(), { state, changedById: entry.actorId });
  }

  #firstSharedAfter(position: bigint): number {
    let low = 0;
    let high = this.#shared.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (BigInt((this.#shared[middle] as SyncedEntry).serverSeq) > position) high = middle;
      else low = middle + 1;
    }
    return low;
  }
}
