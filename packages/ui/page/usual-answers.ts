import type { Answers } from './made-up-bridge.ts';

/** What every scene answers unless it says otherwise: a lab in Kerala, in step with its server. */
export const USUAL_ANSWERS: Answers = {
  counterLimits: { discountLimitBp: 1000, refundLimitPaise: null, timeZone: 'Asia/Kolkata' },
  letterheadSpace: 'print',
  setLetterheadSpace: undefined,
  listFlags: [],
  listConflicts: [],
  syncStatus: {
    pending: 0,
    conflicts: 0,
    refused: 0,
    turnedAway: [],
    online: true,
    upgradeRequired: false,
    blocked: false,
    lastError: null,
    lastSyncedAt: '2026-11-08T04:30:00.000Z',
    firstSync: null,
  },
};
