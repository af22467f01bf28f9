// SQL conditions for times, which are stored as text with any UTC offset. The date in the text can therefore differ from the UTC
// date by one day. So each condition first compares the texts with a tolerance of one day or more, which is quick with an index.
// Then it compares the exact times of the few rows found.

/** SQL condition for rows after `:after` and up to `:upTo`. A null `:after` means no lower limit. */
export const afterAndUpTo = (column: string) => `
  ${column} >= coalesce(date(:after, '-1 day'), '') AND ${column} < date(:upTo, '+2 days')
  AND (:after IS NULL OR julianday(${column}) > julianday(:after)) AND julianday(${column}) <= julianday(:upTo)`;

/**
 * SQL condition for times from `:from` to `:to`, inclusive. The first line quickly excludes most rows, and the second line
 * compares the exact times.
 */
export const betweenFromAndTo = (column: string) => `
  ${column} >= date(:from, '-1 day') AND ${column} < date(:to, '+2 days')
  AND julianday(${column}) BETWEEN julianday(:from) AND julianday(:to)`;

export const strictlyBefore = (column: string) => `
  ${column} < date(:before, '+2 days') AND julianday(${column}) < julianday(:before)`;
