import { removeDirectionSigns } from '../patients/phone.ts';

/**
 * The digits that WhatsApp needs for a patient's phone, or null if it isn't an Indian number. Without the country code, only
 * mobile numbers are accepted. A leading "+" means that the country code is included. Otherwise, a foreign number with ten
 * digits, such as "+65 8123 4567", could be taken for an Indian one.
 */
export function whatsappNumber(phone: string): string | null {
  const typed = removeDirectionSigns(phone).replace(/[\s-]/g, '');
  const digits = typed.replace(/^\+/, '');
  if (/^91\d{10}$/.test(digits)) return digits;
  return /^[6-9]\d{9}$/.test(typed) ? `91${typed}` : null;
}
