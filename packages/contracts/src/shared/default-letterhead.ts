import type { LetterheadOptions } from './lab-details.ts';

/** The letterhead form shows these options until the lab has saved its own. */
export const DEFAULT_LETTERHEAD_OPTIONS: LetterheadOptions = {
  show: { address: true, phone: true, email: true, registrationNumber: true },
  footerText: '',
};
