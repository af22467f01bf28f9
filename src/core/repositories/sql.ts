import type Database from 'better-sqlite3-multiple-ciphers';
import type { Statement } from 'better-sqlite3-multiple-ciphers';

// Columns are named like `created_at`, and the fields of records like `createdAt`. The SQL texts are built from the field names.
const columnOf = (field: string) => field.replace(/[A-Z]/g, letter => `_${letter.toLowerCase()}`);

/** Returns the given field names unchanged. The compiler reports an error if a field of `Row` is missing. */
export const listEveryField =
  <Row>() =>
  <const Field extends keyof Row & string>(
    fields: readonly Field[] & ([keyof Row] extends [Field] ? unknown : { missing: Exclude<keyof Row, Field> }),
  ): readonly Field[] =>
    fields;

/** SQL that inserts a record. It fails if the id exists, because a stored record must never be replaced. */
export const insertInto = (table: string, fields: readonly string[]) =>
  `INSERT INTO ${table} (${fields.map(columnOf).join(', ')}) VALUES (${fields.map(field => `:${field}`).join(', ')})`;

/** SQL that inserts a record, or updates the row if the key exists. An updated row keeps its position in the table. */
export const upsertInto = (table: string, key: string, fields: readonly string[]) => {
  const updates = fields.filter(field => field !== key).map(field => `${columnOf(field)} = excluded.${columnOf(field)}`);
  return `${insertInto(table, fields)} ON CONFLICT (${columnOf(key)}) DO UPDATE SET ${updates.join(', ')}`;
};

/** The column list of a SELECT, with each column renamed to its field. */
export const columns = (fields: readonly string[], table?: string) =>
  fields.map(field => `${table ? `${table}.` : ''}${columnOf(field)} AS ${field}`).join(', ');

/** Escapes wildcards, so that LIKE with `ESCAPE '\'` compares the text literally, ignoring the case of A to Z. */
export const escapeLikeWildcards = (text: string) => text.replace(/[\\%_]/g, '\\$&');

/** A pattern for LIKE with `ESCAPE '\'` that finds the text anywhere in a column. */
export const containsPattern = (text: string) => `%${escapeLikeWildcards(text)}%`;

const kept = new WeakMap<Database, Map<string, unknown>>();

/**
 * Prepares a statement when it is first used on a connection, then reuses it. Use it only for constant SQL texts, because
 * statements are never removed.
 */
export function prepareOnce<Params extends readonly unknown[], Row = unknown>(db: Database, sql: string): Statement<Params, Row> {
  const statements = kept.get(db) ?? new Map<string, unknown>();
  kept.set(db, statements);
  const statement = (statements.get(sql) as Statement<Params, Row> | undefined) ?? db.prepare<Params, Row>(sql);
  statements.set(sql, statement);
  return statement;
}
