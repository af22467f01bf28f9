// Loads the tasks that are waiting for the user. Each kind loads separately, so that an error only affects its own kind.
import type { CashMismatch, DiscountRequest } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { yesterdayAndToday } from '../finance/report-days.ts';
import type { WaitingKind } from '../menu/home-blocks.ts';
import { count } from '../words/count.ts';
import { joinWithDots } from '../words/join-with-dots.ts';
import { formatPercent, formatRupees } from '../words/money-text.ts';
import { codeOf } from '../words/refusal.ts';

export const LABEL: Readonly<Record<WaitingKind, string>> = {
  discount: 'Discount requests',
  result: 'Results to approve',
  cash: 'Cash mismatches',
  catalog: 'Test updates',
};

/** The kinds of tasks that come from the lab's server. All other kinds come from this computer. */
export const SERVER_KINDS: readonly WaitingKind[] = ['discount', 'cash'];

export const isServerKind = (kind: WaitingKind): boolean => SERVER_KINDS.includes(kind);

export type WaitingItem =
  | { kind: 'discount'; title: string; detail: string; amount: string; patientInvoiceId: string; request: DiscountRequest }
  | { kind: 'cash'; title: string; detail: string }
  /** All tasks of one of these kinds share one item, which shows their number. */
  | { kind: 'result' | 'catalog'; title: string; count: number }
  /** An error message, shown instead of the tasks of this kind if they couldn't be loaded. */
  | { kind: WaitingKind; problem: string };

type Reads = Pick<
  Bridge,
  'listDiscountRequests' | 'workInvoiceList' | 'openWorkInvoices' | 'cashMismatches' | 'pendingCatalogTestUpdateReviewCount'
>;

/**
 * Loads all tasks of the given kinds. Never rejects: if a kind can't be loaded, the list contains an item with an error message
 * instead. `today` returns today's date at the lab.
 */
export async function readWaiting(
  api: Reads,
  kinds: readonly WaitingKind[],
  today: () => Promise<string>,
): Promise<WaitingItem[]> {
  const discountsLast = kinds.toSorted((one, other) => Number(one === 'discount') - Number(other === 'discount'));
  const read = discountsLast.map(kind => readKind(api, kind, today).catch(error => [itemWithProblem(kind, error)]));
  return (await Promise.all(read)).flat();
}

export async function readKind(api: Reads, kind: WaitingKind, today: () => Promise<string>): Promise<WaitingItem[]> {
  switch (kind) {
    case 'discount':
      return (await api.listDiscountRequests())
        .toSorted((one, other) => Date.parse(one.placedAt) - Date.parse(other.placedAt))
        .map(discountItem);
    case 'result':
      return together(kind, await resultsToApprove(api), number => `${count(number, 'result', 'results')} to approve`);
    case 'cash':
      return (await api.cashMismatches(yesterdayAndToday(await today()))).map(cashItem);
    case 'catalog': {
      const updates = await api.pendingCatalogTestUpdateReviewCount();
      return together(kind, updates, number => `${count(number, 'test update', 'test updates')} to review`);
    }
  }
}

const together = (kind: 'result' | 'catalog', number: number, title: (number: number) => string): WaitingItem[] =>
  number === 0 ? [] : [{ kind, title: title(number), count: number }];

/** Counts the results waiting for approval. A test can be on today's list and on the list of open invoices, but counts once. */
async function resultsToApprove(api: Reads): Promise<number> {
  const [page, open] = await Promise.all([api.workInvoiceList(), api.openWorkInvoices()]);
  const submitted = [...page.lines, ...open].flatMap(({ tests }) => tests.filter(({ stage }) => stage === 'submitted'));
  return new Set(submitted.map(({ labTestId }) => labTestId)).size;
}

const discountItem = (request: DiscountRequest): WaitingItem => ({
  kind: 'discount',
  title: request.patientName,
  detail: discountText(request),
  amount: discountAmount(request),
  patientInvoiceId: request.patientInvoiceId,
  request,
});

function cashItem({ countedPaise, expectedPaise, labComputerInvoiceCode, countedBy }: CashMismatch): WaitingItem {
  const difference = countedPaise - expectedPaise;
  return {
    kind: 'cash',
    title: `Cash count ${difference < 0 ? 'short' : 'over'} by ${formatRupees(Math.abs(difference))}`,
    detail: `${labComputerInvoiceCode} · counted by ${countedBy}`,
  };
}

/** Formats a discount: "₹360 off ₹1,800 (20%)". */
export function discountAmount({ discountPaise, grossPaise }: Pick<DiscountRequest, 'discountPaise' | 'grossPaise'>): string {
  const amount = `${formatRupees(discountPaise)} off ${formatRupees(grossPaise)}`;
  return grossPaise === 0 ? amount : `${amount} (${formatPercent(Math.round((discountPaise * 10_000) / grossPaise))})`;
}

export const discountText = ({ reasonName, note, requestedBy }: DiscountRequest): string =>
  joinWithDots(reasonName, note, `asked by ${requestedBy}`);

/** For these error codes, the user is told that the data needs a connection to the server. */
export const OFFLINE_CODES: readonly string[] = ['OFFLINE', 'NOT_LOGGED_IN'];

export const loginOnlineText = (kind: WaitingKind): string => `Log in online to see ${LABEL[kind].toLowerCase()}.`;

export function itemWithProblem(kind: WaitingKind, error: unknown): WaitingItem {
  const code = codeOf(error);
  const label = LABEL[kind];
  if (OFFLINE_CODES.includes(code)) return { kind, problem: `${label} need a connection.` };
  if (code === 'NEEDS_ONLINE_LOGIN') return { kind, problem: loginOnlineText(kind) };
  return { kind, problem: `${label} could not be read. Try again soon.` };
}

export function waitingCount(items: readonly WaitingItem[]): number {
  return items.reduce((sum, item) => sum + ('problem' in item ? 0 : 'count' in item ? item.count : 1), 0);
}
