/*
 * Checks how clients are joined with their balances, filtered, sorted and totalled, on five
 * made-up clients that cover a debt, an advance, a missing balance and a deactivated client.
 */
import { expect, test } from 'vitest';
import { client } from '../../../page/made-up-clients.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { totalOwed } from '../../finance/account-list.tsx';
import { type ClientsView, filterClients, joinRows } from './client-list.ts';

/**
 * Clients 2 and 5 have no balance, so `joinRows` gives them 0.
 */
const ROWS = joinRows(
  [
    client(1, 'Sai Hospital'),
    client(2, 'S.A.I. Clinic'),
    client(3, 'Sri Sai Lab', { hidden: true }),
    client(4, 'Amrita Lab'),
    client(5, 'Pampa Hospital'),
  ],
  [1, 3, 4].map(number => ({
    clientId: idOf(number),
    name: '',
    billedThisMonthPaise: 0,
    paidThisMonthPaise: 0,
    owedPaise: { 1: 30_000, 3: 20_000, 4: -50_000 }[number] ?? 0,
  })),
);

// In the first case, the two clients with 0 are sorted by name and come before the advance of
// -50,000.
test.each<[Partial<ClientsView>, string[]]>([
  [{}, ['Sai Hospital', 'Pampa Hospital', 'S.A.I. Clinic', 'Amrita Lab']],
  [{ order: 'name' }, ['Amrita Lab', 'Pampa Hospital', 'S.A.I. Clinic', 'Sai Hospital']],
  [{ show: 'owes', words: ' SAI ' }, ['Sai Hospital', 'Sri Sai Lab']],
  [{ show: 'hidden' }, ['Sri Sai Lab']],
])('with the filter %o the list shows %o', (view, names) => {
  const listed = filterClients(ROWS, { words: '', show: 'all', order: 'owes', ...view });
  expect(listed.map(row => row.name)).toEqual(names);
});

// 30,000 + 20,000 = 50,000. Subtracting the advance of 50,000 would give 0.
test('an advance of one client does not reduce the total owed by the others', () => {
  expect(totalOwed(ROWS)).toBe(50_000);
});
