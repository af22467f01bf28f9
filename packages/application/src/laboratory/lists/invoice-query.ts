// What people type to find an invoice: its number, its day number, digits of it or of a phone, or a name.
import { PATIENT_INVOICE_NUMBER } from '@orvane/domain';

export type PatientInvoiceQuery =
  /** In lower case. */
  | { kind: 'patient-invoice-number'; number: string }
  /** The code in lower case. */
  | { kind: 'day-number'; code: string; count: number }
  | { kind: 'digits'; digits: string }
  | { kind: 'name'; text: string };

/** From so many digits on a phone or an invoice number is searched; fewer are only a day's sequence. */
export const LONG_DIGITS = 4;

const WHOLE_NUMBER = /^(?=\d*[A-Za-z])[A-Za-z0-9]+-\d{6}-\d{4}-\d+$/;
const CODE_AND_COUNT = /^([A-Za-z][A-Za-z0-9]*)-(\d+)$/;
const ONLY_DIGITS = /^[\d\s-]+$/;

/** Null when nothing was asked. */
export function parsePatientInvoiceQuery(raw: string): PatientInvoiceQuery | null {
  const text = raw.trim();
  if (text === '') return null;
  if (WHOLE_NUMBER.test(text)) return { kind: 'patient-invoice-number', number: text.toLowerCase() };
  const [, code, count] = CODE_AND_COUNT.exec(text) ?? [];
  if (code !== undefined && count !== undefined) return { kind: 'day-number', code: code.toLowerCase(), count: Number(count) };
  if (!ONLY_DIGITS.test(text)) return { kind: 'name', text };
  const digits = text.replace(/[\s-]/g, '');
  return digits === '' ? null : { kind: 'digits', digits };
}

/** Is this the invoice asked for by number or phone? Names are the store's to compare. */
export function patientInvoiceAnswers(query: PatientInvoiceQuery, number: string, phone: string | null): boolean {
  if (query.kind === 'name') return false;
  if (query.kind === 'patient-invoice-number') return number.toLowerCase() === query.number;
  const [, code, sequence] = PATIENT_INVOICE_NUMBER.exec(number) ?? [];
  if (code === undefined) return false;
  if (query.kind === 'day-number') return code.toLowerCase() === query.code && Number(sequence) === query.count;
  const { digits } = query;
  if (Number(sequence) === Number(digits)) return true;
  if (digits.length < LONG_DIGITS) return false;
  return number.replaceAll('-', '').includes(digits) || Boolean(phone?.replace(/\D/g, '').includes(digits));
}
