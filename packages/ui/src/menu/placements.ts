// Defines where each page appears in the menu, and the keywords that find it.
import { hasAnyPermission, hasPermission, type Permission } from '@orvane/domain';
import { makesInvoices, type ScreenId } from './screen-table.ts';

/** The groups in the order of the main menu. */
export const GROUP_ORDER = ['home', 'front-desk', 'lab', 'approve', 'money', 'setup'] as const;

/**
 * Derived from `GROUP_ORDER`, so a new group is added there. `GROUP_LABELS` and `PLACEMENTS` then
 * don't compile until they have a key for it. `LANDING_RULES` is a plain list, so the compiler
 * doesn't ask for a rule there; `setup` has none.
 */
export type GroupId = (typeof GROUP_ORDER)[number];

/**
 * The names that users see. They can differ from the ids: `lab` is shown as "Bench" and `money` as
 * "Finance". Code refers to a group by its id, as in `openEntry('money', 'day-book')`.
 */
export const GROUP_LABELS: Readonly<Record<GroupId, string>> = {
  home: 'Home',
  'front-desk': 'Front desk',
  lab: 'Bench',
  approve: 'Approve',
  money: 'Finance',
  setup: 'Setup',
};

/**
 * A yes/no question about a user's whole list of permissions. Because it takes the list and not a
 * single permission, `not` can wrap any condition, and a function such as `makesInvoices` can be
 * used as a condition directly.
 */
type Condition = (permissions: readonly string[]) => boolean;

/**
 * Builds a condition for one permission. The first call fixes the permission when the module
 * loads; the user's list is passed later. The argument has the type `Permission`, so an unknown
 * name doesn't compile, whereas the user's list consists of plain strings.
 */
const holds =
  (permission: Permission): Condition =>
  permissions =>
    hasPermission(permissions, permission);
/**
 * Reverses a condition. It is used where a page has two possible groups: `revised` is in `lab`
 * under `not(APPROVES)` and in `approve` under `APPROVES`. Exactly one of the two is true for a
 * given user, so the page is neither lost nor listed twice. This works only as long as both
 * entries use the same condition.
 */
const not =
  (condition: Condition): Condition =>
  permissions =>
    !condition(permissions);

/**
 * One of the two permissions is enough. Decides where the cash count page appears: a user with
 * `voucher-entries.manage` finds it in Finance as "Cash", and a user with neither permission finds
 * it in Front desk as "Cash count". It doesn't grant the page itself, which needs one of the
 * `cash-drawers` permissions in `NEEDED`. It is also the landing rule for `money`.
 */
const SEES_MONEY: Condition = permissions => hasAnyPermission(permissions, ['finance-reports.view', 'voucher-entries.manage']);
/**
 * Decides whether the Revised page appears in Approve or in Bench, and is the landing rule for
 * `approve`. `NEEDED` asks only for `work-invoice-list.view` for that page, so users who can't
 * approve may open it too and need the entry in Bench.
 */
const APPROVES = holds('lab-test-results.approve');
/**
 * Decides the group and the name of the `reports` page. `NEEDED` accepts `finance-reports.view` or
 * `lab-test-results.approve` for it. A user with only the second gets "Turnaround" in Approve; a
 * user with both gets "Reports" in Finance. This is narrower than `SEES_MONEY`, because
 * `voucher-entries.manage` alone isn't enough.
 */
const READS_FINANCE = holds('finance-reports.view');

/** Words by which the search box finds the cash count page, which also shows mismatches and cash taken out. */
const CASH_WORDS = ['Cash mismatches', 'Mismatches', 'Cash taken out', 'Take cash out'];

/**
 * Search words for the `clients` and `vendors` entries in Finance, in the singular and the plural.
 */
const OLD_NAMES = { clients: ['Client', 'Clients'], vendors: ['Vendor', 'Vendors'] };

