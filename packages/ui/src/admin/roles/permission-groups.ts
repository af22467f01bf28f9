// The text shown for each permission, grouped by the menu area in which the permission is used.
import type { Permission } from '@orvane/domain';

/**
 * The key must be a Permission, so a misspelled key doesn't compile. A permission that is missing
 * from the table does compile, and only the test that compares LABELS with ALL_PERMISSIONS notices
 * it.
 */
type PermissionEntry = readonly [key: Permission, label: string, note?: string];

type PermissionGroup = {
  /**
   * Also the React key of the group in the role form, so no two groups may share a title.
   */
  title: string;
  /** A note under the whole group, with information about several of its permissions. */
  note?: string;
  /**
   * Shown in this order both in the role form and in the list of who has each permission; neither
   * of them sorts the entries.
   */
  permissions: readonly PermissionEntry[];
};

/**
 * The table behind the boxes of the role form, the lines that tell who has a permission, and
 * LABELS. Put a new permission in exactly one group: without an entry it gets no box and is shown
 * by its key, and with two it would be listed twice. Searches match the labels but not the notes
 * or group titles, so rewording a label also changes what they find.
 */
export const PERMISSION_GROUPS: readonly PermissionGroup[] = [
  {
    title: 'Front desk',
    permissions: [
      ['patients.read', 'See patients'],
      ['patients.write', 'Register and edit patients'],
      [
        'patient-invoices.manage',
        'Make and change invoices',
        'An invoice starts by finding the patient, so it needs the right to see patients too',
      ],
      ['patient-invoices.track', 'Take and change orders'],
      ['patient-payments.manage', 'Take payments and refunds', 'Refunds up to the role’s refund limit'],
      ['patient-invoice-discounts.approve', 'Approve discounts above limits', 'Front desk › Discounts'],
      ['patient-invoice-reports.print', 'Print reports', 'Print, send and hand over reports on Front desk › Reports'],
    ],
  },
  {
    title: 'Bench',
    permissions: [
      ['work-invoice-list.view', 'See the worklist', 'Collecting, entering and approving need it too'],
      ['lab-test-samples.manage', 'Collect and track samples'],
      ['lab-test-results.enter', 'Enter results'],
      ['lab-test-sources.change', 'Change where tests run', 'What a place charges shows only to those who see test costs'],
    ],
  },
  {
    title: 'Approve',
    permissions: [['lab-test-results.approve', 'Approve results', 'Needs See the worklist too']],
  },
  {
    title: 'Finance',
    note: 'See test costs is not a box of its own: whoever has Record expenses and income, or Change settings, sees what each test costs where it runs, the outlab statement, the price and cost report and what equipment cost.',
    permissions: [
      ['finance-reports.view', 'See sales figures'],
      ['voucher-entries.manage', 'Record expenses and income, and see the finance reports', 'Also sees test costs'],
      [
        'finance-months.close',
        'Close months',
        'Freezes a finished month’s figures for good; a closed month is never reopened, and entries that arrive late are shown apart',
      ],
      ['clients.manage', 'See client balances and record client payments'],
      ['cash-drawers.count', 'Count the cash drawer'],
      ['cash-drawers.remove', 'Take cash out of the drawer'],
    ],
  },
  {
    title: 'Setup',
    permissions: [
      ['catalog-tests.manage', 'Manage the test catalogue', 'Tests, packages and equipment'],
      ['catalog-test-reference-rules.edit', 'Edit reference rules', 'Saved rules flag results at once'],
      ['staff.manage', 'Manage staff and logins'],
      ['staff-roles.manage', 'Manage roles'],
      ['lab-computers.manage', 'Manage computers'],
      ['lab-settings.manage', 'Change settings', 'Also sees test costs'],
      ['audit-log.view', 'See the audit log'],
    ],
  },
  {
    title: 'Flags',
    permissions: [['sync-conflicts.resolve', 'Resolve anyone’s conflicting changes']],
  },
];

/**
 * Flattens the groups into one lookup, built once when the module loads. The keys are widened to
 * string so that a key unknown to this table can be looked up too: 'robots.steer' gives undefined,
 * and permissionLabel then returns the key itself.
 */
export const LABELS: ReadonlyMap<string, string> = new Map(
  PERMISSION_GROUPS.flatMap(({ permissions }) => permissions.map(([key, label]) => [key, label] as const)),
);

/**
 * Returns the label of a permission. If a newer server sends a permission that isn't listed here, its key is returned instead.
 */
export const permissionLabel = (permission: string): string => LABELS.get(permission) ?? permission;
