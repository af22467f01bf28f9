import type Database from 'better-sqlite3-multiple-ciphers';
import { removing } from '../../../src/core/repositories/holding.ts';

/**
 * Watches what is written to these tables from now on, each named after those that it refers to. `undo` takes it away again,
 * so that the lab is the same at the next measurement.
 */
export function newRows(db: Database, names: readonly string[]) {
  const tables = names.map(table => ({
    table,
    last: db.prepare<[], number>(`SELECT coalesce(max(rowid), 0) FROM ${table}`).pluck().get() ?? 0,
  }));
  return {
    tables,
    undo: db.transaction(() =>
      removing(db, () => {
        for (const { table, last } of tables.toReversed()) db.exec(`DELETE FROM ${table} WHERE rowid > ${last}`);
      }),
    ),
  };
}
