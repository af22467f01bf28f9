import { invoicesList } from '../frame/menu/screen-table.ts';
import { DayInvoices } from './day-invoices.tsx';
import type { InvoicesInput } from './invoices-input.ts';
import { MoneyInvoices } from './money-invoices.tsx';

/** The front desk's list of invoices: by day and progress, or by money for users who don't see the lab's work. */
export function InvoicesScreen(input: InvoicesInput) {
  return invoicesList(input.permissions) === 'money' ? <MoneyInvoices {...input} /> : <DayInvoices {...input} />;
}
