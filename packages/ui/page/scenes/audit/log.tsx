/*
 * Shows the audit log with a long first page, with no entries and for an offline login. The fake
 * answer hands out pages by cursor: the first request gets the scene's entries, and a request with
 * a cursor gets the last page.
 */
import { AuditScreen } from '../../../src/audit/audit-screen.tsx';
import { auditEntry, idOf } from '../../made-up-lab.ts';
import type { Scene } from '../../scene.ts';

const PATIENT = {
  name: 'Asha Pillai',
  sex: 'female',
  birth: { year: 1992, month: 3, day: 14 },
  phone: '98470 12345',
  address: null,
};

/**
 * Three unusual entries and 47 plain ones make a page of 50. The plain ones use numbers 10 to 56,
 * which keeps them apart from 1 to 3 and from 99 on the next page.
 */
const FIRST = [
  auditEntry(1, {
    action: 'patient.conflict',
    targetType: 'patient',
    labComputerName: 'Front desk',
    before: PATIENT,
    after: { payload: { ...PATIENT, phone: '98470 54321' } },
    occurredAt: '2026-11-08T04:28:59.000Z',
  }),
  auditEntry(2, { action: 'staff.deactivated', targetType: 'staff', actorName: null, before: null, after: null, reason: 'Left' }),
  auditEntry(3, { action: 'sync.refused', targetType: 'patient', actorId: null, actorName: null, valuesWithheld: true }),
  ...Array.from({ length: 47 }, (_, at) => auditEntry(10 + at, { targetId: idOf(50 + at) })),
];

const shown = (entries = FIRST, loggedInOffline = false): Scene => ({
  whole: true,
  answers: {
    // An empty first page gets no cursor, so the log offers nothing more to load. The second page
    // ends the list with a null cursor.
    listAudit: ({ cursor }) =>
      cursor ? { entries: [auditEntry(99)], nextCursor: null } : { entries, nextCursor: entries.length > 0 ? 'next' : null },
  },
  shows: ({ api, shell }) => <AuditScreen api={api} loggedInOffline={loggedInOffline} shell={shell} />,
});

export const Log = shown();
export const Empty = shown([]);
export const LoggedInOffline = shown([], true);
