import type Database from 'better-sqlite3-multiple-ciphers';
import type { Statement } from 'better-sqlite3-multiple-ciphers';

// Tables name in lower snake case what records name in camel case, so the records' own field names give the SQL texts.
const columnOf = (field: string) => field.replace(/[A-Z]/g, letter => `_${letter.toLowerCase()}`);

/** Every field of a table's row, in the order of its columns: the compiler names one that the list lacks. */
export const everyFieldOf =
  <Row>() =>
  <const Field extends keyof Row & string>(
    fields: readonly Field[] & ([keyof Row] extends [Field] ? unknown : { missing: Exclude<keyof Row, Field> }),
  ): readonly Field[] =>
    fields;

/** A plain insert: a record written once must fail when its id is repeated, never be replaced. */
export const insertInto = (table: string, fields: readonly string[]) =>
  `INSERT INTO ${table} (${fields.map(columnOf).join(', ')}) VALUES (${fields.map(field => `:${field}`).join(', ')})`;

/** A record that is replaced by its next version: the row stays where it is, with every field as it is now. */
export const upsertInto = (table: string, key: string, fields: readonly string[]) => {
  const updates = fields.filter(field => field !== key).map(field => `${columnOf(field)} = excluded.${columnOf(field)}`);
  return `${insertInto(table, fields)} ON CONFLICT (${columnOf(key)}) DO UPDATE SET ${updates.join(', ')}`;
};

/** The columns of a SELECT, each under its record's name for it. */
export const columns = (fields: readonly string[], table?: string) =>
  fields.map(field => `${table ? `${table}.` : ''}${columnOf(field)} AS ${field}`).join(', ');

/** Matches a column that is this text in any case, with LIKE and `ESCAPE '\'`: what a person types is never a wildcard. */
export const literally = (text: string) => text.replace(/[\\%_]/g, '\\$&');

/** Matches the text anywhere in a column, likewise. */
export const containing = (text: string) => `%${literally(text)}%`;

const kept = new WeakMap<Database, Map<string, unknown>>();

/** The statement of a constant text, prepared at its first use on a connection and kept. */
export function prepared<Params extends readonly unknown[], Row = unknown>(db: Database, sql: string): Statement<Params, Row> {
  const statements = kept.get(db) ?? new Map<string, unknown>();
  kept.set(db, statements);
  const statement = (statements.get(sql) as Statement<Params, Row> | undefined) ?? db.prepare<Params, Row>(sql);
  statements.set(sql, statement);
  return statement;
}
