// The clients of the Clients screen with their balances, and how that list is filtered and sorted.
import type { ClientBalance, ClientsSetup } from '@orvane/contracts';
import { filterAccounts, type RowPill } from '../../finance/account-list.tsx';

export type ListedClient = ClientsSetup['clients'][number];

export type ClientRow = ListedClient & { owedPaise: number; billedPaise: number };

/** Adds the balances to the clients. A client without a balance gets 0. */
export function joinRows(clients: readonly ListedClient[], balances: readonly ClientBalance[]): ClientRow[] {
  const byId = new Map(balances.map(balance => [balance.clientId, balance]));
  return clients.map(client => {
    const balance = byId.get(client.id);
    return { ...client, owedPaise: balance?.owedPaise ?? 0, billedPaise: balance?.billedThisMonthPaise ?? 0 };
  });
}

export type Show = 'all' | 'owes' | 'hidden';

export const SHOW_ITEMS: readonly { id: Show; label: string }[] = [
  { id: 'all', label: 'All' },
  { id: 'owes', label: 'Owes' },
  { id: 'hidden', label: 'Deactivated' },
];

/** The filter "Owes" includes deactivated clients, so that no debt is hidden. */
export function matches({ hidden, owedPaise }: ClientRow, show: Show): boolean {
  if (show === 'owes') return owedPaise > 0;
  return hidden === (show === 'hidden');
}

type ClientOrder = 'owes' | 'name';

export const SORTS: readonly { value: ClientOrder; label: string }[] = [
  { value: 'owes', label: 'Owes most' },
  { value: 'name', label: 'Name' },
];

export type ClientsView = { words: string; show: Show; order: ClientOrder };

export const filterClients = (rows: readonly ClientRow[], { words, show, order }: ClientsView): ClientRow[] =>
  filterAccounts(
    rows.filter(row => matches(row, show)),
    words,
    order,
  );

export const channelName = (
  channels: ClientsSetup['patientInvoiceChannels'],
  { patientInvoiceChannelId }: ListedClient,
): string => channels.find(({ id }) => id === patientInvoiceChannelId)?.name ?? 'A channel no longer listed';

export function clientPill({ hidden, owedPaise }: ClientRow): RowPill | null {
  if (hidden) return { tone: 'neutral', label: 'Deactivated' };
  return owedPaise > 0 ? { tone: 'soon', label: 'Owes' } : null;
}
