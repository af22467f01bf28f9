/** The code of the payment mode whose money is kept in a drawer. All other modes are digital. */
export const CASH_MODE = 'cash';

export function isCash(modeCode: string): boolean {
  return modeCode === CASH_MODE;
}

export function isPositivePaise(amount: number): boolean {
  return Number.isSafeInteger(amount) && amount > 0;
}

/**
 * Whether a time lies in a range that includes both ends. Times may have different UTC offsets, so they can't be compared as
 * texts.
 */
export function instantIn(at: string, from: string, to: string): boolean {
  const instant = Date.parse(at);
  return Date.parse(from) <= instant && instant <= Date.parse(to);
}

export function sum<Row>(rows: Iterable<Row>, amount: (row: Row) => number): number {
  let total = 0;
  for (const row of rows) total += amount(row);
  return total;
}

/** Groups rows by invoice, so that a report can look up an invoice's rows without searching all of them. */
export function byPatientInvoice<Row extends { patientInvoiceId: string }>(rows: readonly Row[]): Map<string, Row[]> {
  return Map.groupBy(rows, row => row.patientInvoiceId);
}

/** Compares rows for `sort`: the oldest come first, and rows with the same time keep their order. */
export function byInstant<Row>(at: (row: Row) => string): (a: Row, b: Row) => number {
  return (a, b) => Date.parse(at(a)) - Date.parse(at(b));
}
