// The Flags page, with and without changes to patients that the server refused.
import type { PatientChangeItem } from '@orvane/application';
import type { PatientDetails, PatientState, Permission } from '@orvane/domain';
import { FlagsScreen } from '../../../src/flags/flags-screen.tsx';
import type { Answers } from '../../made-up-bridge.ts';
import { flag } from '../../made-up-flags.ts';
import { idOf } from '../../made-up-lab.ts';
import { refuse } from '../../refuse.ts';
import type { Scene } from '../../scene.ts';

const MINE: PatientDetails = {
  name: 'Asha Pillai',
  sex: 'female',
  birth: { year: 1984, month: 6, day: 14 },
  phone: '+91 98470 12345',
  address: 'Mele Veedu, Varkala\nThiruvananthapuram 695141',
};
/**
 * Differs from MINE in the name and the phone, while the address is the same. Version 4 is also
 * newer than the version 3 that a listed change carries.
 */
const THEIRS: PatientState = { ...MINE, id: idOf(300), labId: idOf(9), version: 4, name: 'Asha Pilla', phone: null };

/**
 * Makes a conflict that is ready to decide, and spreads the given fields last so that they win.
 * Its current state is version 3 with the name "A Pillai", but conflictCurrent answers with
 * version 4 and "Asha Pilla", as if the record had changed again after the list was read.
 */
const change = (number: number, more: Partial<PatientChangeItem> = {}): PatientChangeItem => ({
  id: idOf(number),
  kind: 'conflict',
  author: 'Meera Nair',
  occurredAt: '2026-11-08T04:45:00.000Z',
  patientName: 'Asha Pillai',
  mine: MINE,
  current: { ...THEIRS, version: 3, name: 'A Pillai' },
  reason: null,
  waiting: false,
  isRegistration: false,
  syncing: false,
  laterChanges: 0,
  hasInvoices: false,
  ...more,
});

/**
 * Five flags from different areas. Flag 4 has no entry in flagRecords, so it is the case of a flag
 * without a known record. It was raised at 20:00 UTC on 7 November, which is already 01:30 on 8
 * November in India. Flag 5 is settled, with 500,000 paise stated against 475,000 on the server, a
 * difference of ₹250.
 */
const FLAGS: Answers = {
  listFlags: [
    flag(1, { detail: { overPaise: 15_000 }, raisedAt: '2026-11-08T06:00:00.000Z' }),
    flag(2, {
      code: 'DISCOUNT_OVER_LIMIT',
      area: 'invoice',
      aggregateType: 'patient-invoice',
      detail: { discountBp: 1500, limitBp: 1000 },
    }),
    flag(3, { code: 'LAB_TWO_CHAINS', area: 'lab', aggregateType: 'lab-test-log', detail: { releasedChains: 2 } }),
    flag(4, { code: 'SOMETHING_NEW', area: 'sync', aggregateType: 'weather', raisedAt: '2026-11-07T20:00:00.000Z' }),
    flag(5, {
      code: 'EXPECTED_MISMATCH',
      area: 'cash',
      aggregateType: 'cash-drawer-count',
      detail: { statedPaise: 500_000, serverPaise: 475_000 },
      settled: { by: idOf(1), at: '2026-11-08T07:10:00.000Z', note: 'Counted again with Asha: the tea money had been left out.' },
    }),
  ],
  flagRecords: {
    [idOf(1)]: { kind: 'patient-invoice', patientInvoiceId: idOf(7), number: 'R1-081126-1432-007' },
    [idOf(2)]: { kind: 'patient-invoice', patientInvoiceId: idOf(8), number: 'R1-081126-0910-008' },
    [idOf(3)]: {
      kind: 'lab-test',
      labTestId: idOf(70),
      testName: 'Complete blood count',
      patientInvoiceId: idOf(7),
      number: 'R1-081126-1432-007',
    },
    [idOf(5)]: { kind: 'cash', what: 'count', labBusinessDay: '2026-11-08' },
  },
  // Builds the answer from flag 1 and takes only the id and the note from the call. The list above
  // is fixed, so a later read of listFlags still returns the flag as it was.
  settleFlag: (flagId, note) => flag(1, { id: flagId, settled: { by: idOf(1), at: '2026-11-08T08:00:00.000Z', note } }),
  resolveConflict: undefined,
  conflictCurrent: { state: THEIRS, changedBy: 'Ravi Menon' },
};

/**
 * Whatever a scene leaves out falls back to a user with all the permissions below, who is online
 * and may apply their own change.
 */
type Shown = { answers: Answers; permissions?: Permission[]; canApplyMine?: boolean; offline?: boolean; away?: boolean };

const ALL: Permission[] = ['patient-invoices.manage', 'cash-drawers.count', 'lab-test-results.approve', 'sync-conflicts.resolve'];

/**
 * The answers are merged one level deep. A scene that gives listFlags replaces the whole list, and
 * the entries that it doesn't name stay as they are in FLAGS.
 */
const screen = ({ answers, permissions = ALL, canApplyMine = true, offline = false, away = false }: Shown): Scene => ({
  whole: true,
  answers: { ...FLAGS, ...answers },
  shows: ({ api, shell }) => (
    <FlagsScreen
      api={api}
      shell={shell}
      permissions={permissions}
      canApplyMine={canApplyMine}
      loggedInOffline={offline}
      away={away}
      pollMs={50}
    />
  ),
});

export const Flags = screen({ answers: {} });
export const MaySeeOnly = screen({ answers: {}, permissions: ['patient-invoices.track'] });
/**
 * Both entries have to be emptied, because the merge would otherwise keep the records of FLAGS.
 */
export const Empty = screen({ answers: { listFlags: [], flagRecords: {} } });

export const OneConflict = screen({ answers: { listConflicts: [change(50)] } });
/**
 * The flags are refused as offline, but the conflicts are still answered, so one half of the page
 * has data and the other half doesn't.
 */
export const Away = screen({ answers: { listConflicts: [change(50)], listFlags: () => refuse('OFFLINE') }, away: true });
/**
 * Four changes and no flags: a plain conflict, one that is waiting and has no address, and two
 * refused registrations. Change 52 has a birth date without a day and two later changes. Change 53
 * already has invoices.
 */
export const ConflictsAlone = screen({
  answers: {
    listFlags: [],
    flagRecords: {},
    listConflicts: [
      change(50),
      change(51, { waiting: true, occurredAt: '2026-11-08T05:10:00.000Z', mine: { ...MINE, address: null } }),
      change(52, {
        kind: 'refused',
        patientName: 'Baby of Lakshmi Iyer',
        mine: { ...MINE, name: 'Baby of Lakshmi Iyer', birth: { year: 2026, month: 11, day: null } },
        current: null,
        reason: 'The person who made this change had been deactivated.',
        isRegistration: true,
        laterChanges: 2,
      }),
      change(53, { kind: 'refused', patientName: 'Kannan Iyer', current: null, isRegistration: true, hasInvoices: true }),
    ],
    // Agrees with the list above: the two refused registrations have no current state there, so
    // they get null here as well.
    conflictCurrent: id => ([52, 53].map(idOf).includes(id) ? null : { state: THEIRS, changedBy: 'Ravi Menon' }),
  },
});
export const ConflictOffline = screen({
  answers: {
    listConflicts: [change(50)],
    // The list still loads, and only the request for the current state fails.
    conflictCurrent() {
      throw new Error('OFFLINE');
    },
  },
  offline: true,
});
export const ConflictWithoutEditing = screen({ answers: { listConflicts: [change(50)] }, canApplyMine: false });
