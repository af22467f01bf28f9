import { phoneSearchDigits, removeDirectionSigns } from '../patients/phone.ts';

/**
 * The digits that WhatsApp needs for a patient's phone, or null if it isn't an Indian number. Without the country code 91, only
 * mobile numbers are accepted. After a "+", this code is required. Otherwise the foreign number "+65 8123 4567" would count as
 * the Indian number "65812 34567".
 */
export function whatsappNumber(phone: string): string | null {
  const mobile = phoneSearchDigits(phone);
  if (mobile !== null && /^[6-9]\d{9}$/.test(mobile)) return `91${mobile}`;
  const digits = removeDirectionSigns(phone).replace(/[\s-]/g, '').replace(/^\+/, '');
  return /^91\d{10}$/.test(digits) ? digits : null;
}
