// Converts the sales reports by doctor, client and test into one common form, so that one view can show all three.
import type { ClientReport, PatientInvoiceDoctorReport, TabularReport, TestReport } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import {
  clientTable,
  patientInvoiceDoctorTable,
  SALES_BY_CLIENT_NOTE,
  SALES_BY_DOCTOR_NOTE,
  SALES_BY_TEST_NOTE,
  type TableMeta,
  testTable,
} from '@orvane/templates/table';
import type { DayRange } from '../../report-days.ts';
import type { SalesLine } from './sales-table-with-invoices.tsx';

export type PerformanceKind = 'patient-invoice-doctor' | 'client' | 'test';
type Api = Pick<Bridge, 'patientInvoiceDoctorPerformance' | 'clientPerformance' | 'testPerformance'>;

interface Figure {
  header: string;
  /** True for an amount in paise, false for a count. */
  isMoney: boolean;
  /** Whether the column is hidden when the table is narrow. */
  isMinor: boolean;
  total: number;
}

export interface Performance {
  /** The heading of the column with the names of the doctors, clients or tests. */
  heading: string;
  figures: readonly Figure[];
  /** The `values` of each row are in the same order as the columns in `figures`. */
  rows: readonly (SalesLine & { values: readonly number[] })[];
  /** Each row's share (in percent) is calculated from one column. This is the index of that column in `figures`. */
  shareAt: number;
  /** Explains the figures. */
  note: string;
  table: (meta: TableMeta) => TabularReport;
}

interface Kind<Row> {
  heading: string;
  name: (row: Row) => string;
  counts: Readonly<Record<string, (row: Row) => number>>;
  amounts: Readonly<Record<string, (row: Row) => number>>;
  minor: readonly string[];
  share: string;
  note: string;
  table: (report: Row[], meta: TableMeta) => TabularReport;
}

const BY_DOCTOR: Kind<PatientInvoiceDoctorReport[number]> = {
  heading: 'Doctor',
  name: row => row.patientInvoiceDoctor,
  counts: { Invoices: row => row.patientInvoiceCount, Tests: row => row.testCount },
  amounts: {
    Gross: row => row.grossPaise,
    Discount: row => row.discountPaise,
    Net: row => row.netPaise,
    Collected: row => row.collectedPaise,
  },
  minor: ['Tests', 'Gross', 'Discount'],
  share: 'Net',
  note: SALES_BY_DOCTOR_NOTE,
  table: patientInvoiceDoctorTable,
};

const BY_CLIENT: Kind<ClientReport[number]> = {
  heading: 'Client',
  name: row => row.client,
  counts: {
    Invoices: row => row.totalCount,
    'Cash invoices': row => row.cashDrawerCount,
    'Credit invoices': row => row.creditCount,
  },
  amounts: {
    Total: row => row.totalPaise,
    Discount: row => row.discountPaise,
    Cash: row => row.cashPaise,
    Credit: row => row.creditPaise,
    Collected: row => row.collectedPaise,
    Balance: row => row.balancePaise,
  },
  minor: ['Cash invoices', 'Credit invoices', 'Cash', 'Credit'],
  share: 'Total',
  note: SALES_BY_CLIENT_NOTE,
  table: clientTable,
};

const BY_TEST: Kind<TestReport[number]> = {
  heading: 'Test',
  name: row => row.name,
  counts: { Count: row => row.count },
  amounts: { Amount: row => row.amountPaise },
  minor: [],
  share: 'Amount',
  note: SALES_BY_TEST_NOTE,
  table: testTable,
};

function measure<Row extends { patientInvoiceIds: string[] }>(kind: Kind<Row>, report: Row[]): Performance {
  const { heading, name, counts, amounts, minor, share, note, table } = kind;
  const measures = [...Object.entries(counts), ...Object.entries(amounts)];
  return {
    heading,
    figures: measures.map(([header, of]) => ({
      header,
      isMoney: header in amounts,
      isMinor: minor.includes(header),
      total: sum(report, of),
    })),
    rows: report.map((row, index) => ({
      // The index makes the key unique, because two rows can have the same name.
      key: `${name(row)}:${index}`,
      name: name(row),
      values: measures.map(([, of]) => of(row)),
      patientInvoiceIds: row.patientInvoiceIds,
    })),
    shareAt: measures.findIndex(([header]) => header === share),
    note,
    table: meta => table(report, meta),
  };
}

export async function read(api: Api, kind: PerformanceKind, days: DayRange): Promise<Performance> {
  switch (kind) {
    case 'patient-invoice-doctor':
      return measure(BY_DOCTOR, await api.patientInvoiceDoctorPerformance(days));
    case 'client':
      return measure(BY_CLIENT, await api.clientPerformance(days));
    case 'test':
      return measure(BY_TEST, await api.testPerformance(days));
  }
}
