// Declares the calls that the application uses, because the package's `exports` hide its own types.
declare module 'better-sqlite3-multiple-ciphers' {
  export type SqlValue = string | number | bigint | Uint8Array | null;

  export interface RunResult {
    changes: number;
    lastInsertRowid: number | bigint;
  }

  /**
   * A prepared SQL statement. `Params` are its parameters: one for each question mark, or one object with names. `Row` is a row
   * of the result.
   */
  export interface Statement<Params extends readonly unknown[], Row> {
    run(...params: Params): RunResult;
    get(...params: Params): Row | undefined;
    all(...params: Params): Row[];
    iterate(...params: Params): IterableIterator<Row>;
    /** Makes the statement return only the first column of each row. */
    pluck(): this;
  }

  class Database {
    constructor(filename: string, options?: { readonly?: boolean; fileMustExist?: boolean; timeout?: number });
    readonly open: boolean;
    readonly inTransaction: boolean;
    prepare<Params extends readonly unknown[] = SqlValue[], Row = unknown>(sql: string): Statement<Params, Row>;
    /** Wraps a function so that it runs in a transaction, or in a savepoint if a transaction is already open. */
    transaction<Args extends unknown[], Result>(work: (...args: Args) => Result): (...args: Args) => Result;
    exec(sql: string): this;
    /** Registers a function that SQL statements on this connection can call. */
    function(name: string, work: (text: string) => SqlValue): this;
    pragma(source: string, options?: { simple?: boolean }): unknown;
    close(): this;
  }

  export class SqliteError extends Error {
    readonly code: string;
  }

  export default Database;
}
