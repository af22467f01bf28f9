// What people type to find an invoice: its number, its short number for the day (such as "R1-042"), some digits of its number or
// of the patient's phone, or a name.
import { PATIENT_INVOICE_NUMBER, type PhoneSearch, phoneMatches, readPhoneSearch } from '@orvane/domain';

export type PatientInvoiceQuery =
  /** `number` is the whole invoice number in lower case. */
  | { kind: 'patient-invoice-number'; number: string }
  /** `code` is the invoice code of a front-desk computer, in lower case. `count` is the invoice's number within the day. */
  | { kind: 'day-number'; code: string; count: number }
  /** `digits` may be part of an invoice number. Phone numbers are searched for `phone`. */
  | { kind: 'digits'; digits: string; phone: PhoneSearch }
  | { kind: 'name'; text: string };

/**
 * A search for at least this many digits also looks in phone numbers and complete invoice numbers. Fewer digits are compared only
 * with the last part of invoice numbers, such as 042.
 */
export const LONG_DIGITS = 4;

const WHOLE_NUMBER = /^(?=\d*[A-Za-z])[A-Za-z0-9]+-\d{6}-\d{4}-\d+$/;
const CODE_AND_COUNT = /^([A-Za-z][A-Za-z0-9]*)-(\d+)$/;
const ONLY_GAPS = /^[\s-]+$/;

/**
 * Finds out what the user is searching for: an invoice number, some digits of an invoice number or phone number, or a name.
 * Returns null if there is nothing to search for.
 */
export function parsePatientInvoiceQuery(raw: string): PatientInvoiceQuery | null {
  const text = raw.trim();
  if (text === '') return null;
  if (WHOLE_NUMBER.test(text)) return { kind: 'patient-invoice-number', number: text.toLowerCase() };
  const [, code, count] = CODE_AND_COUNT.exec(text) ?? [];
  if (code !== undefined && count !== undefined) return { kind: 'day-number', code: code.toLowerCase(), count: Number(count) };
  const phone = readPhoneSearch(text);
  if (phone !== null) return { kind: 'digits', digits: text.replace(/\D/g, ''), phone };
  return ONLY_GAPS.test(text) ? null : { kind: 'name', text };
}

/** Whether an invoice matches a query by its number or the patient's phone. Names are compared in the database instead. */
export function patientInvoiceAnswers(query: PatientInvoiceQuery, number: string, phone: string | null): boolean {
  if (query.kind === 'name') return false;
  if (query.kind === 'patient-invoice-number') return number.toLowerCase() === query.number;
  const [, code, sequence] = PATIENT_INVOICE_NUMBER.exec(number) ?? [];
  if (code === undefined) return false;
  if (query.kind === 'day-number') return code.toLowerCase() === query.code && Number(sequence) === query.count;
  const { digits, phone: searched } = query;
  if (Number(sequence) === Number(digits)) return true;
  if (digits.length >= LONG_DIGITS && number.replaceAll('-', '').includes(digits)) return true;
  return phone !== null && searched.digits.length >= LONG_DIGITS && phoneMatches(searched, phone);
}
