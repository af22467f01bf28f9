import type Database from 'better-sqlite3-multiple-ciphers';
import { removing } from '../../../src/core/repositories/holding.ts';

/**
 * Keeps track of the rows that are added to these tables from now on. `undo` deletes them, so that the next measurement finds the
 * lab's data unchanged. In `names`, each table must come after the tables that it refers to.
 */
export function trackNewRows(db: Database, names: readonly string[]) {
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
