// The package hides its own types from `exports`; these are the calls we make.
declare module 'better-sqlite3-multiple-ciphers' {
  export type SqlValue = string | number | bigint | Uint8Array | null;

  export interface RunResult {
    changes: number;
    lastInsertRowid: number | bigint;
  }

  /** A statement with what it binds, in the order of its question marks or as one record of names, and the row it answers. */
  export interface Statement<Params extends readonly unknown[], Row> {
    run(...params: Params): RunResult;
    get(...params: Params): Row | undefined;
    all(...params: Params): Row[];
    iterate(...params: Params): IterableIterator<Row>;
    /** From here on a row is its first column alone. */
    pluck(): this;
  }

  class Database {
    constructor(filename: string, options?: { readonly?: boolean; fileMustExist?: boolean; timeout?: number });
    readonly open: boolean;
    readonly inTransaction: boolean;
    prepare<Params extends readonly unknown[] = SqlValue[], Row = unknown>(sql: string): Statement<Params, Row>;
    /** Wraps the work in a transaction, or in a savepoint when one is already open. */
    transaction<Args extends unknown[], Result>(work: (...args: Args) => Result): (...args: Args) => Result;
    exec(sql: string): this;
    /** Makes the work callable from the SQL of this connection. */
    function(name: string, work: (text: string) => SqlValue): this;
    pragma(source: string, options?: { simple?: boolean }): unknown;
    close(): this;
  }

  export class SqliteError extends Error {
    readonly code: string;
  }

  export default Database;
}
