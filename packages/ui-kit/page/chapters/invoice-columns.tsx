/*
 * Defines the columns of an invoice table: how each cell is drawn and which plain value it is
 * sorted by. Cells may return elements such as pills and amounts, so sortValue gives the bare
 * number or text beside them.
 */
import { Amount, Pill, type TableColumn } from '../../src/index.ts';
import { type Invoice, rupees } from '../lab-data.ts';

export const INVOICE_COLUMNS: TableColumn<Invoice>[] = [
  { key: 'number', header: 'No.', width: '4.5rem', cell: row => row.number, sortValue: row => row.number },
  { key: 'patient', header: 'Patient', cell: row => row.patient, sortValue: row => row.patient },
  { key: 'client', header: 'Client', priority: 2, cell: row => row.client, sortValue: row => row.client },
  { key: 'day', header: 'Day', width: '7rem', priority: 3, cell: row => row.day, sortValue: row => row.day },
  {
    key: 'hours',
    header: 'Hours to the report',
    shortHeader: 'Due',
    hint: 'Hours until the first report of the invoice is promised.',
    width: '7rem',
    // Null hours leave the cell empty. Otherwise 5 is late, 6 and 19 are soon, and 20 is neutral.
    cell: row =>
      row.hours !== null && <Pill tone={row.hours < 6 ? 'late' : row.hours < 20 ? 'soon' : 'neutral'}>{row.hours} h</Pill>,
    sortValue: row => row.hours,
  },
  {
    key: 'billed',
    header: 'Billed',
    align: 'end',
    width: '8rem',
    cell: row => <Amount paise={row.billed} format={rupees} />,
    sortValue: row => row.billed,
  },
  {
    key: 'owed',
    header: 'Owed',
    align: 'end',
    width: '8rem',
    // Tinted only while something is unpaid: 50000 billed and 20000 paid gives a tint and 30000
    // owed, while equal sums give none.
    tint: row => (row.billed > row.paid ? 'owed' : null),
    cell: row => <Amount paise={row.billed - row.paid} format={rupees} />,
    sortValue: row => row.billed - row.paid,
  },
];
