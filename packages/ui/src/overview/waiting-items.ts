// What waits for a person to act on. Each kind is read on its own, so that one that can't be read leaves the others alone.
import type { CashMismatch, DiscountRequest } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import type { WaitingKind } from '../frame/menu/home-blocks.ts';
import { count } from '../words/count.ts';
import { joined } from '../words/joined.ts';
import { formatPercent, formatRupees } from '../words/money-text.ts';
import { codeOf } from '../words/refusal.ts';

export const LABEL: Readonly<Record<WaitingKind, string>> = {
  discount: 'Discount requests',
  result: 'Results to approve',
  cash: 'Cash mismatches',
  catalog: 'Test updates',
};

/** Only the lab's server answers for these; the others stand on this computer. */
export const SERVER_KINDS: readonly WaitingKind[] = ['discount', 'cash'];

export const isServerKind = (kind: WaitingKind): boolean => SERVER_KINDS.includes(kind);

export type WaitingItem =
  | { kind: 'discount'; title: string; detail: string; amount: string; patientInvoiceId: string; request: DiscountRequest }
  | { kind: 'cash'; title: string; detail: string }
  /** One item for all there are. */
  | { kind: 'result' | 'catalog'; title: string; count: number }
  /** Stands in the place of a kind that could not be read. */
  | { kind: WaitingKind; problem: string };

type Reads = Pick<
  Bridge,
  'listDiscountRequests' | 'workInvoiceList' | 'openWorkInvoices' | 'cashMismatches' | 'pendingCatalogTestUpdateReviewCount'
>;

/** Never fails. `today` gives the lab's day, and is asked only where the kinds need it. */
export async function readWaiting(
  api: Reads,
  kinds: readonly WaitingKind[],
  today: () => Promise<string>,
): Promise<WaitingItem[]> {
  const discountsLast = kinds.toSorted((one, other) => Number(one === 'discount') - Number(other === 'discount'));
  const read = discountsLast.map(kind => readKind(api, kind, today).catch(error => [problemOf(kind, error)]));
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
    case 'cash': {
      const day = await today();
      return (await api.cashMismatches({ from: day, to: day })).map(cashItem);
    }
    case 'catalog': {
      const updates = await api.pendingCatalogTestUpdateReviewCount();
      return together(kind, updates, number => `${count(number, 'test update', 'test updates')} to review`);
    }
  }
}

const together = (kind: 'result' | 'catalog', number: number, title: (number: number) => string): WaitingItem[] =>
  number === 0 ? [] : [{ kind, title: title(number), count: number }];

/** A test may stand on today's list and among the open ones of earlier days. */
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

/** As in "₹360 off ₹1,800 (20%)". */
export function discountAmount({ discountPaise, grossPaise }: Pick<DiscountRequest, 'discountPaise' | 'grossPaise'>): string {
  const amount = `${formatRupees(discountPaise)} off ${formatRupees(grossPaise)}`;
  return grossPaise === 0 ? amount : `${amount} (${formatPercent(Math.round((discountPaise * 10_000) / grossPaise))})`;
}

/** Why it was given, as far as that was said, and who asks. */
export const discountText = ({ reasonName, note, requestedBy }: DiscountRequest): string =>
  joined(reasonName, note, `asked by ${requestedBy}`);

/** Refusals of what needs a connection. */
export const OFFLINE_CODES: readonly string[] = ['OFFLINE', 'NOT_LOGGED_IN'];

export const seenOnline = (kind: WaitingKind): string => `Log in online to see ${LABEL[kind].toLowerCase()}.`;

export function problemOf(kind: WaitingKind, error: unknown): WaitingItem {
  const code = codeOf(error);
  const label = LABEL[kind];
  if (OFFLINE_CODES.includes(code)) return { kind, problem: `${label} need a connection.` };
  if (code === 'NEEDS_ONLINE_LOGIN') return { kind, problem: seenOnline(kind) };
  return { kind, problem: `${label} could not be read. Try again soon.` };
}

export function waitingCount(items: readonly WaitingItem[]): number {
  return items.reduce((sum, item) => sum + ('problem' in item ? 0 : 'count' in item ? item.count : 1), 0);
}
