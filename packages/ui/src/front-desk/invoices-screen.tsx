import { useState } from 'react';
import { invoicesList } from '../menu/screen-table.ts';
import { DayInvoices } from './day-invoices.tsx';
import type { InvoicesInput } from './invoices-input.ts';
import { MoneyInvoices } from './money-invoices.tsx';

/**
 * The front desk's list of invoices. Most users get the invoices of one day with the progress of their tests. Users who only
 * handle money get all invoices with the amounts due.
 */
export function InvoicesScreen(input: InvoicesInput) {
  const allowed = invoicesList(input.permissions);
  // A new permission doesn't change the list while the page is open, because the other list would start without the user's unsaved
  // invoices. But a user who has lost the permission for the list of one day gets the other list at once.
  const [list, setList] = useState(allowed);
  if (list === 'day' && allowed === 'money') setList('money');
  return list === 'money' ? <MoneyInvoices {...input} /> : <DayInvoices {...input} />;
}
