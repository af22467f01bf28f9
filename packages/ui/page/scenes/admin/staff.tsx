/*
 * Shows the staff list for different viewers and failures. The builder combines the staff answers
 * with one history entry, and a scene's answers and props are spread over those. By default the
 * viewer is an ordinary member of staff who sees the history.
 */
import { StaffScreen, type StaffScreenProps } from '../../../src/admin/staff/staff-screen.tsx';
import type { Answers } from '../../made-up-bridge.ts';
import { auditEntry, idOf } from '../../made-up-lab.ts';
import { staffAnswers } from '../../made-up-staff.ts';
import type { Scene } from '../../scene.ts';

const shown = (change: Partial<StaffScreenProps> = {}, answers: Answers = {}): Scene => ({
  whole: true,
  answers: { ...staffAnswers(), listAudit: { entries: [auditEntry(1)], nextCursor: null }, ...answers },
  shows: ({ api, shell }) => (
    <StaffScreen
      api={api}
      loggedInOffline={false}
      shell={shell}
      selfId={idOf(201)}
      companyAdmin={false}
      seesHistory
      {...change}
    />
  ),
});

export const Staff = shown();
export const CompanyAdmin = shown({ companyAdmin: true });
export const Empty = shown({}, staffAnswers([]));
export const LoggedInOffline = shown({ loggedInOffline: true });
/**
 * Takes away the history and the roles together. The list of staff still has its usual answer.
 */
export const WithoutRoles = shown(
  { seesHistory: false },
  {
    listStaffRoles: () => {
      throw new Error('FORBIDDEN');
    },
  },
);
/**
 * Here the staff list itself fails, while the roles are still answered.
 */
export const Refused = shown(
  {},
  {
    listStaff: () => {
      throw new Error('SERVER_ERROR');
    },
  },
);
