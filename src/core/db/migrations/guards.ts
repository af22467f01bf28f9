/** The codes with which the database itself refuses to change a record once it is kept. */
export const MONEY = 'MONEY_RECORD_IMMUTABLE';
export const LAB = 'LAB_TEST_LOG_IMMUTABLE';
export const ACCOUNT = 'ACCOUNT_RECORD_IMMUTABLE';
export const FLAG = 'FLAG_RECORD_IMMUTABLE';

const trigger = (table: string, act: 'update' | 'delete', code: string, when = '') => `
  CREATE TRIGGER ${table}_no_${act} BEFORE ${act.toUpperCase()} ON ${table} ${when}
  BEGIN SELECT RAISE(ABORT, '${code}'); END;`;

export const refuseUpdate = (table: string, code: string, when?: string) => trigger(table, 'update', code, when);

export const refuseDelete = (table: string, code: string) => trigger(table, 'delete', code);

/** A table whose rows are written once and never touched again. */
export const addOnly = (table: string, code: string) => refuseUpdate(table, code) + refuseDelete(table, code);

/** From here on old closed work may leave the table, while the guard row of a removal exists. */
export const refuseDeleteUnlessRemoving = (table: string, code: string) => `
  DROP TRIGGER ${table}_no_delete;
  ${trigger(table, 'delete', code, 'WHEN NOT EXISTS (SELECT 1 FROM holding_removal)')}`;
