import type { CashDrawerCountRow } from '@orvane/contracts';
import * as fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { checkCashDrawerCount, type DrawerMove, drawerExpected } from './drawer.ts';
import { drawerLedgerRows } from './drawer-ledger.ts';
import { checkVoucherEntry, type VoucherEntryInput } from './voucher-entry-check.ts';

const at = (minutes: number) => new Date(Date.UTC(2025, 2, 10, 9, minutes)).toISOString();
const move = (kind: DrawerMove['kind'], amountPaise: number, minutes: number, more: Partial<DrawerMove> = {}): DrawerMove => ({
  kind,
  amountPaise,
  at: at(minutes),
  details: null,
  ...more,
});
const count = (countedPaise: number, minutes: number): CashDrawerCountRow => ({
  id: `${minutes}`,
  labComputerId: 'counter',
  at: at(minutes),
  expectedPaise: 0,
  countedPaise,
  reason: null,
  countedBy: 'staff',
  checkedBy: null,
});

describe('what a drawer should hold', () => {
  it.each([
    ['a drawer that was never counted holds the sum of its moves', null, [move('payment', 500, 0), move('refund', 200, 1)], 300],
    [
      'a move at the same instant as the count is not added again',
      count(1000, 60),
      [move('payment', 7, 59), move('expense', 100, 0, { at: '2025-03-10T15:30:00+05:30' }), move('payment', 50, 61)],
      1050,
    ],
    [
      'voiding an entry reverses its cash',
      null,
      [move('expense', 100, 0, { reversal: true }), move('income', 30, 1, { reversal: true })],
      70,
    ],
    ['the expected cash is negative if more was taken out than went in', count(100, 0), [move('removal', 300, 1)], -200],
    ['a move with an invalid time is ignored', null, [move('payment', 500, 0, { at: '' })], 0],
  ])('%s', (_, last, moves, expected) => expect(drawerExpected(last, moves)).toBe(expected));

  it.each([
    [{ countedPaise: -1, expectedPaise: -1, reason: 'Why not' }, 'NEGATIVE_COUNT'],
    [{ countedPaise: 999, expectedPaise: 1000, reason: '  ' }, 'REASON_REQUIRED'],
    [{ countedPaise: 999, expectedPaise: 1000, reason: null }, 'REASON_REQUIRED'],
  ])('refuses the count %j', (input, code) =>
    expect(() => checkCashDrawerCount(input)).toThrow(expect.objectContaining({ code })),
  );

  it('accepts a count that agrees, or that gives a reason for the difference', () => {
    checkCashDrawerCount({ countedPaise: 0, expectedPaise: 0, reason: null });
    checkCashDrawerCount({ countedPaise: 0, expectedPaise: -200, reason: 'Change fund' });
  });
});

