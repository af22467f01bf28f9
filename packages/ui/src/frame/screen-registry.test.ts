/*
 * Pins down which pages, page props, Home parts and invoice actions a permission switches on, by
 * comparing tables written by hand with what the program works out. Sessions are made up from a
 * list of permissions, and pages are drawn as elements whose props are read without rendering. One
 * test takes the permissions singly, another takes them in pairs and keeps what neither gives
 * alone. The remaining tests look at values that a list of names can't show, and at sessions of
 * company administrators or of users at another lab.
 */
import type { SessionState } from '@orvane/contracts';
import { ALL_PERMISSIONS, LOGGED_OUT, type Permission } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { isValidElement } from 'react';
import { expect, test } from 'vitest';
import { powersOf } from '../laboratory/work-item/work-item-powers.ts';
import { homeBlocksFor } from '../menu/home-blocks.ts';
import { type ScreenId, screensFor } from '../menu/screen-table.ts';
import type { ShellLink } from '../menu/shell-link.ts';
import { createScreens } from './screen-registry.tsx';

/**
 * Nothing is rendered here, so an empty bridge is enough as long as drawing a page just passes it
 * on.
 */
const api = {} as Bridge;

/**
 * `state` overrides fields of a logged-out session. `manualRelease` is true here and in
 * `switchedOn`, because `homeBlocksFor` leaves out 'result' without it.
 */
function sessionOf(permissions: readonly string[], state: Partial<SessionState> = {}) {
  const user = { staffId: 'me', name: 'Meera', permissions: [...permissions], pinSet: true, offline: false };
  const readSessionAgain = async () => {};
  const screens = createScreens({
    api,
    user,
    loggedInOffline: false,
    state: { ...LOGGED_OUT, ...state },
    manualRelease: true,
    readSessionAgain,
  });
  /** Returns the props that the page gets. */
  function given(id: ScreenId) {
    // A page that the session lacks gives undefined here, which is no element, so its props come
    // out as an empty object.
    const drawn = screens[id]?.({} as ShellLink);
    return isValidElement<Record<string, unknown>>(drawn) ? drawn.props : {};
  }
  return { screens, given };
}

/** What a permission enables: pages, props of pages, parts of Home, and actions on an invoice in the lab. */
type SwitchedOn = { screens?: string; handed?: string; home?: string; invoice?: string };

/**
 * The `Record` type demands a row for each permission, even an empty one. A row can hand props to
 * a page that it doesn't open: `finance-reports.view` gives `cash-count.canSeeStatement` without
 * `cash-count` among its screens, because the registry draws pages that the user's menu leaves
 * out.
 */
const ALONE: Record<Permission, SwitchedOn> = {
  'patients.read': {},
  'patients.write': { screens: 'flags', handed: 'flags.canApplyMine patients.canWrite' },
  'patient-invoices.manage': {
    screens: 'home invoices flags',
    handed: 'invoices.documents',
    home: 'mine flags',
    invoice: 'canCancel opensMoney documents readsMoneySetup seesMoney',
  },
  'patient-invoices.track': { screens: 'invoices flags', home: 'flags', invoice: 'seesMoney stopOrReopen' },
  'patient-payments.manage': {
    screens: 'home invoices flags',
    home: 'toCollect mine',
    invoice: 'canPay takesPayments opensMoney readsMoneySetup seesMoney',
  },
  'patient-invoice-discounts.approve': { screens: 'home discount-approvals', home: 'discount' },
  'patient-invoice-reports.print': {
    screens: 'home invoices report-handover flags',
    handed: 'invoices.documents',
    home: 'readyToPrint mine',
    invoice: 'prints documents seesMoney',
  },
  'work-invoice-list.view': { screens: 'worklist revised flags', home: 'flags', invoice: 'seesWork' },
  'lab-test-samples.manage': { screens: 'flags', invoice: 'collects stopOrReopen sloBreachReason' },
  'lab-test-results.enter': { screens: 'home worklist flags', home: 'mine flags', invoice: 'sloBreachReason' },
  'lab-test-sources.change': { invoice: 'changesSources changeSource' },
  'lab-test-results.approve': { screens: 'reports flags', home: 'flags', invoice: 'stopOrReopen chooseChain' },
  'finance-reports.view': {
    screens: 'home reports flags',
    handed: 'invoices.summary cash-count.canSeeStatement reports.salesView',
    home: 'lab flags',
  },
  'voucher-entries.manage': {
    screens: 'day-book vendors flags',
    handed:
      'day-book.canRecord vendors.canRecord vendors.canEdit ' +
      'vendors.seesCosts reports.costsView tests.seesCosts packages.seesCosts equipment.seesCosts',
    home: 'flags',
  },
  'finance-months.close': { handed: 'day-book.canCloseMonth' },
  'clients.manage': { screens: 'clients', handed: 'reports.clientsView' },
  'cash-drawers.count': {
    screens: 'cash-count flags',
    handed: 'invoices.summary cash-count.canCount cash-count.canSeeStatement',
    home: 'flags',
  },
  'cash-drawers.remove': { screens: 'home cash-count', handed: 'cash-count.canRemove', home: 'cash' },
  'catalog-tests.manage': {
    screens: 'home tests packages equipment',
    handed: 'tests.canEditTests equipment.canEditTests',
    home: 'catalog',
  },
  'catalog-test-reference-rules.edit': { screens: 'tests', handed: 'tests.canEditRules' },
  'staff.manage': { screens: 'staff' },
  'staff-roles.manage': { screens: 'roles who-can' },
  'lab-computers.manage': { screens: 'computers' },
  'lab-settings.manage': {
    screens:
      'readiness settings invoice-setup doctors charges expense-categories income-categories vendor-categories ' +
      'letterhead signatories equipment',
    handed:
      'clients.canSetOpening tests.makesVendors equipment.makesVendors ' +
      'vendors.seesCosts reports.costsView tests.seesCosts packages.seesCosts equipment.seesCosts',
  },
  'audit-log.view': {
    screens: 'audit-log',
    handed: 'tests.audit packages.audit equipment.audit doctors.audit staff.seesHistory roles.seesHistory',
  },
  'sync-conflicts.resolve': { screens: 'flags', home: 'flags' },
};

