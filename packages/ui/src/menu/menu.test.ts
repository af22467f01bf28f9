/*
 * Checks the whole menu as text, from permissions through `navFor` to groups, entries and the
 * group that opens first. The demo lab's staff show realistic mixes of permissions, and short
 * permission lists isolate single rules, such as where Flags goes. Further tests cover automatic
 * release, unavailable pages, the start buttons on Home, and the search over menu entries.
 */
import { ALL_PERMISSIONS } from '@orvane/domain';
import { expect, test } from 'vitest';
import { demoPeople, demoRoles } from '../../../../dev/lab-server/src/demo/staff.ts';
import { permissionsOf } from '../../../../dev/lab-server/src/people.ts';
import { entryMatches, matchedTab } from './entry-search.ts';
import { homeBlocksFor } from './home-blocks.ts';
import { FLAGS, type Menu, navFor } from './menu.ts';
import { PLACEMENTS } from './placements.ts';
import { SCREEN_LABELS } from './screen-table.ts';

/** Writes the menu as text. The group that opens first is marked with a star: "*Home: Overview". */
const read = ({ groups, landing }: Menu) =>
  groups.map(({ id, label, entries }) => `${id === landing ? '*' : ''}${label}: ${entries.map(entry => entry.label).join(', ')}`);

const LAB = { id: 'lab', name: 'Demo lab' };
/**
 * Leaves out Revised and Flags, because their group depends on the user: a technician has both in
 * Bench, while a pathologist has Revised under Approve.
 */
const BENCH = 'Bench: To collect, Enter results, By run';
const SETUP =
  'Setup: Staff, Roles, Who can, Tests, Packages, Equipment, Outlab rates, Signatories, Channels, Doctors, Charges and payment, ' +
  'Expense categories, Income categories, Vendor categories, Lab settings, Letterheads, Computers, Audit log, Getting ready';

const TECHNICIAN = ['*Home: Overview', `${BENCH}, Revised, Flags`];
/**
 * Flags stands in Bench although Front desk comes earlier. Plain group order would have given
 * Front desk, so this shows that a matching landing rule goes first.
 */
const PATHOLOGIST = [
  '*Home: Overview',
  'Front desk: Invoices, Reports',
  `${BENCH}, Flags`,
  'Approve: Waiting, Revised, Turnaround',
  'Setup: Tests, Packages, Equipment',
];

test.each([
  [
    'anjali',
    [
      '*Home: Overview',
      'Front desk: Invoices, Patients, Reports, Discounts, Flags',
      BENCH,
      'Approve: Waiting, Revised',
      'Finance: Day book, Cash, Clients, Vendors, Reports',
      `${SETUP}, Labs`,
    ],
  ],
  ['rekha', PATHOLOGIST],
  ['tobin', PATHOLOGIST],
  ['faiz', TECHNICIAN],
  ['lekha', TECHNICIAN],
  ['jomon', ['*Bench: To collect, Enter results, Revised, Flags']],
  ['meera', ['*Home: Overview', 'Front desk: Invoices, Patients, Reports, Cash count, Flags', 'Bench: Enter results, Revised']],
  [
    'suresh',
    [
      '*Home: Overview',
      'Front desk: Invoices, Patients, Reports, Flags',
      'Bench: Enter results, Revised',
      'Finance: Day book, Cash, Clients, Vendors, Reports',
    ],
  ],
])('the menu of %s in the demo lab', (username, menu) => {
  // Staff without a login are passed over. A misspelt or removed username stops the test with a
  // clear message instead of comparing the wrong menu.
  const person = demoPeople(LAB.id).find(({ login }) => login?.username === username);
  if (!person) throw new Error(`The demo lab has no ${username}.`);
  const permissions = permissionsOf({ lab: LAB, roles: demoRoles }, person);
  // Passing `undefined` twice selects the defaults: every page is available, and results need
  // approval by a person. `companyAdmin` is separate from the permissions and adds the Labs page.
  expect(read(navFor(permissions, undefined, undefined, person.companyAdmin))).toEqual(menu);
});

