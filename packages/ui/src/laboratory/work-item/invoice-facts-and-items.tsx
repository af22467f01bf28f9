/*
 * Renders two sections for one invoice: labelled facts about it and a table of what was billed.
 * Everything shown is derived from the line passed in, and the component neither fetches nor keeps
 * state. The current time is used just for wording the due time, and a missing doctor or due time
 * becomes a dash.
 */
import type { WorkInvoiceLine } from '@orvane/application';
import { DataTable, Fact, Facts, Section, type TableColumn } from '@orvane/ui-kit';
import { dueTime } from '../../invoice-lists/board-status.ts';
import { PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import { formatRupees } from '../../words/money-text.ts';
import { formatReadyAt, formatWhen } from '../../words/time-text.ts';
import { clientOrChannelName } from './invoice-card.tsx';
import { invoiceState } from './status-column.tsx';

type Item = WorkInvoiceLine['items'][number];

const COLUMNS: readonly TableColumn<Item>[] = [
  { key: 'code', header: 'Code', width: '7rem', cell: ({ shortCode }) => shortCode },
  {
    key: 'name',
    header: 'Name',
    // A package also tells how many tests it holds, so one with three tests reads "Name (package
    // of 3)". An item of another kind shows its plain name, whatever the length of its tests.
    cell: ({ kind, name, tests }) => (kind === 'package' ? `${name} (package of ${tests.length})` : name),
  },
  { key: 'price', header: 'Price', width: '7rem', align: 'end', cell: ({ pricePaise }) => formatRupees(pricePaise) },
];

/** Shows what was billed, who sent the patient and when the report is due. */
export function InvoiceFactsAndItems({ line, timeZone, now }: { line: WorkInvoiceLine; timeZone: string; now: Date }) {
  // Taken straight from dueTime, without the check for a needed new sample that expectedTime in
  // item-progress.ts puts before it.
  const due = dueTime(line);
  return (
    <>
      <Section title="Invoice">
        <Facts label="Invoice facts">
          <Fact label="Invoice" value={<PatientInvoiceRef number={line.number} dayNumber={line.dayNumber} />} />
          <Fact label="Billed" value={formatWhen(line.placedAt, timeZone)} />
          <Fact label="State" value={invoiceState(line)} />
          <Fact label="Doctor" value={line.patientInvoiceDoctorName ?? '—'} />
          <Fact label="From" value={clientOrChannelName(line)} />
          <Fact label="Due by" value={due ? formatReadyAt(due, now, timeZone) : '—'} />
        </Facts>
      </Section>
      <Section title="Items">
        <DataTable
          label="Items billed"
          columns={COLUMNS}
          rows={line.items}
          rowKey={({ patientInvoiceItemId }) => patientInvoiceItemId}
          pageSize={0}
          fill={false}
        />
      </Section>
    </>
  );
}
