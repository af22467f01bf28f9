import type { LetterheadOptions } from './lab-details.ts';

/** Where the letterhead form starts until a lab has saved its own options. */
export const DEFAULT_LETTERHEAD_OPTIONS: LetterheadOptions = {
  show: { address: true, phone: true, email: true, registrationNumber: true },
  footerText: '',
};
