import { searchForm } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { DatabaseTooNewError } from '../errors.ts';
import { COUNTER_TABLES } from './base-counter.ts';
import { FINANCE_TABLES } from './base-finance.ts';
import { LABORATORY_TABLES } from './base-laboratory.ts';
import { STORE_TABLES } from './base-store.ts';
import {
  CHAIN_CHOICES,
  FLAGS,
  INVOICE_TIME_OF_EARLIER_RESULTS,
  OUTBOX_UNITS,
  REMOVAL_OF_OLD_WORK,
  SEARCH_NAMES_WITHOUT_SIGNS,
  SET_UP_MARK,
  SEVERAL_ORDERS_OF_AN_INVOICE,
  VISITS_ONLY_ON_SERVER,
} from './later.ts';

/**
 * The SQL scripts that bring a database from each version to the next. Never change a released script: add a new one at the end.
 */
export const MIGRATIONS: readonly string[] = [
  STORE_TABLES + COUNTER_TABLES + LABORATORY_TABLES + FINANCE_TABLES,
  OUTBOX_UNITS,
  SEVERAL_ORDERS_OF_AN_INVOICE,
  FLAGS,
  CHAIN_CHOICES,
  REMOVAL_OF_OLD_WORK,
  SET_UP_MARK,
  SEARCH_NAMES_WITHOUT_SIGNS,
  // The same script again: `searchForm` has changed since the first run, and now also removes repeated spaces.
  SEARCH_NAMES_WITHOUT_SIGNS,
  VISITS_ONLY_ON_SERVER,
  INVOICE_TIME_OF_EARLIER_RESULTS,
];

/**
 * These migrations change no rows that refer to other tables, so the foreign keys needn't be checked. The check would delay the
 * start by ten seconds or more in a busy lab.
 */
const WITHOUT_FOREIGN_KEYS: ReadonlySet<string> = new Set([
  SEARCH_NAMES_WITHOUT_SIGNS,
  VISITS_ONLY_ON_SERVER,
  INVOICE_TIME_OF_EARLIER_RESULTS,
]);

/** Migrates an open database to the newest version. If a step fails, that step is rolled back and the steps before it stay. */
export function migrate(db: Database, migrations = MIGRATIONS): void {
  const version = Number(db.pragma('user_version', { simple: true }));
  if (version > migrations.length) throw new DatabaseTooNewError(version, migrations.length);
  if (version === migrations.length) return;

  // Migration scripts call `searchForm`, which can't be written in SQL.
  db.function('search_form', searchForm);
  // A migration may rebuild a table that others refer to, so foreign keys are switched off. This happens before the transactions
  // start, because SQLite ignores the setting inside a transaction.
  const foreignKeys = Number(db.pragma('foreign_keys', { simple: true }));
  db.pragma('foreign_keys = OFF');
  try {
    for (const [index, script] of migrations.entries()) {
      if (index >= version) db.transaction(() => runMigration(db, script, index + 1))();
    }
  } finally {
    db.pragma(`foreign_keys = ${foreignKeys}`);
  }
}

function runMigration(db: Database, script: string, version: number): void {
  db.exec(script);
  const broken = !WITHOUT_FOREIGN_KEYS.has(script) && db.prepare('PRAGMA foreign_key_check').get();
  if (broken) throw new Error(`Migration ${version} broke a foreign key`);
  db.pragma(`user_version = ${version}`);
}
