// Lists the invoices from which a number in a report was calculated. The report only has their ids. The other data comes from
// another report, the collection statement.
import type { InvoiceRow } from '@orvane/contracts';
import { rangeInstants } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Amount, bringIntoView, DataTable, Notice, Pill, type TableColumn } from '@orvane/ui-kit';
import { useLayoutEffect, useMemo, useRef } from 'react';
import { invoiceLink, PatientInvoiceRef } from '../look/patient-invoice-ref.tsx';
import type { ShellLink } from '../menu/shell-link.ts';
import { problemText } from '../records/office-problems.ts';
import { formatRupees } from '../words/money-text.ts';
import type { DayRange } from './report-days.ts';
import { useDaysAnswer } from './use-days-answer.ts';

type Api = Pick<Bridge, 'collectionStatement'>;

const PROBLEMS = { OFFLINE: 'Reports need the internet. Connect, then try again.' };

export type InvoicesBehind = {
  found: readonly InvoiceRow[];
  /** How many of the report's invoices weren't found in the collection statement of the selected days. */
  missing: number;
};

type Lookup = { invoices: InvoicesBehind | null; problem: string | null };

/**
 * Loads the invoices with the given ids from the server's collection statement. This report lists what was billed, received and
 * refunded on the days in `range`. Loads nothing if `range` is null.
 */
export function usePatientInvoicesBehind(
  api: Api,
  range: DayRange | null,
  patientInvoiceIds: readonly string[],
  timeZone: string,
): Lookup {
  // Sorted only when the ids change, because there can be over 100,000 of them in a report for a whole year.
  const sorted = useMemo(() => patientInvoiceIds.toSorted().join(), [patientInvoiceIds]);
  const { answer, refusal } = useDaysAnswer(range, `${sorted} ${timeZone}`, async days =>
    findInvoicesByIds((await api.collectionStatement(rangeInstants(days, timeZone))).invoices, patientInvoiceIds),
  );
  return { invoices: answer, problem: refusal === null ? null : problemText(refusal, PROBLEMS) };
}

export function findInvoicesByIds(invoices: readonly InvoiceRow[], patientInvoiceIds: readonly string[]): InvoicesBehind {
  const ids = new Set(patientInvoiceIds);
  const found = invoices.filter(({ patientInvoiceId }) => ids.has(patientInvoiceId));
  return { found, missing: ids.size - found.length };
}

export const missingText = (missing: number): string =>
  `${missing} more ${missing === 1 ? 'invoice is' : 'invoices are'} not in this lab’s statement for these days.`;

type PatientInvoicesBehindProps = {
  api: Api;
  range: DayRange | null;
  patientInvoiceIds: readonly string[];
  timeZone: string;
  shell: ShellLink;
};

export function PatientInvoicesBehind({ api, range, patientInvoiceIds, timeZone, shell }: PatientInvoicesBehindProps) {
  const { invoices, problem } = usePatientInvoicesBehind(api, range, patientInvoiceIds, timeZone);
  // When the user opens a row of a report, its invoices are shown below the whole table. They may be out of view, so the page
  // scrolls to them.
  const place = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: The list scrolls into view each time its content changes.
  useLayoutEffect(() => bringIntoView(place.current), [invoices, problem]);
  return (
    // When the page scrolls to the invoices, this margin leaves room for the heading above them.
    <div ref={place} className="scroll-mt-12">
      {problem && <Notice tone="problem">{problem}</Notice>}
      {!problem && !invoices && <p className="text-small text-muted">Reading the invoices…</p>}
      {invoices && <FoundInvoices {...invoices} shell={shell} />}
    </div>
  );
}

function FoundInvoices({ found, missing, shell }: InvoicesBehind & { shell: ShellLink }) {
  const columns: TableColumn<InvoiceRow>[] = [
    {
      key: 'invoice',
      header: 'Invoice',
      cell: ({ patientInvoiceId: id, number }) => <PatientInvoiceRef number={number} open={invoiceLink(shell, { id, number })} />,
      sortValue: ({ number }) => number,
    },
    { key: 'patient', header: 'Patient', cell: row => row.patientName, sortValue: row => row.patientName },
    {
      key: 'status',
      header: 'Status',
      cell: row => row.cancelled && <Pill tone="late">Cancelled</Pill>,
      sortValue: row => Number(row.cancelled),
    },
    {
      key: 'net',
      header: 'Net',
      align: 'end',
      // The report's sales don't include an invoice that was cancelled on the selected days.
      cell: row => <Amount struck={row.cancelled} paise={row.netPaise} format={formatRupees} />,
      sortValue: row => row.netPaise,
    },
  ];
  return (
    <div className="grid gap-2">
      <DataTable
        label="Invoices"
        columns={columns}
        rows={found}
        rowKey={row => row.patientInvoiceId}
        pageSize={0}
        fill={false}
        empty="No invoices."
      />
      {missing > 0 && <p className="text-small text-muted">{missingText(missing)}</p>}
    </div>
  );
}
