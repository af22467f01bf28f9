import type { Answers } from './made-up-bridge.ts';
import { IN_STEP } from './made-up-lab.ts';

/** What every scene answers unless it says otherwise: a lab in Kerala, in step with its server. */
export const USUAL_ANSWERS: Answers = {
  counterLimits: { discountLimitBp: 1000, refundLimitPaise: null, timeZone: 'Asia/Kolkata' },
  letterheadSpace: 'print',
  setLetterheadSpace: undefined,
  listFlags: [],
  listConflicts: [],
  syncStatus: IN_STEP,
};