/** What two permissions enable together, but neither alone. */
const TOGETHER: Record<string, SwitchedOn> = {
  'patients.read patients.write': { invoice: 'editsPatients' },
  'patients.read patient-invoices.manage': { screens: 'patients', handed: 'patients.canInvoice', home: 'newPatientInvoice' },
  'patients.read patient-payments.manage': { screens: 'patients' },
  'patient-invoices.track voucher-entries.manage': { invoice: 'readsMoneySetup' },
  'work-invoice-list.view lab-test-samples.manage': { screens: 'to-collect' },
  'work-invoice-list.view lab-test-results.enter': { screens: 'by-run', home: 'toTest sentBack', invoice: 'enters' },
  'work-invoice-list.view lab-test-results.approve': { screens: 'home approvals', home: 'result', invoice: 'revises' },
  'finance-reports.view voucher-entries.manage': { handed: 'day-book.seesSales' },
  'finance-reports.view lab-settings.manage': { screens: 'day-book vendors', handed: 'day-book.seesSales' },
  'voucher-entries.manage lab-settings.manage': { handed: 'vendors.canOpen' },
  'catalog-tests.manage lab-settings.manage': { screens: 'outlab-rates' },
  'catalog-test-reference-rules.edit lab-settings.manage': { screens: 'outlab-rates' },
};

/**
 * The baseline for `handed`: what a page gets without any permission is not credited to one.
 */
const NOBODY = sessionOf([]);

/**
 * Takes strictly true values, so null, strings and nested objects are skipped; callers must spread
 * nested switches or add them by hand.
 */
const namesOn = (switches: object): string[] => Object.entries(switches).flatMap(([name, isOn]) => (isOn === true ? [name] : []));

function switchedOn(...permissions: Permission[]): Record<keyof SwitchedOn, string[]> {
  const { screens, given } = sessionOf(permissions);
  // These three are a list, an object or null, and a word or null, so `namesOn` would miss them.
  // Spreading a null `start` adds nothing.
  const { waiting, start, numbers, ...blocks } = homeBlocksFor(permissions, { manualRelease: true });
  const { linePowers, money, ...powers } = powersOf(permissions);
  return {
    screens: screensFor(permissions),
    handed: (Object.keys(screens) as ScreenId[]).flatMap(id => {
      const withNone = NOBODY.given(id);
      // Compares truthiness, not values: `api` is set for nobody too and drops out, while
      // `invoices.summary` appears once a permission supplies it. A prop that is truthy both times
      // but differs goes unnoticed.
      const handed = Object.entries(given(id)).filter(([name, value]) => value && !withNone[name]);
      return handed.map(([name]) => `${id}.${name}`);
    }),
    home: [...waiting, ...namesOn({ ...start, ...blocks }), ...(numbers ? [numbers] : [])],
    invoice: namesOn({ ...powers, ...linePowers, ...money }),
  };
}

const PARTS = ['screens', 'handed', 'home', 'invoice'] as const;

