/** Error codes that the database raises when a statement tries to change or delete a stored record. */
export const MONEY = 'MONEY_RECORD_IMMUTABLE';
export const LAB = 'LAB_TEST_LOG_IMMUTABLE';
export const ACCOUNT = 'ACCOUNT_RECORD_IMMUTABLE';
export const FLAG = 'FLAG_RECORD_IMMUTABLE';

const trigger = (table: string, act: 'update' | 'delete', code: string, when = '') => `
  CREATE TRIGGER ${table}_no_${act} BEFORE ${act.toUpperCase()} ON ${table} ${when}
  BEGIN SELECT RAISE(ABORT, '${code}'); END;`;

export const refuseUpdate = (table: string, code: string, when?: string) => trigger(table, 'update', code, when);

export const refuseDelete = (table: string, code: string) => trigger(table, 'delete', code);

/** Creates triggers that refuse every update and delete in the table, so that its rows are written only once. */
export const addOnly = (table: string, code: string) => refuseUpdate(table, code) + refuseDelete(table, code);

/**
 * Allows deletes in the table, but only while the table `holding_removal` contains a row. The application adds this row before it
 * removes records, and deletes the row afterwards.
 */
export const allowDeletesDuringRemoval = (table: string, code: string) => `
  DROP TRIGGER ${table}_no_delete;
  ${trigger(table, 'delete', code, 'WHEN NOT EXISTS (SELECT 1 FROM holding_removal)')}`;
