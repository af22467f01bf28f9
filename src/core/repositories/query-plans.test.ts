import Database from 'better-sqlite3-multiple-ciphers';
import { expect, test, vi } from 'vitest';
import { openTestStore } from '../db/testing.ts';
import { SqliteSyncStore } from './sync-store.ts';

/** What a query may scan completely: tables that stay small, and lists that stop at their limit. */
const MAY_SCAN = [
  /^outbox USING COVERING INDEX/, // grows while the server can't be reached, but the index holds little per change
  /^(audit_outbox|flag|flagged|vendor_entry|vendor_entry_void|cash_drawer_count|cash_drawer_removal)\b/,
  /^(catalog_snapshot|invoicing_setup_snapshot|report_setup|lab_computer_identity|directory_staff)\b/,
  /^(sqlite_master|sqlite_temp_schema|json_each|named|\(subquery|CONSTANT ROW)/,
  /^u\b/, // `unmarked_invoice`, the invoices that may be unfinished
  /^test$/, // the tests of one invoice
  /^patient( USING COVERING INDEX patient_search)?$/,
  /^(patient_invoice|i) USING (COVERING )?INDEX patient_invoice_(placed|search)$/,
];

test('no query scans a table that grows with the lab’s work', async () => {
  const texts = new Set<string>();
  const prepare = vi.spyOn(Database.prototype, 'prepare');
  const { db, holding, labLists, unitOfWork, close } = openTestStore();
  // Some statements are prepared only when they are first used.
  labLists.openWorkInvoices({ beforeDay: '2026-11-08', now: new Date(), sloAtRiskPercent: 80 });
  holding.removeOld(new Date());
  holding.removeInvoice('i1', { recordIds: [], testIds: ['t1'], latestAt: '' });
  const sync = new SqliteSyncStore(db, unitOfWork, { now: () => new Date() }, '1.0.0');
  await Promise.all([sync.counts(), sync.turnedAway(), sync.flagged(), sync.pendingUnits(1), sync.markSent('change')]);
  await sync.patientsWithoutEarlierResults(1);
  sync.reopenTurnedAway('1.0.0');
  for (const [sql] of prepare.mock.calls) texts.add(sql);
  prepare.mockRestore();

  const scans = [...texts]
    .filter(sql => /^\s*(SELECT|INSERT|UPDATE|DELETE|WITH)\b/.test(sql))
    .flatMap(sql => {
      const steps = db.prepare<[], { detail: string }>(`EXPLAIN QUERY PLAN ${sql.replace(/\?|:\w+/g, "'x'")}`).all();
      return steps.flatMap(({ detail }) => (detail.startsWith('SCAN ') ? [{ scanned: detail.slice(5), sql }] : []));
    });
  expect(texts.size).toBeGreaterThan(80);
  expect(scans.filter(({ scanned }) => !MAY_SCAN.some(allowed => allowed.test(scanned)))).toEqual([]);
  close();
});
