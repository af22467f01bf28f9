import { type MyDayReads, type OwnDay, type OwnSince, stateOf } from '@orvane/application';
import { byPatientInvoice } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import {
  type InvoiceRow,
  type ItemRow,
  invoiceColumns,
  invoiceOf,
  itemColumns,
  itemOf,
  type MoneyRow,
  moneyColumns,
  moneyRecordOf,
} from './patient-invoice-rows.ts';

const OWN_INVOICES = 'patient_invoice WHERE lab_business_day = :labBusinessDay AND staff_id = :staffId';

/** One person's own figures for the home screen, wherever they made the records. Call each as a run of its own. */
export class SqliteMyDayQueries implements MyDayReads {
  readonly #invoices;
  readonly #items;
  readonly #money;
  readonly #taken;
  readonly #handovers;
  readonly #submissions;

  constructor(db: Database) {
    this.#invoices = db.prepare<[OwnDay], InvoiceRow>(`SELECT ${invoiceColumns} FROM ${OWN_INVOICES}`);
    this.#items = db.prepare<[OwnDay], ItemRow>(
      `SELECT ${itemColumns} FROM patient_invoice_item WHERE patient_invoice_id IN (SELECT id FROM ${OWN_INVOICES})`,
    );
    this.#money = db.prepare<[OwnDay], MoneyRow>(
      `SELECT ${moneyColumns} FROM patient_invoice_event
       WHERE patient_invoice_id IN (SELECT id FROM ${OWN_INVOICES}) ORDER BY occurred_at, rowid`,
    );
    this.#taken = db.prepare<[OwnDay], { modeCode: string; paise: number }>(`
      SELECT mode_code AS modeCode, sum(iif(type = 'PatientPaymentTaken', amount_paise, -amount_paise)) AS paise
      FROM patient_invoice_event e
      WHERE lab_business_day = :labBusinessDay AND staff_id = :staffId
        AND type IN ('PatientPaymentTaken', 'PatientRefundGiven')
        AND EXISTS (SELECT 1 FROM patient_invoice i WHERE i.id = e.patient_invoice_id)
      GROUP BY mode_code ORDER BY mode_code`);
    this.#handovers = db.prepare<[OwnSince], { patientInvoiceId: string; occurredAt: string }>(`
      SELECT patient_invoice_id AS patientInvoiceId, occurred_at AS occurredAt FROM patient_invoice_handover h
      WHERE staff_id = :staffId AND occurred_at >= :since AND json_extract(body, '$.document') = 'patient-invoice-report'
        AND EXISTS (SELECT 1 FROM patient_invoice i WHERE i.id = h.patient_invoice_id)
      ORDER BY h.rowid`);
    // Where results release on submitting, the release is all that is recorded; an approved one is the approver's.
    this.#submissions = db.prepare<[OwnSince], { labTestId: string; occurredAt: string }>(`
      SELECT l.lab_test_id AS labTestId, l.occurred_at AS occurredAt
      FROM lab_test_log l JOIN lab_test t ON t.id = l.lab_test_id JOIN patient_order o ON o.id = t.order_id
      JOIN patient_invoice i ON i.id = o.patient_invoice_id
      WHERE l.staff_id = :staffId AND l.occurred_at >= :since AND l.type IN ('LabTestSubmitted', 'LabTestReleased')
        AND (l.type = 'LabTestSubmitted' OR json_extract(l.body, '$.mode') = 'auto')
      ORDER BY l.rowid`);
  }

  patientInvoicesPlaced(query: OwnDay): { count: number; owedPaise: number; owedPatientInvoices: number } {
    const invoices = this.#invoices.all(query);
    const items = byPatientInvoice(this.#items.all(query));
    const money = byPatientInvoice(this.#money.all(query));
    const due = invoices
      .map(row => invoiceOf(row, (items.get(row.id) ?? []).map(itemOf)))
      .map(invoice => stateOf(invoice, (money.get(invoice.id) ?? []).map(moneyRecordOf)).balanceDuePaise)
      .filter(paise => paise > 0);
    return { count: invoices.length, owedPaise: due.reduce((sum, paise) => sum + paise, 0), owedPatientInvoices: due.length };
  }

  moneyTaken(query: OwnDay): { modeCode: string; paise: number }[] {
    return this.#taken.all(query);
  }

  patientInvoiceHandoversSince(query: OwnSince): { patientInvoiceId: string; occurredAt: string }[] {
    return this.#handovers.all(query);
  }

  submissionsSince(query: OwnSince): { labTestId: string; occurredAt: string }[] {
    return this.#submissions.all(query);
  }
}
