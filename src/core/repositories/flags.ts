import { type Flag, type FlaggedRecord, type FlagStore, readFlagArea } from '@orvane/application';
import type { FlagRaised, FlagSettled } from '@orvane/contracts';
import type Database from 'better-sqlite3-multiple-ciphers';
import { findRecordOfFlag } from './flagged-records.ts';
import { SETTLEMENT_THAT_COUNTS } from './open-flags.ts';

interface FlagRow {
  id: string;
  code: string;
  area: string;
  aggregateType: string;
  aggregateId: string;
  detail: string;
  raisedAt: string;
  settledBy: string | null;
  settledAt: string | null;
  note: string | null;
}

const select = (condition: string) => `
  SELECT flag.id, flag.code, flag.area, flag.aggregate_type AS aggregateType, flag.aggregate_id AS aggregateId, flag.detail,
    flag.raised_at AS raisedAt, standing.staff_id AS settledBy, standing.settled_at AS settledAt, standing.note
  FROM flag LEFT JOIN flag_settlement standing ON standing.id = ${SETTLEMENT_THAT_COUNTS}
  ${condition} ORDER BY julianday(flag.raised_at) DESC, flag.id`;

const flagOf = ({ settledBy, settledAt, note, ...row }: FlagRow): Flag => ({
  ...row,
  area: readFlagArea(row.area),
  detail: JSON.parse(row.detail),
  settled: settledAt === null ? null : { by: settledBy, at: settledAt, note: note ?? '' },
});

/**
 * Stores the server's flags, which are warnings about records, and the notes of users who have dealt with them. A note made on
 * this computer comes back from the server with the same id and is stored only once.
 */
export class SqliteFlags implements FlagStore {
  readonly #db: Database;
  readonly #all;
  readonly #open;
  readonly #onRecord;
  readonly #find;
  readonly #insertFlag;
  readonly #insertSettlement;

  constructor(db: Database) {
    this.#db = db;
    this.#all = db.prepare<[], FlagRow>(select(''));
    this.#open = db.prepare<[], FlagRow>(select('WHERE standing.id IS NULL'));
    this.#onRecord = db.prepare<[string, string], FlagRow>(select('WHERE flag.aggregate_type = ? AND flag.aggregate_id = ?'));
    this.#find = db.prepare<[string], FlagRow>(select('WHERE flag.id = ?'));
    this.#insertFlag = db.prepare<[Omit<FlagRaised, 'detail'> & { detail: string }]>(`
      INSERT INTO flag (id, code, area, aggregate_type, aggregate_id, unit_id, detail, raised_at)
      VALUES (:flagId, :code, :area, :aggregateType, :aggregateId, :unitId, :detail, :raisedAt) ON CONFLICT (id) DO NOTHING`);
    this.#insertSettlement = db.prepare<
      [id: string, flagId: string, staffId: string | null, note: string, at: string, permitted: number | null]
    >(`INSERT INTO flag_settlement (id, flag_id, staff_id, note, settled_at, permitted)
       VALUES (?, ?, ?, ?, ?, ?) ON CONFLICT (id) DO NOTHING`);
  }

  all(): Flag[] {
    return this.#all.all().map(flagOf);
  }

  open(): Flag[] {
    return this.#open.all().map(flagOf);
  }

  forRecord(aggregateType: string, aggregateId: string): Flag[] {
    return this.#onRecord.all(aggregateType, aggregateId).map(flagOf);
  }

  find(flagId: string): Flag | null {
    const row = this.#find.get(flagId);
    return row ? flagOf(row) : null;
  }

  records(flags: readonly Flag[]): Map<string, FlaggedRecord> {
    const records = new Map<string, FlaggedRecord>();
    for (const { id, aggregateType, aggregateId } of flags) {
      const record = this.recordOf(aggregateType, aggregateId);
      if (record) records.set(id, record);
    }
    return records;
  }

  recordOf(aggregateType: string, id: string): FlaggedRecord | null {
    return findRecordOfFlag(this.#db, aggregateType, id);
  }

  settle(settlementId: string, flagId: string, staffId: string, note: string, at: string): void {
    this.addSettlement(settlementId, flagId, staffId, note, at, null);
  }

  saveFlag(raised: FlagRaised): void {
    this.#insertFlag.run({ ...raised, detail: JSON.stringify(raised.detail) });
  }

  saveFlagSettlement(id: string, staffId: string | null, settled: FlagSettled, at: string, permitted: boolean | null): void {
    this.addSettlement(id, settled.flagId, staffId, settled.note, at, permitted);
  }

  /**
   * Stores that a user has settled a flag (a warning about a record). If this was done on a lab computer, `permitted` is null,
   * and the settlement counts unless the server refuses it. If it was done on the server, `permitted` says whether it counts.
   */
  addSettlement(id: string, flagId: string, staffId: string | null, note: string, at: string, permitted: boolean | null): void {
    this.#insertSettlement.run(id, flagId, staffId, note, at, permitted === null ? null : Number(permitted));
  }
}
