/*
 * Renders a sales table in which one row at a time can be opened to list its invoices. The only
 * state is the key of the open row; the row itself is looked up in the current rows on each
 * render. The caller supplies the columns, rows and totals, and the remaining props go on to the
 * invoice list.
 */
import { DataTable, IconButton, Section, type TableColumn, type TableTotals } from '@orvane/ui-kit';
import { useState } from 'react';
import { OpenIcon } from '../../../look/action-icons.tsx';
import { PatientInvoicesBehind } from '../../invoices-behind.tsx';
import type { ReportProps } from '../report-props.ts';

/**
 * The least that a row must have. `key` must be unique in the table, because it identifies both
 * the row and which one is open.
 */
export interface SalesLine {
  key: string;
  name: string;
  patientInvoiceIds: readonly string[];
}

type OpeningLinesProps<Line> = Pick<ReportProps, 'api' | 'range' | 'timeZone' | 'shell'> & {
  label: string;
  /**
   * The table is first sorted by the column with the key `share`, so include one, such as that of
   * `shareColumn`.
   */
  columns: readonly TableColumn<Line>[];
  rows: readonly Line[];
  totals: TableTotals;
  /** Explains the figures, below the table. */
  note?: string | undefined;
  /** Returns the accessible name of a row's "Open" button. */
  openName: (line: Line) => string;
};

/** A table of sales. A row's "Open" button lists its invoices below the table. */
export function SalesTableWithInvoices<Line extends SalesLine>({ openName, rows, note, ...props }: OpeningLinesProps<Line>) {
  const [openKey, setOpenKey] = useState<string | null>(null);
  // After a reload this finds the new row with the same key, so the list uses its current invoice
  // ids. If the row is gone, the list disappears.
  const open = rows.find(({ key }) => key === openKey);
  const { label, columns, totals, ...behind } = props;
  // Clicking the open row's button sets the key to null and closes the list; clicking another
  // row's button replaces it. The note gets its full stop here, so pass it without one.
  return (
    <>
      <DataTable
        label={label}
        columns={columns}
        rows={rows}
        rowKey={({ key }) => key}
        pageSize={0}
        fill={false}
        initialSort={{ key: 'share', dir: 'desc' }}
        selectedKey={openKey}
        totals={totals}
        actionsWidth="5.5rem"
        actions={line => (
          <IconButton
            icon={<OpenIcon />}
            label="Open"
            name={openName(line)}
            collapse="never"
            aria-expanded={line.key === openKey}
            onClick={() => setOpenKey(line.key === openKey ? null : line.key)}
          />
        )}
        empty="No invoices in these days."
      />
      {note && <p className="text-small text-muted">{note}.</p>}
      {open && (
        <Section title={`Invoices of ${open.name}`}>
          <PatientInvoicesBehind {...behind} patientInvoiceIds={open.patientInvoiceIds} />
        </Section>
      )}
    </>
  );
}
