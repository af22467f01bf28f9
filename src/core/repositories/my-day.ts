import { type MyDayReads, type OwnDay, type OwnSince, stateOf } from '@orvane/application';
import { sum } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { SqlitePatientInvoices } from './patient-invoices.ts';

/**
 * Reads the numbers about a user's own work for the home screen. Work on other computers is included. Call the methods through
 * `queuedMyDay`, which runs each call in its own transaction.
 */
export class SqliteMyDayQueries implements MyDayReads {
  readonly #invoices: SqlitePatientInvoices;
  readonly #placed;
  readonly #taken;
  readonly #handovers;
  readonly #submissions;

  constructor(db: Database) {
    this.#invoices = new SqlitePatientInvoices(db);
    this.#placed = db
      .prepare<[OwnDay], string>(
        'SELECT id FROM patient_invoice WHERE lab_business_day = :labBusinessDay AND staff_id = :staffId',
      )
      .pluck();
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
    // Finds the tests that the user submitted. If results need no approval, a submitted test is recorded as a release with the
    // mode `auto`, not as a submission. Other releases are approvals and don't count.
    this.#submissions = db.prepare<[OwnSince], { labTestId: string; occurredAt: string }>(`
      SELECT l.lab_test_id AS labTestId, l.occurred_at AS occurredAt
      FROM lab_test_log l JOIN lab_test t ON t.id = l.lab_test_id JOIN patient_order o ON o.id = t.order_id
      JOIN patient_invoice i ON i.id = o.patient_invoice_id
      WHERE l.staff_id = :staffId AND l.occurred_at >= :since AND l.type IN ('LabTestSubmitted', 'LabTestReleased')
        AND (l.type = 'LabTestSubmitted' OR json_extract(l.body, '$.mode') = 'auto')
      ORDER BY l.rowid`);
  }

  patientInvoicesPlaced(query: OwnDay): { count: number; owedPaise: number; owedPatientInvoices: number } {
    const placed = this.#placed.all(query);
    const owed = placed.map(id => this.#balanceDuePaise(id)).filter(paise => paise > 0);
    return { count: placed.length, owedPaise: sum(owed, paise => paise), owedPatientInvoices: owed.length };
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

  #balanceDuePaise(patientInvoiceId: string): number {
    const invoice = this.#invoices.findPatientInvoice(patientInvoiceId);
    return invoice ? stateOf(invoice, this.#invoices.events(patientInvoiceId)).balanceDuePaise : 0;
  }
}