describe("the drawer's ledger", () => {
  it('joins neighbouring payments into one row, and a count sets the balance', () => {
    const moves = [
      move('payment', 100, 0),
      move('payment', 100, 5),
      move('removal', 500, 10, { details: 'To the bank' }),
      move('payment', 50, 20),
    ];
    expect(drawerLedgerRows({ broughtForwardPaise: 1000, moves, counts: [count(700, 20)] })).toEqual([
      { kind: 'brought-forward', key: 'brought-forward', at: at(0), balancePaise: 1000 },
      { kind: 'payments', key: 'payments-0', at: at(0), until: at(5), count: 2, creditPaise: 200, balancePaise: 1200 },
      { kind: 'removal', key: 'removal-2', at: at(10), details: 'To the bank', debitPaise: 500, balancePaise: 700 },
      { kind: 'payments', key: 'payments-3', at: at(20), until: at(20), count: 1, creditPaise: 50, balancePaise: 750 },
      { kind: 'count', key: 'count-20', at: at(20), count: count(700, 20), ledgerPaise: 750, balancePaise: 700 },
    ]);
  });

  it('shows a late payment in its own row, and marks rows that reverse an entry', () => {
    const late = { belongsDay: '2025-02-28' };
    const moves = [
      move('payment', 1, 0),
      move('payment', 2, 1, { late }),
      move('payment', 3, 2),
      move('payment', 4, 3, { late: null }),
      move('expense', 5, 4, { reversal: true, late }),
    ];
    expect(drawerLedgerRows({ broughtForwardPaise: 0, moves, counts: [] }).slice(1)).toEqual([
      expect.objectContaining({ count: 1, creditPaise: 1 }),
      expect.objectContaining({ count: 1, creditPaise: 2, late }),
      { kind: 'payments', key: 'payments-2', at: at(2), until: at(3), count: 2, creditPaise: 7, balancePaise: 10 },
      { kind: 'expense', key: 'expense-4', at: at(4), details: null, creditPaise: 5, balancePaise: 15, late, reversal: true },
    ]);
  });

  it('shows only the balance brought forward when nothing happened', () => {
    expect(drawerLedgerRows({ broughtForwardPaise: 5, moves: [], counts: [] })).toEqual([
      { kind: 'brought-forward', key: 'brought-forward', at: '1970-01-01T00:00:00.000Z', balancePaise: 5 },
    ]);
  });

  it('ends with the cash that the drawer should hold, and its rows add up', async () => {
    const moves = fc.array(
      fc
        .tuple(fc.constantFrom('payment', 'refund', 'removal', 'expense', 'income'), fc.nat(1000), fc.nat(20), fc.boolean())
        .map(([kind, amount, minutes, reversal]) =>
          move(kind, amount, minutes, { reversal: reversal && (kind === 'expense' || kind === 'income') }),
        ),
    );
    const counts = fc.uniqueArray(fc.nat(20), { maxLength: 3 }).map(minutes => minutes.map(minute => count(500, minute)));
    await fc.assert(
      fc.property(moves, counts, (moves, counts) => {
        const rows = drawerLedgerRows({ broughtForwardPaise: 0, moves, counts });
        const lastCount = counts.toSorted((a, b) => Date.parse(b.at) - Date.parse(a.at))[0] ?? null;
        expect(rows.at(-1)?.balancePaise).toBe(drawerExpected(lastCount, moves));

        let balance = 0;
        for (const row of rows) {
          if (row.kind === 'count') expect(row.ledgerPaise).toBe(balance);
          else if (row.kind !== 'brought-forward') {
            const debit = 'debitPaise' in row ? (row.debitPaise ?? 0) : 0;
            expect(row.balancePaise).toBe(balance + (row.creditPaise ?? 0) - debit);
          }
          balance = row.balancePaise;
        }
        expect(new Set(rows.map(({ key }) => key)).size).toBe(rows.length);
      }),
    );
  });
});

describe('an expense or income entry', () => {
  const expense: VoucherEntryInput = {
    kind: 'expense',
    categoryKind: 'expense',
    categoryKey: null,
    vendorId: null,
    amountPaise: 100,
    labBusinessDay: '2025-03-09',
    enteredDay: '2025-03-10',
    drawer: true,
    modeCode: 'cash',
    onCounter: true,
  };
  const income = { kind: 'income', categoryKind: 'income' } as const;

  it.each<[string, Partial<VoucherEntryInput>]>([
    ['CATEGORY_KIND', { categoryKind: 'income', amountPaise: 0 }],
    ['VENDOR_REQUIRED', { categoryKey: 'vendors' }],
    ['VENDOR_NOT_ALLOWED', { ...income, vendorId: 'vendor' }],
    ['AMOUNT', { amountPaise: 0 }],
    ['AMOUNT', { amountPaise: 1.5 }],
    ['FUTURE_DAY', { labBusinessDay: '2025-03-11' }],
    ['DRAWER_NOT_CASH', { modeCode: 'card', onCounter: false }],
    ['NOT_A_COUNTER', { onCounter: false }],
  ])('is refused with %s: %j', (code, fields) =>
    expect(() => checkVoucherEntry({ ...expense, ...fields })).toThrow(expect.objectContaining({ code })),
  );

  it('is accepted for today, for an earlier day, outside a drawer, or with a vendor', () => {
    checkVoucherEntry(expense);
    checkVoucherEntry({ ...expense, ...income, labBusinessDay: '2025-03-10' });
    checkVoucherEntry({
      ...expense,
      categoryKey: 'vendors',
      vendorId: 'vendor',
      drawer: false,
      modeCode: 'card',
      onCounter: false,
    });
  });
});
