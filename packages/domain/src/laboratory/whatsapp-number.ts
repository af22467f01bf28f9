import { withoutDirectionSigns } from '../patients/phone.ts';

/**
 * The digits that WhatsApp takes for a patient's phone, or null when it is no Indian mobile number. A leading "+" says
 * that the country code is there: a short foreign number must never pass for an Indian one.
 */
export function whatsappNumber(phone: string): string | null {
  const typed = withoutDirectionSigns(phone).replace(/[\s-]/g, '');
  const digits = typed.replace(/^\+/, '');
  if (/^91\d{10}$/.test(digits)) return digits;
  return /^[6-9]\d{9}$/.test(typed) ? `91${typed}` : null;
}
