// Instants are kept as texts with any offset and compared as points in time. The day in front of such a text is at most
// one off the day in UTC, so a range over the texts, a day wider, lets an index find the few rows that are then compared.

/** Rows strictly after `:after` (every row when it is null) and up to `:upTo`. */
export const inWindow = (column: string) => `
  ${column} >= coalesce(date(:after, '-1 day'), '') AND ${column} < date(:upTo, '+2 days')
  AND (:after IS NULL OR julianday(${column}) > julianday(:after)) AND julianday(${column}) <= julianday(:upTo)`;

/** Rows from `:from` to `:to`, both included. */
export const inRange = (column: string) => `
  ${column} >= date(:from, '-1 day') AND ${column} < date(:to, '+2 days')
  AND julianday(${column}) BETWEEN julianday(:from) AND julianday(:to)`;

/** Rows strictly before `:before`. */
export const isBefore = (column: string) => `
  ${column} < date(:before, '+2 days') AND julianday(${column}) < julianday(:before)`;