// Flags goes to Home only when no other group has an entry, as with `sync-conflicts.resolve`. Home
// then opens first, because `navFor` works out the landing group after adding Flags. With
// `finance-reports.view`, Home opens first but Flags still goes to Finance. The last two rows show
// that a permission may give no page at all, and that an unknown one is ignored.
test.each([
  ['lab-test-samples.manage', ['*Home: Flags']],
  ['patient-invoices.manage', ['*Home: Overview', 'Front desk: Invoices, Flags']],
  ['patients.write patients.read', ['*Home: Flags']],
  ['cash-drawers.count', ['*Front desk: Cash count, Flags']],
  ['cash-drawers.count voucher-entries.manage', ['*Finance: Day book, Cash, Vendors, Flags']],
  ['voucher-entries.manage', ['*Finance: Day book, Vendors, Flags']],
  ['finance-reports.view', ['*Home: Overview', 'Finance: Reports, Flags']],
  ['lab-test-results.approve', ['*Approve: Turnaround, Flags']],
  ['staff.manage', ['*Setup: Staff']],
  [
    'lab-settings.manage',
    [
      '*Setup: Equipment, Signatories, Channels, Doctors, Charges and payment, Expense categories, Income categories, ' +
        'Vendor categories, Lab settings, Letterheads, Getting ready',
    ],
  ],
  ['sync-conflicts.resolve', ['*Home: Flags']],
  ['patients.read', []],
  ['a-right.of-tomorrow', []],
])('the menu of a user whose only permission is %s', (permissions, menu) => {
  expect(read(navFor(permissions.split(' ')))).toEqual(menu);
});

test('flags have a heading of their own in most groups, but none in Home', () => {
  const flagsOf = (permission: string) =>
    navFor([permission])
      .groups.flatMap(({ entries }) => entries)
      .find(({ id }) => id === 'flags');
  expect(flagsOf('cash-drawers.count')?.section).toBe('Needs your attention');
  // Matching the whole entry also proves that Flags is there. Reading `?.section` would give
  // undefined for a missing entry too, and the test would pass.
  expect(flagsOf('sync-conflicts.resolve')).toMatchObject({ section: undefined });
});

test('a lab that releases results automatically has no page for approving them', () => {
  const approver = ['lab-test-results.approve', 'work-invoice-list.view'];
  expect(read(navFor(approver))).toEqual([
    '*Home: Overview',
    'Bench: Enter results, Flags',
    'Approve: Waiting, Revised, Turnaround',
  ]);
  // With automatic release, `homeBlocksFor` no longer lists results that wait for approval.
  // Overview disappears along with Waiting and Revised, so the menu opens at Bench. Turnaround
  // stays, which keeps the Approve group.
  expect(read(navFor(approver, undefined, { manualRelease: false }))).toEqual([
    '*Bench: Enter results, Flags',
    'Approve: Turnaround',
  ]);
});

test('a page that isn’t available is left out of the menu', () => {
  // `navFor` drops unavailable pages before it places anything, so Invoices, Overview and Flags go
  // as well, and the only group left becomes the landing group.
  const menu = navFor(['patients.read', 'patient-invoices.manage'], screen => screen === 'patients');
  expect(read(menu)).toEqual(['*Front desk: Patients']);
});

test('Home offers to register a patient only if the user also has the Patients page', () => {
  const start = (permissions: string) => homeBlocksFor(permissions.split(' '), { manualRelease: true }).start;
  // Null means that neither button is offered. Reading and writing patients isn't enough:
  // `newPatient` also needs one of the permissions in `DOES_INVOICING`.
  expect(start('patients.read patients.write')).toBe(null);
  expect(start('patients.read patients.write patient-payments.manage')).toEqual({ newPatientInvoice: false, newPatient: true });
});

test('every page has a place in the menu', () => {
  const placed = Object.values(PLACEMENTS).flatMap(entries => entries.flatMap(({ screens }) => screens));
  // Flags is added by hand because `navFor` places it, not `PLACEMENTS`. Comparing sets fails both
  // for a page without a place and for a placed page without a label, but lets a page stand in
  // several entries.
  expect(new Set([...placed, FLAGS])).toEqual(new Set(Object.keys(SCREEN_LABELS)));
});

// The last column is the page that `matchedTab` names. "worklist" is found in a page's name, so
// that page is returned. "enter r" is already in the entry's own name, so none is. "GST" and
// "ranges" match only keywords, which find the entry but name no page. Spaces alone find nothing.
test.each([
  ['worklist', ['Enter results'], 'worklist'],
  [' GST ', ['Charges and payment'], undefined],
  ['cash taken out', ['Cash'], undefined],
  ['ranges', ['Tests'], undefined],
  ['enter r', ['Enter results'], undefined],
  ['home', ['Overview', 'Channels'], undefined],
  ['  ', [], undefined],
])('typing "%s" finds the menu entries %j', (typed, labels, tab) => {
  const entries = navFor(ALL_PERMISSIONS).groups.flatMap(group => group.entries);
  const found = entries.filter(entry => entryMatches(entry, typed));
  expect(found.map(({ label }) => label)).toEqual(labels);
  // Only the first entry found is checked for its page. If nothing was found, the left side is
  // undefined, as the blank row expects.
  expect(found[0] && matchedTab(found[0], typed)).toBe(tab);
});