/** Additional words by which users can find the menu entries of Setup, such as "Signature" for "Signatories". */
const KEYWORDS = {
  invoicing: ['Invoicing', 'Invoicing setup', 'Channels', 'Service charge', 'Home collection'],
  expense: ['Expense setup', 'Expense categories', 'Categories', 'Money lists'],
  income: ['Income categories'],
  vendorCategories: ['Vendor categories', 'Vendor types'],
  signatories: ['Signatories', 'Report setup', 'Departments', 'Who signs', 'Signature'],
  letterheads: ['Letterhead', 'Letterheads', 'Header', 'Footer', 'Report design'],
  general: [
    'General',
    'Info',
    'Lab',
    'Lab name',
    'Address',
    'Phone',
    'Email',
    'Registration number',
    'Logo',
    'Computers',
    'Calendar',
    'Turnaround',
    'Lock',
    'Time zone',
    'Release',
    'Approval mode',
    'Automatic release',
    'Manual release',
  ],
  staff: ['Staff & roles', 'Staff and roles', 'People', 'PIN', 'Login', 'Password', 'Title', 'Job title'],
  computers: ['Lab computers', 'Counter', 'Activation'],
  catalog: ['Tests & packages', 'Tests and packages', 'Tests', 'Parameters', 'Updates', 'Reference rules', 'Ranges', 'Methods'],
  equipment: ['Equipment', 'Equipment and outlabs', 'Machine', 'Tool', 'Analyser', 'Warranty', 'Supplier'],
  audit: ['Audit', 'History'],
  company: ['Labs', 'Company admins', 'Company', 'New lab'],
};

/**
 * One entry of the menu. A page may be in several placements, but then their `when` conditions
 * must exclude each other, or a user would see the page twice.
 */
export interface Placement {
  /**
   * Unique within its group only: `cash` and `revised` each occur in two groups, which is why
   * `openEntry` takes the group as well. It isn't a `ScreenId` either: the entry `collect` opens
   * the page `to-collect`.
   */
  id: string;
  /**
   * The text of the menu entry, which can differ from the page's name in `SCREEN_LABELS`: the
   * `worklist` page is called "Worklist" there, but "Enter results" here.
   */
  label: string;
  /** The pages that the menu entry opens. If there are several, they are shown as tabs. */
  screens: readonly [ScreenId, ...ScreenId[]];
  /** The heading in Setup under which the entry appears. */
  section?: string;
  /**
   * Restricts the entry to some users. In `PLACEMENTS`, it is set only on entries whose page also
   * has a place in another group. The permissions for opening a page belong in `NEEDED`, not here.
   */
  when?: Condition;
  /** More words that find the entry in the search. */
  keywords?: readonly string[];
}