/** Joins the names in alphabetical order, as in the tables above. */
const inWords = (names: readonly string[] = []) => names.toSorted().join(' ');
/**
 * A part left out of a row becomes an empty string, the same as a part that switches on nothing.
 */
const rowInWords = (row: SwitchedOn) => PARTS.map(part => inWords(row[part]?.split(' ')));

test.each(ALL_PERMISSIONS)('%s enables exactly the listed pages and actions', right => {
  const on = switchedOn(right);
  expect(PARTS.map(part => inWords(on[part]))).toEqual(rowInWords(ALONE[right]));
});

test('two permissions together only enable more if something needs both of them', () => {
  const alone = new Map(ALL_PERMISSIONS.map(right => [right, switchedOn(right)]));
  // Takes each pair once, in the order of `ALL_PERMISSIONS`: a, b and c give ab, ac and bc.
  const pairs = ALL_PERMISSIONS.flatMap((one, at) => ALL_PERMISSIONS.slice(at + 1).map(other => [one, other] as const));
  const added = pairs.flatMap(pair => {
    const both = switchedOn(...pair);
    // With `patients.read` and `patient-invoices.manage`, the screens home, invoices and flags
    // come from the second alone, so just 'patients' is new. Names that a pair loses don't count,
    // such as 'mine' when `finance-reports.view` turns it into 'lab'. Home's `newPatient` needs
    // three permissions, so no pair shows it.
    const isNew = (part: keyof SwitchedOn) => (name: string) => !pair.some(right => alone.get(right)?.[part].includes(name));
    const words = PARTS.map(part => inWords(both[part].filter(isNew(part))));
    return words.some(Boolean) ? [[pair.join(' '), words] as const] : [];
  });
  // Arrays are compared in order, so the rows of `TOGETHER`, and the two names in each key, must
  // follow `ALL_PERMISSIONS`.
  expect(added).toEqual(Object.entries(TOGETHER).map(([pair, row]) => [pair, rowInWords(row)]));
});

test('the summary on the invoices page covers the whole lab for users who may read its reports', () => {
  // The table shows merely that a summary exists, so this calls it and reads the card's prop. It
  // would also give false without a summary, but `ALONE` already requires one for
  // `cash-drawers.count`.
  const labWide = (right: Permission) => {
    const { summary } = sessionOf([right]).given('invoices');
    const card = typeof summary === 'function' && summary('2026-11-08');
    return isValidElement<{ labWide: boolean }>(card) && card.props.labWide;
  };
  expect([labWide('cash-drawers.count'), labWide('finance-reports.view')]).toEqual([false, true]);
});

test('only company administrators get the labs page, and the outlab rates page gets no unneeded props', () => {
  const all = sessionOf(ALL_PERMISSIONS);
  // The labs page hangs on `companyAdmin` in the session: all permissions together don't bring it,
  // and an administrator without any permission has it.
  expect([all.screens.labs, sessionOf([], { companyAdmin: true }).screens.labs]).toEqual([undefined, expect.any(Function)]);
  // Lists the keys exactly and in order, so an added prop fails even if its value is undefined.
  expect(Object.keys(all.given('outlab-rates'))).toEqual(['api', 'loggedInOffline']);
});

test('at another lab, the day book is the only one of this computer’s own pages that stays', () => {
  // Both ids are set and differ, which is what `isAway` asks for.
  const { screens, given } = sessionOf(ALL_PERMISSIONS, { homeLabId: 'kayal', actingLabId: 'hills' });
  // With 'cash-count' and 'patients' below, these are the `LOCAL_SCREENS` except the day book. A
  // page added there needs adding here to be covered.
  const own: ScreenId[] = ['home', 'to-collect', 'worklist', 'by-run', 'approvals', 'revised', 'invoices', 'report-handover'];
  // 'flags' and 'clients' must survive, which shows that the filter doesn't simply remove
  // everything. `in` looks for the key itself, which `shownWhere` deletes.
  expect([...own, 'cash-count', 'patients', 'flags', 'clients'].filter(id => id in screens)).toEqual(['flags', 'clients']);
  expect((['day-book', 'clients', 'flags'] as const).map(id => given(id).away)).toEqual([true, true, true]);
  // Entries for vendors would be recorded in this computer's own lab, so they are disabled here.
  expect(given('vendors')).toMatchObject({ canRecord: false, canOpen: false, canEdit: true });
  // Every page here loads its data from the lab's server, so it must know whether the user logged in offline.
  expect((Object.keys(screens) as ScreenId[]).filter(id => !('loggedInOffline' in given(id)))).toEqual([]);
});
