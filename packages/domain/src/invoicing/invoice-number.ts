// Invoice numbers, `<code>-<DDMMYY>-<HHMM>-<NNN>`, and the short day number `<code>-<NNN>` that people read aloud and type. The
// sequence `<NNN>` starts at 1 for each computer's code on each lab business day.
import type { LocalParts } from '../calendar/zoned-time.ts';
import { DomainError } from '../error.ts';

export const INVOICE_CODE = /^[A-Z0-9]{1,4}$/;
export const PATIENT_INVOICE_NUMBER = /^([A-Z0-9]{1,4})-\d{6}-\d{4}-(\d+)$/;
export const DAY_NUMBER = /^([A-Z0-9]{1,4})-(\d+)$/i;

export interface TypedDayNumber {
  code: string;
  sequence: number;
}

const twoDigits = (value: number) => String(value).padStart(2, '0');
const sequenceText = (digits: string) => digits.padStart(3, '0');

/** `placed` is the lab's local time when the invoice was created. */
export function formatPatientInvoiceNumber(code: string, placed: LocalParts, sequence: number): string {
  if (!INVOICE_CODE.test(code)) {
    throw new DomainError('INVALID_INVOICE_CODE', 'The invoice code must be 1 to 4 capital letters or digits.');
  }
  if (!Number.isInteger(sequence) || sequence < 1) {
    throw new DomainError('INVALID_SEQUENCE', 'The invoice sequence starts at 1.');
  }
  const day = [placed.day, placed.month, placed.year % 100].map(twoDigits).join('');
  const time = [placed.hour, placed.minute].map(twoDigits).join('');
  return `${code}-${day}-${time}-${sequenceText(String(sequence))}`;
}

export function dayNumber(invoiceNumber: string): string {
  const [, code, digits] = PATIENT_INVOICE_NUMBER.exec(invoiceNumber) ?? [];
  if (code === undefined || digits === undefined) {
    throw new DomainError('INVALID_PATIENT_INVOICE_NUMBER', `"${invoiceNumber}" is not an invoice number`);
  }
  return `${code}-${sequenceText(digits.replace(/^0+/, ''))}`;
}

/**
 * The short number of an invoice as lists show it, such as "R1-042". A number in another format is shown in full, because
 * `dayNumber` would throw an error and break the whole list.
 */
export function formatDayNumber(invoiceNumber: string): string {
  return PATIENT_INVOICE_NUMBER.test(invoiceNumber) ? dayNumber(invoiceNumber) : invoiceNumber;
}

/**
 * Reads the short number of an invoice, such as "R1-042". Letter case and leading zeros don't matter. Returns null for any other
 * text.
 */
export function readDayNumber(typed: string): TypedDayNumber | null {
  const [, code, digits] = DAY_NUMBER.exec(typed.trim()) ?? [];
  if (code === undefined || digits === undefined) return null;
  return { code: code.toUpperCase(), sequence: Number(digits) };
}