/** The entries of each menu group, from top to bottom. Some pages are in a different group for some users. */
export const PLACEMENTS: Readonly<Record<GroupId, readonly Placement[]>> = {
  home: [{ id: 'overview', label: 'Overview', screens: ['home'], keywords: ['Home'] }],
  'front-desk': [
    { id: 'invoices', label: 'Invoices', screens: ['invoices'], keywords: ['New invoice'] },
    { id: 'patients', label: 'Patients', screens: ['patients'] },
    {
      id: 'handover',
      label: 'Reports',
      screens: ['report-handover'],
      keywords: ['Hand over', 'Handover', 'Print report', 'Send report'],
    },
    { id: 'approvals', label: 'Discounts', screens: ['discount-approvals'], keywords: ['Discount approvals'] },
    { id: 'cash', label: 'Cash count', screens: ['cash-count'], when: not(SEES_MONEY), keywords: CASH_WORDS },
  ],
  lab: [
    { id: 'collect', label: 'To collect', screens: ['to-collect'], keywords: ['Collection', 'Collect samples', 'Samples'] },
    {
      id: 'worklist',
      label: 'Enter results',
      screens: ['worklist'],
      keywords: ['Worklist', 'Late', "Today's invoices", 'Day book', 'Results'],
    },
    { id: 'by-run', label: 'By run', screens: ['by-run'], keywords: ['Run', 'Enter by run', 'Analyser', 'Machine'] },
    { id: 'revised', label: 'Revised', screens: ['revised'], when: not(APPROVES) },
  ],
  approve: [
    { id: 'lab-approvals', label: 'Waiting', screens: ['approvals'], keywords: ['Approvals', 'Approve results'] },
    { id: 'revised', label: 'Revised', screens: ['revised'], when: APPROVES },
    { id: 'turnaround', label: 'Turnaround', screens: ['reports'], when: not(READS_FINANCE) },
  ],
  money: [
    { id: 'day-book', label: 'Day book', screens: ['day-book'], keywords: ['Expenses', 'Expenses & income', 'Income'] },
    { id: 'cash', label: 'Cash', screens: ['cash-count'], when: SEES_MONEY, keywords: ['Cash count', ...CASH_WORDS] },
    { id: 'clients', label: 'Clients', screens: ['clients'], keywords: OLD_NAMES.clients },
    { id: 'vendors', label: 'Vendors', screens: ['vendors'], keywords: OLD_NAMES.vendors },
    { id: 'reports', label: 'Reports', screens: ['reports'], when: READS_FINANCE, keywords: ['Outstanding', 'Owed by age'] },
  ],
  setup: [
    ...section('Staff', [
      { id: 'staff-roles', label: 'Staff', screens: ['staff'], keywords: KEYWORDS.staff },
      { id: 'roles', label: 'Roles', screens: ['roles'], keywords: ['Roles', 'Permissions', 'Discount limit', 'Refund limit'] },
      { id: 'who-can', label: 'Who can', screens: ['who-can'], keywords: ['Who can', 'Access', 'Who has', 'Permissions'] },
    ]),
    ...section('Tests', [
      { id: 'catalog', label: 'Tests', screens: ['tests'], keywords: KEYWORDS.catalog },
      { id: 'packages', label: 'Packages', screens: ['packages'], keywords: ['Packages', 'Health checks', 'Panels'] },
      { id: 'equipment', label: 'Equipment', screens: ['equipment'], keywords: KEYWORDS.equipment },
      {
        id: 'outlab-rates',
        label: 'Outlab rates',
        screens: ['outlab-rates'],
        keywords: ['Outlabs', 'Outlab rates', 'They charge', 'Send-outs'],
      },
      { id: 'signatories', label: 'Signatories', screens: ['signatories'], keywords: KEYWORDS.signatories },
    ]),
    ...section('Billing', [
      { id: 'invoicing', label: 'Channels', screens: ['invoice-setup'], keywords: KEYWORDS.invoicing },
      { id: 'doctors', label: 'Doctors', screens: ['doctors'], keywords: ['Doctors', 'Referring doctors', 'Referred by'] },
      {
        id: 'charges',
        label: 'Charges and payment',
        screens: ['charges'],
        keywords: ['Payment modes', 'Tax rate', 'GST', 'Tax', 'UPI', 'Card', 'Tags', 'Discount reasons'],
      },
    ]),
    ...section('Finance', [
      { id: 'expense-categories', label: 'Expense categories', screens: ['expense-categories'], keywords: KEYWORDS.expense },
      { id: 'income-categories', label: 'Income categories', screens: ['income-categories'], keywords: KEYWORDS.income },
      {
        id: 'vendor-categories',
        label: 'Vendor categories',
        screens: ['vendor-categories'],
        keywords: KEYWORDS.vendorCategories,
      },
    ]),
    ...section('This lab', [
      { id: 'general', label: 'Lab settings', screens: ['settings'], keywords: KEYWORDS.general },
      { id: 'letterheads', label: 'Letterheads', screens: ['letterhead'], keywords: KEYWORDS.letterheads },
      { id: 'computers', label: 'Computers', screens: ['computers'], keywords: KEYWORDS.computers },
      { id: 'audit', label: 'Audit log', screens: ['audit-log'], keywords: KEYWORDS.audit },
      {
        id: 'readiness',
        label: 'Getting ready',
        screens: ['readiness'],
        keywords: ['Getting ready', 'Checklist', 'New lab', 'Ready'],
      },
    ]),
    ...section('Labs', [{ id: 'company', label: 'Labs', screens: ['labs'], keywords: KEYWORDS.company }]),
  ],
};

/**
 * Puts one heading on several entries and returns them as a flat list, so that `setup` has the
 * same shape as the other groups. The order of the calls is the order of the headings. This must
 * stay a function declaration: `PLACEMENTS` calls it further up while the module loads, and a
 * `const` would not be initialised yet at that point.
 */
function section(name: string, placements: readonly Placement[]): Placement[] {
  // Copies each entry instead of changing it. `section` comes after the spread, so `name` wins
  // over a section that an entry already has.
  return placements.map(placement => ({ ...placement, section: name }));
}

/**
 * Decides which menu group opens after login: the first one that the user's menu contains and whose condition is true. If the
 * menu contains `home`, this is always `home`.
 */
export const LANDING_RULES: readonly { group: GroupId; when: Condition }[] = [
  { group: 'home', when: () => true },
  { group: 'front-desk', when: makesInvoices },
  { group: 'lab', when: permissions => hasAnyPermission(permissions, ['work-invoice-list.view', 'lab-test-results.enter']) },
  { group: 'approve', when: APPROVES },
  { group: 'money', when: SEES_MONEY },
];
