// The small questions that every report asks of money records.

/** The payment mode whose money lies in a drawer; every other mode is digital. */
export const CASH_MODE = 'cash';

export function isCash(modeCode: string): boolean {
  return modeCode === CASH_MODE;
}

/** Money that changed hands: whole paise, and some of it. */
export function isPositivePaise(amount: number): boolean {
  return Number.isSafeInteger(amount) && amount > 0;
}

/** Both ends count. Instants carry offsets, so their texts never tell which came first. */
export function instantIn(at: string, from: string, to: string): boolean {
  const instant = Date.parse(at);
  return Date.parse(from) <= instant && instant <= Date.parse(to);
}

export function sum<Row>(rows: Iterable<Row>, amount: (row: Row) => number): number {
  let total = 0;
  for (const row of rows) total += amount(row);
  return total;
}

/** Gathered once, so that a report finds an invoice's rows without looking through all of them. */
export function byPatientInvoice<Row extends { patientInvoiceId: string }>(rows: readonly Row[]): Map<string, Row[]> {
  return Map.groupBy(rows, row => row.patientInvoiceId);
}

/** Orders rows oldest first; those of the same instant keep their order. */
export function byInstant<Row>(at: (row: Row) => string): (a: Row, b: Row) => number {
  return (a, b) => Date.parse(at(a)) - Date.parse(at(b));
}
