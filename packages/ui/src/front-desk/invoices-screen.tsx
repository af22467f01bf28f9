import { invoicesList } from '../frame/menu/screen-table.ts';
import { DayInvoices } from './day-invoices.tsx';
import type { InvoicesInput } from './invoices-input.ts';
import { MoneyInvoices } from './money-invoices.tsx';

/**
 * The front desk's list of invoices. It shows the invoices of a day with the progress of their tests. Users who don't see the
 * lab's work get a list of all invoices with the amounts due.
 */
export function InvoicesScreen(input: InvoicesInput) {
  return invoicesList(input.permissions) === 'money' ? <MoneyInvoices {...input} /> : <DayInvoices {...input} />;
}
