// Defines which pages each user can open. This only controls the menu; the back end checks the permissions for every request.
import { hasAnyPermission, hasPermission, type Permission, TEST_COST_READERS } from '@orvane/domain';
import { DOES_INVOICING, FLAG_SEERS, hasHome, homeBlocksFor, type Release } from './home-blocks.ts';

export const SCREEN_LABELS = {
  home: 'Overview',
  worklist: 'Worklist',
  'to-collect': 'To collect',
  'by-run': 'By run',
  approvals: 'Approvals',
  revised: 'Revised',
  invoices: 'Invoices',
  'report-handover': 'Reports',
  'discount-approvals': 'Discount approvals',
  clients: 'Clients',
  'day-book': 'Day book',
  vendors: 'Vendors',
  'cash-count': 'Cash count',
  reports: 'Reports',
  patients: 'Patients',
  flags: 'Flags',
  staff: 'Staff',
  roles: 'Roles',
  'who-can': 'Who can',
  readiness: 'Getting ready',
  computers: 'Computers',
  'audit-log': 'Audit log',
  settings: 'Settings',
  'invoice-setup': 'Invoicing setup',
  doctors: 'Doctors',
  charges: 'Charges and payment',
  'expense-categories': 'Expense categories',
  'income-categories': 'Income categories',
  'vendor-categories': 'Vendor categories',
  letterhead: 'Letterhead',
  signatories: 'Signatories',
  tests: 'Tests',
  packages: 'Packages',
  equipment: 'Equipment',
  'outlab-rates': 'Outlab rates',
  labs: 'Labs',
} as const;

export type ScreenId = keyof typeof SCREEN_LABELS;

/** The pages that a user can open with certain permissions. Other rules apply to `home` and `labs`. */
type NeededScreen = Exclude<ScreenId, 'home' | 'labs'>;

/**
 * Users with one of these permissions can change records. So they also see the Flags page, which shows when the server has
 * refused a change to a patient's details.
 */
export const OWN_CHANGES: readonly Permission[] = [
  'patients.write',
  'patient-invoices.manage',
  'patient-payments.manage',
  'lab-test-results.enter',
  'lab-test-results.approve',
  'lab-test-samples.manage',
  'patient-invoices.track',
  'patient-invoice-reports.print',
];

const SETTINGS: readonly Permission[] = ['lab-settings.manage'];

/** The permissions for each page. The user needs at least one of them. */
export const NEEDED: Readonly<Record<NeededScreen, readonly Permission[]>> = {
  worklist: ['work-invoice-list.view', 'lab-test-results.enter'],
  'to-collect': ['lab-test-samples.manage'],
  'by-run': ['lab-test-results.enter'],
  approvals: ['lab-test-results.approve'],
  revised: ['work-invoice-list.view'],
  invoices: ['patient-invoices.track', 'patient-invoice-reports.print', 'patient-invoices.manage', 'patient-payments.manage'],
  'report-handover': ['patient-invoice-reports.print'],
  'discount-approvals': ['patient-invoice-discounts.approve'],
  clients: ['clients.manage'],
  'day-book': ['voucher-entries.manage', 'finance-reports.view'],
  vendors: ['voucher-entries.manage', 'finance-reports.view'],
  'cash-count': ['cash-drawers.count', 'cash-drawers.remove'],
  reports: ['finance-reports.view', 'lab-test-results.approve'],
  patients: DOES_INVOICING,
  flags: [...FLAG_SEERS, ...OWN_CHANGES],
  staff: ['staff.manage'],
  roles: ['staff-roles.manage'],
  'who-can': ['staff-roles.manage'],
  readiness: SETTINGS,
  computers: ['lab-computers.manage'],
  'audit-log': ['audit-log.view'],
  settings: SETTINGS,
  'invoice-setup': SETTINGS,
  doctors: SETTINGS,
  charges: SETTINGS,
  'expense-categories': SETTINGS,
  'income-categories': SETTINGS,
  'vendor-categories': SETTINGS,
  letterhead: SETTINGS,
  signatories: SETTINGS,
  tests: ['catalog-tests.manage', 'catalog-test-reference-rules.edit'],
  packages: ['catalog-tests.manage'],
  equipment: ['catalog-tests.manage', 'lab-settings.manage'],
  'outlab-rates': SETTINGS,
};

/**
 * For these pages, the user needs at least one permission from `NEEDED` and at least one from this list. Otherwise, the page's
 * requests would be refused.
 */
export const ALSO_NEEDED: Readonly<Partial<Record<NeededScreen, readonly Permission[]>>> = {
  'to-collect': ['work-invoice-list.view'],
  'by-run': ['work-invoice-list.view'],
  approvals: ['work-invoice-list.view'],
  'day-book': TEST_COST_READERS,
  vendors: TEST_COST_READERS,
  patients: ['patients.read'],
  'outlab-rates': ['catalog-tests.manage', 'catalog-test-reference-rules.edit'],
};

/** Pages that are left out if the lab releases results automatically. */
export const MANUAL_RELEASE_SCREENS: readonly ScreenId[] = ['approvals', 'revised'];

const BY_HAND: Release = { manualRelease: true };

export function screensFor(permissions: readonly string[], release: Release = BY_HAND): ScreenId[] {
  const others = otherScreensFor(permissions, release.manualRelease);
  return hasHome(homeBlocksFor(permissions, release)) ? ['home', ...others] : others;
}

/** Returns the pages that the user can open, without Home. */
export function otherScreensFor(permissions: readonly string[], manualRelease: boolean): ScreenId[] {
  return (Object.keys(NEEDED) as NeededScreen[]).filter(screen => {
    if (!manualRelease && MANUAL_RELEASE_SCREENS.includes(screen)) return false;
    const also = ALSO_NEEDED[screen];
    return hasAnyPermission(permissions, NEEDED[screen]) && (!also || hasAnyPermission(permissions, also));
  });
}

/**
 * Returns the names of all pages. The letterhead page has a plural name if the lab has the letterhead designer, which allows
 * several letterheads.
 */
export const screenLabels = (letterheadDesigner: boolean): Record<ScreenId, string> =>
  letterheadDesigner ? { ...SCREEN_LABELS, letterhead: 'Letterheads' } : SCREEN_LABELS;

/** Whether the user can make invoices. This includes finding patients, because every invoice starts with one. */
export const makesInvoices = (permissions: readonly string[]): boolean =>
  hasPermission(permissions, 'patient-invoices.manage') && hasPermission(permissions, 'patients.read');

/**
 * Which list the Invoices page shows: the invoices of one day ("day"), or all invoices with the amounts due ("money"). Users who
 * only handle money get "money".
 */
export const invoicesList = (permissions: readonly string[]): 'day' | 'money' =>
  hasAnyPermission(permissions, ['patient-invoices.track', 'patient-invoice-reports.print']) ? 'day' : 'money';
