// The finance reports: their names, which users can open them, and their explanations.
import type { GroupId } from '../../menu/placements.ts';

/**
 * The order here is the order of the list, and the first name is the report that opens by default.
 * "as const" keeps the exact names as types, from which the type of all report names is built.
 */
export const SALES_TABS = ['Collection statement', 'Sales', 'Discounts and refunds', 'Turnaround'] as const;
/**
 * What remains for a user without the right to read sales. It must not be empty, because each user
 * needs one report to open.
 */
export const TURNAROUND_ONLY = ['Turnaround'] as const;
/**
 * These names are more than labels. They also serve as the values that identify a report and as
 * the keys of the explanations below, so a renamed constant needs its key renamed too, or the code
 * doesn't compile.
 */
export const COSTS_TAB = 'Price and cost';
export const OUTLAB_TAB = 'Outlab costs';
export const PAID_OUT_TAB = 'Money paid out';
export const OWED_TAB = 'Clients owed by age';

/**
 * A name added here needs an entry in the explanations, which the compiler checks. It does not
 * check that the name is also offered to some user; that happens in the function below.
 */
export type ReportName =
  (typeof SALES_TABS)[number] | typeof COSTS_TAB | typeof OUTLAB_TAB | typeof PAID_OUT_TAB | typeof OWED_TAB;

/**
 * The last two rights are optional, and a missing one counts as not granted.
 */
export interface ReportRights {
  /** Whether the user may read the lab's finance reports. */
  salesView: boolean;
  /** Whether the user may see what tests cost the lab. */
  costsView?: boolean;
  /** Whether the user may see what clients owe. True for users who may manage clients. */
  clientsView?: boolean;
}

/** Returns the reports that the user may open, in the order of the list. The first one opens by default. */
export function reportsFor({ salesView, costsView, clientsView }: ReportRights): readonly [ReportName, ...ReportName[]] {
  // Taking out the first name and putting it back lets the compiler see that the result has at
  // least one report. Spreading the list as a whole next to optional parts would make that harder
  // to prove.
  const [first, ...others]: readonly [ReportName, ...ReportName[]] = salesView ? SALES_TABS : TURNAROUND_ONLY;
  // Costs open two reports, but money paid out needs sales and costs together. A user with costs
  // and clients but no sales gets Turnaround, Price and cost, Outlab costs and Clients owed by
  // age, in this order.
  return [
    first,
    ...others,
    ...(costsView ? ([COSTS_TAB, OUTLAB_TAB] as const) : []),
    ...(costsView && salesView ? ([PAID_OUT_TAB] as const) : []),
    ...(clientsView ? ([OWED_TAB] as const) : []),
  ];
}

/**
 * The group of a link is checked by the compiler, but its entry is plain text. A misspelt entry
 * would compile, so compare it with the menu when you change one.
 */
interface Note {
  title: string;
  text: string;
  /** The menu entry that the note links to. */
  link?: { label: string; group: GroupId; entry: string };
}

/**
 * Each report has a short phrase that says what it counts, and notes that explain its figures. The
 * phrases start in lower case and have no full stop, so keep new ones in that form. The notes
 * describe rules that are carried out elsewhere: for example, "marked Loss" matches the pill that
 * the price and cost table shows when the cost exceeds the price. If such a rule changes, its text
 * has to change with it. A note without a link only explains.
 */
export const REPORT_INFO: Readonly<Record<ReportName, { counts: string; notes: readonly Note[] }>> = {
  'Collection statement': {
    counts: 'what was billed and taken, by how it was paid; a month or custom days by day',
    notes: [
      {
        title: 'Matches the Day book',
        text: 'The Day book’s sales line for a day is this statement’s net billed.',
        link: { label: 'Day book', group: 'money', entry: 'day-book' },
      },
      {
        title: 'Cash counts',
        text: 'A short or over count, and cash taken out, are listed here and kept in Cash.',
        link: { label: 'Cash', group: 'money', entry: 'cash' },
      },
    ],
  },
  Sales: {
    counts: 'after discounts and cancellations, by department, doctor, client, test, channel or tag',
    notes: [
      {
        title: 'Each line opens',
        text: 'Open a line to list its invoices under the table. Invoices with no doctor count together as No doctor.',
      },
      {
        title: 'Clients',
        text: 'Credit invoices are owed by the client; each client’s ledger says what it owes now.',
        link: { label: 'Clients and their ledger', group: 'money', entry: 'clients' },
      },
    ],
  },
  'Discounts and refunds': {
    counts: 'discounts and who allowed them; money given back and invoices undone',
    notes: [
      {
        title: 'Limits',
        text: 'Each role can give a discount up to its own limit; above that it waits for approval on the Discounts screen. A refused discount counts nowhere.',
        link: { label: 'Discount approvals', group: 'front-desk', entry: 'approvals' },
      },
      {
        title: 'Roles and limits',
        text: 'Each role’s discount limit is set in Setup.',
        link: { label: 'Roles', group: 'setup', entry: 'roles' },
      },
      {
        title: 'Refund or cancel?',
        text: 'A refund gives money back on a saved invoice. A cancel undoes the whole invoice; what was paid on it is owed back until a refund pays it.',
      },
    ],
  },
  Turnaround: {
    counts: 'from collection to release, against each test’s target',
    notes: [
      {
        title: 'Targets',
        text: 'A test with no target set is counted apart, never late. Targets are set on each test.',
        link: { label: 'Tests', group: 'setup', entry: 'catalog' },
      },
    ],
  },
  'Price and cost': {
    counts: 'what tests and packages brought in against what they cost',
    notes: [
      {
        title: 'Cost',
        text: 'The rate of the source each test ran on. A test sold for less than it cost is marked Loss.',
        link: { label: 'Vendors', group: 'money', entry: 'vendors' },
      },
      { title: 'Who sees what', text: 'Cost needs permission to see test costs; sales reports show without it.' },
    ],
  },
  'Outlab costs': {
    counts: 'what we sent out, and what it cost',
    notes: [
      {
        title: 'Our cost',
        text: 'The outlab’s rate on each test’s invoice day; it counts in that month. When their invoice comes in, only the difference is added, on the invoice’s day.',
      },
      {
        title: 'Their invoices',
        text: 'An outlab’s invoice counts here when its period lies inside these days, set against our cost for the same period. Tests on cancelled invoices count: the sample went.',
        link: { label: 'Vendors and outlab statements', group: 'money', entry: 'vendors' },
      },
      {
        title: 'Rates from a date',
        text: 'Outlab rates change from a date; tests already invoiced keep the rate of their day. Margin counts tests sold alone; a package’s price is not shared over its tests.',
      },
    ],
  },
  'Money paid out': {
    counts: 'on the day it left the lab',
    notes: [
      {
        title: 'Cash view, not expenses',
        text: 'A vendor’s invoice is the expense, on the invoice’s day. Paying it later only lowers what we owe them, so it shows here and not again as an expense.',
        link: { label: 'Vendors', group: 'money', entry: 'vendors' },
      },
      {
        title: 'From the till',
        text: 'Cash taken from a counter’s drawer is counted at the cash count. A voided entry is left out.',
        link: { label: 'Cash', group: 'money', entry: 'cash' },
      },
    ],
  },
  'Clients owed by age': {
    counts: 'as of today; payments clear the oldest months first',
    notes: [
      {
        title: 'One balance per client',
        text: 'What a client owes is one running balance; by age is only how this report reads it.',
        link: { label: 'Clients and their ledger', group: 'money', entry: 'clients' },
      },
    ],
  },
};
