/*
 * Shows the staff roles screen for users and labs in different states. The builder starts from the
 * staff answers and one history entry, then lets the scene override both answers and props. By
 * default the user holds all permissions and sees the history, so a scene names just what it takes
 * away.
 */
import { ALL_PERMISSIONS } from '@orvane/domain';
import { StaffRolesScreen, type StaffRolesScreenProps } from '../../../src/admin/roles/staff-roles-screen.tsx';
import type { Answers } from '../../made-up-bridge.ts';
import { auditEntry } from '../../made-up-lab.ts';
import { PEOPLE, ROLES, staffAnswers } from '../../made-up-staff.ts';
import type { Scene } from '../../scene.ts';

const NO_STAFF: Answers = {
  // Throws when it is called. Thrown any earlier, the error would stop the whole module from
  // loading.
  listStaff: () => {
    throw new Error('FORBIDDEN');
  },
};

const shown = (change: Partial<StaffRolesScreenProps> = {}, answers: Answers = {}): Scene => ({
  whole: true,
  answers: { ...staffAnswers(), listAudit: { entries: [auditEntry(1)], nextCursor: null }, ...answers },
  shows: ({ api, shell }) => (
    <StaffRolesScreen api={api} loggedInOffline={false} shell={shell} heldPermissions={ALL_PERMISSIONS} seesHistory {...change} />
  ),
});

export const Roles = shown();
/**
 * Keeps the people but passes an empty list of roles. These answers are spread last, so they
 * replace the default ones.
 */
export const Empty = shown({}, staffAnswers(PEOPLE, []));
/** The user has only three of the front desk's five permissions. */
export const HoldsLittle = shown({ heldPermissions: ['patients.read', 'patients.write', 'cash-drawers.count'] });
export const WithoutStaff = shown({}, NO_STAFF);
/**
 * Copies three fields of each role, so anything else a role holds is absent from the copy, not
 * null.
 */
export const WithoutLimits = shown(
  {},
  staffAnswers(
    PEOPLE,
    ROLES.map(({ id, name, permissions }) => ({ id, name, permissions })),
  ),
);
