// The made-up people of the demo lab, and the permissions of their roles.
import type { StaffRoleSummary } from '@orvane/contracts';
import { ALL_PERMISSIONS, type Permission } from '@orvane/domain';
import type { Person } from '../people.ts';
import { hashSecret } from '../secrets.ts';
import { demoId } from './ids.ts';

/** The password of every demo login. It is public, since it only opens a lab with made-up data. */
export const DEMO_PASSWORD = 'try-orvane-now';

/**
 * The front desk may count a cash drawer but not remove cash from it. That permission is in
 * `OFFICE`.
 */
const COUNTER: Permission[] = [
  'patients.read',
  'patients.write',
  'patient-invoices.manage',
  'patient-invoices.track',
  'patient-payments.manage',
  'patient-invoice-reports.print',
  'work-invoice-list.view',
  'cash-drawers.count',
];
/**
 * Also the base of the pathologist role, so a permission added here reaches both roles. Approving
 * results is left out, as only the pathologist role adds it.
 */
const BENCH: Permission[] = [
  'patients.read',
  'work-invoice-list.view',
  'lab-test-samples.manage',
  'lab-test-results.enter',
  'lab-test-sources.change',
];
const OFFICE: Permission[] = [
  'finance-reports.view',
  'voucher-entries.manage',
  'finance-months.close',
  'clients.manage',
  'cash-drawers.count',
  'cash-drawers.remove',
];

/**
 * `satisfies` checks every permission name but keeps the exact keys, which `PEOPLE` needs for its
 * role names. Discount limits are in basis points: 1000 is 10 percent and 10,000 is the whole
 * price. Refund limits are in paise, so 50,000 is 500 rupees. The manager copies
 * `ALL_PERMISSIONS`, so a new permission reaches that role without a change here.
 */
const ROLES = {
  counter: { name: 'Front desk', permissions: COUNTER, discountLimitBp: 1000, refundLimitPaise: 50_000 },
  collection: {
    name: 'Sample collection',
    permissions: ['patients.read', 'work-invoice-list.view', 'lab-test-samples.manage'],
    discountLimitBp: 0,
    refundLimitPaise: 0,
  },
  bench: { name: 'Bench', permissions: BENCH, discountLimitBp: 0, refundLimitPaise: 0 },
  pathologist: {
    name: 'Pathologist',
    discountLimitBp: 0,
    refundLimitPaise: 0,
    permissions: [
      ...BENCH,
      'lab-test-results.approve',
      'patient-invoice-reports.print',
      'catalog-tests.manage',
      'catalog-test-reference-rules.edit',
    ],
  },
  office: { name: 'Office', permissions: OFFICE, discountLimitBp: 0, refundLimitPaise: 0 },
  manager: {
    name: 'Lab manager',
    discountLimitBp: 10_000,
    refundLimitPaise: null,
    permissions: [...ALL_PERMISSIONS],
  },
} satisfies Record<string, Omit<StaffRoleSummary, 'id' | 'permissions'> & { permissions: Permission[] }>;

/**
 * The id comes from the key, such as 'bench', and not from the displayed name. `demoPeople` makes
 * the same ids from the same keys, which is what links people to their roles.
 */
export const demoRoles: StaffRoleSummary[] = Object.entries(ROLES).map(([key, role]) => ({ id: demoId('role', key), ...role }));

/**
 * A role that is not a key of `ROLES` is a type error. The username is the source of the staff id,
 * and the signatories of the demo setup repeat two of these usernames, so a renamed login must be
 * changed there as well.
 */
const PEOPLE: { username: string; name: string; title: string; roles: (keyof typeof ROLES)[]; companyAdmin?: true }[] = [
  { username: 'anjali', name: 'Anjali Varkala', title: 'Lab manager', roles: ['manager'], companyAdmin: true },
  { username: 'rekha', name: 'Dr Rekha Thenmala', title: 'Consultant pathologist', roles: ['pathologist'] },
  { username: 'tobin', name: 'Dr Tobin Arackal', title: 'Consultant microbiologist', roles: ['pathologist'] },
  { username: 'faiz', name: 'Faiz Kunnath', title: 'Senior technician', roles: ['bench'] },
  { username: 'lekha', name: 'Lekha Poovathur', title: 'Technician', roles: ['bench'] },
  { username: 'jomon', name: 'Jomon Elavan', title: 'Phlebotomist', roles: ['collection'] },
  { username: 'meera', name: 'Meera Chirakkal', title: 'Front desk', roles: ['counter'] },
  { username: 'suresh', name: 'Suresh Vettath', title: 'Accountant', roles: ['office', 'counter'] },
];

export function demoPeople(labId: string): Person[] {
  // All demo users have the same password. Its hash is calculated only once, because this takes some time.
  const password = hashSecret(DEMO_PASSWORD);
  // All people share the one `password` object. Everyone works at the single lab passed in, and
  // `companyAdmin` is false unless the list sets it. `mustChange` is false, so the published
  // password stays usable after the first login.
  return PEOPLE.map(({ username, name, title, roles, companyAdmin = false }) => ({
    id: demoId('staff', username),
    name,
    title,
    deactivatedAt: null,
    companyAdmin,
    login: { username, password, mustChange: false },
    worksAt: [{ labId, staffRoleIds: roles.map(role => demoId('role', role)) }],
  }));
}

/**
 * Has no roles or password. Each username here works with `DEMO_PASSWORD`.
 */
export const demoLogins = PEOPLE.map(({ username, name, title }) => ({ username, name, title }));
