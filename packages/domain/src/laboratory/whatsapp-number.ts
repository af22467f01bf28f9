import { removeDirectionSigns } from '../patients/phone.ts';

/**
 * The digits that WhatsApp needs for a patient's phone, or null if it isn't an Indian number. Without the country code 91, only
 * mobile numbers are accepted. After a "+", this code is required. Otherwise the foreign number "+65 8123 4567" would count as
 * the Indian number "65812 34567".
 */
export function whatsappNumber(phone: string): string | null {
  const typed = removeDirectionSigns(phone).replace(/[\s-]/g, '');
  const digits = typed.replace(/^\+/, '');
  if (/^91\d{10}$/.test(digits)) return digits;
  return /^[6-9]\d{9}$/.test(typed) ? `91${typed}` : null;
}
