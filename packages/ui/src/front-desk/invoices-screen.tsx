import { invoicesList } from '../frame/menu/screen-table.ts';
import { DayInvoices } from './day-invoices.tsx';
import type { InvoicesInput } from './invoices-input.ts';
import { MoneyInvoices } from './money-invoices.tsx';

/** The front desk's one list of invoices: by the day and the lab's work, or by money for people who only have to do with that. */
export function InvoicesScreen(input: InvoicesInput) {
  return invoicesList(input.permissions) === 'money' ? <MoneyInvoices {...input} /> : <DayInvoices {...input} />;
}
