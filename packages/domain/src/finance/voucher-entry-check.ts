import type { EntryKind } from '@orvane/contracts';
import { DomainError } from '../error.ts';
import { isCash, isPositivePaise } from './money-records.ts';

/** The key of the built-in category for payments to vendors. */
const VENDORS_KEY = 'vendors';

export interface VoucherEntryInput {
  kind: EntryKind;
  categoryKind: EntryKind;
  /** The fixed key of a built-in category; null for a category that the lab added. */
  categoryKey: string | null;
  vendorId: string | null;
  amountPaise: number;
  labBusinessDay: string;
  /** The lab business day on which the user types the entry. */
  enteredDay: string;
  /** True if the money is put into or taken out of this computer's cash drawer. */
  drawer: boolean;
  modeCode: string;
  /** Whether this computer has a cash drawer. Computers at the front desk have one. */
  onCounter: boolean;
}

/** Throws if an expense or income entry for the day book is invalid. */
export function checkVoucherEntry(entry: VoucherEntryInput): void {
  if (entry.kind !== entry.categoryKind) {
    throw new DomainError('CATEGORY_KIND', 'The category is not for this kind of entry');
  }
  if (entry.categoryKey === VENDORS_KEY && entry.vendorId === null) {
    throw new DomainError('VENDOR_REQUIRED', 'Choose the vendor this was paid to');
  }
  if (entry.kind === 'income' && entry.vendorId !== null) {
    throw new DomainError('VENDOR_NOT_ALLOWED', 'Only an expense can name a vendor');
  }
  if (!isPositivePaise(entry.amountPaise)) throw new DomainError('AMOUNT', 'The amount must be more than zero');
  if (entry.labBusinessDay > entry.enteredDay) throw new DomainError('FUTURE_DAY', 'The day cannot be in the future');
  if (entry.drawer && !isCash(entry.modeCode)) throw new DomainError('DRAWER_NOT_CASH', 'Only cash goes through the drawer');
  if (entry.drawer && !entry.onCounter) throw new DomainError('NOT_A_COUNTER', 'Only a counter computer has a drawer');
}
