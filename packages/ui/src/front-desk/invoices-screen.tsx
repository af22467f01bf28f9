import { invoicesList } from '../menu/screen-table.ts';
import { DayInvoices } from './day-invoices.tsx';
import type { InvoicesInput } from './invoices-input.ts';
import { MoneyInvoices } from './money-invoices.tsx';

/**
 * The front desk's list of invoices. Most users get the invoices of one day with the progress of their tests. Users who only
 * handle money get all invoices with the amounts due.
 */
export function InvoicesScreen(input: InvoicesInput) {
  return invoicesList(input.permissions) === 'money' ? <MoneyInvoices {...input} /> : <DayInvoices {...input} />;
}
