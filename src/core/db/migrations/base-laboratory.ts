/*
 * Builds the SQL for orders, their tests and the records about them, and keeps the table of closed
 * invoices up to date. A row in `lab_patient_invoice_closed` is the whole mark, and the triggers
 * here only ever delete it. That happens when a new order, test record, handover or invoice event
 * is stored, or when an outbox entry changes or leaves. The triggers sit on `outbox` and
 * `patient_invoice_event` too, and SQLite needs a table before its trigger, so this script must
 * run after those that create them.
 */
import { addOnly, LAB } from './guards.ts';

/**
 * Removes the mark of the invoice that an outbox entry belongs to, on any update of its row, even
 * one of `status` alone, or on its delete. The CASE finds the invoice by the entry's type: a
 * `lab-test-log` leads from the record to its test, then the order, then the invoice. If nothing
 * is found, the result is NULL and no mark matches. The second DELETE clears every mark if the
 * type isn't in its list, because the invoice is then unknown; `coalesce` makes a missing type
 * count as unknown too. A new type therefore belongs in that list, and in the CASE if it concerns
 * an invoice.
 */
const closedOutboxTrigger = (act: 'update' | 'delete') => `
  CREATE TRIGGER lab_patient_invoice_closed_outbox_${act} AFTER ${act.toUpperCase()} ON outbox
  BEGIN
    DELETE FROM lab_patient_invoice_closed WHERE patient_invoice_id =
      CASE json_extract(OLD.entry, '$.aggregateType')
        WHEN 'patient-invoice' THEN json_extract(OLD.entry, '$.aggregateId')
        WHEN 'patient-order' THEN (
          SELECT patient_invoice_id FROM patient_order WHERE id = json_extract(OLD.entry, '$.aggregateId'))
        WHEN 'lab-test-log' THEN (
          SELECT o.patient_invoice_id FROM lab_test_log l
          JOIN lab_test t ON t.id = l.lab_test_id JOIN patient_order o ON o.id = t.order_id
          WHERE l.id = json_extract(OLD.entry, '$.aggregateId'))
        WHEN 'patient-invoice-handover' THEN (
          SELECT patient_invoice_id FROM patient_invoice_handover WHERE id = json_extract(OLD.entry, '$.aggregateId'))
        ELSE (
          SELECT patient_invoice_id FROM patient_invoice_event
          WHERE id = json_extract(OLD.entry, '$.aggregateId')
            AND json_extract(OLD.entry, '$.aggregateType') IN (
              'patient-payment', 'patient-refund', 'patient-invoice-cancellation', 'patient-invoice-discount-decision'))
      END;
    DELETE FROM lab_patient_invoice_closed WHERE coalesce(json_extract(OLD.entry, '$.aggregateType'), '') NOT IN (
      'patient', 'patient-invoice', 'patient-payment', 'patient-refund', 'patient-invoice-cancellation',
      'patient-invoice-discount-decision', 'patient-order', 'lab-test-log', 'patient-invoice-handover',
      'voucher-entry', 'voucher-entry-void', 'cash-drawer-count', 'cash-drawer-removal', 'vendor-entry', 'vendor-entry-void');
  END;`;

/**
 * Creates a trigger on `table`. When a row is added, the mark "closed" is removed from its invoice, so that the invoice counts as
 * unfinished again.
 */
export const reopeningTrigger = (name: string, table: string, invoiceOfNewRow: string) => `
  CREATE TRIGGER lab_patient_invoice_closed_${name} AFTER INSERT ON ${table}
  BEGIN DELETE FROM lab_patient_invoice_closed WHERE patient_invoice_id = ${invoiceOfNewRow}; END;`;

/**
 * An SQL expression for `reopeningTrigger`, for tables whose rows name a test in `lab_test_id` but
 * not the invoice: `lab_test_log` and, in `later.ts`, `lab_test_chain_choice`. If the test isn't
 * stored here, the result is NULL and no mark is removed. The brackets are needed because the text
 * is placed after an equals sign.
 */
export const INVOICE_OF_NEW_TEST_RECORD = `(
  SELECT o.patient_invoice_id FROM lab_test t JOIN patient_order o ON o.id = t.order_id WHERE t.id = NEW.lab_test_id)`;

/**
 * The triggers of `patient_order`. They refuse changes to stored orders, and mark an invoice as unfinished when it gets a new
 * order.
 */
export const PATIENT_ORDER_TRIGGERS = `
  ${addOnly('patient_order', LAB)}
  ${reopeningTrigger('order', 'patient_order', 'NEW.patient_invoice_id')}`;

/**
 * The tables of the laboratory, and `lab_patient_invoice_closed`, which marks finished invoices. Triggers remove the mark when a
 * new record arrives for the invoice.
 */
export const LABORATORY_TABLES = `
  CREATE TABLE patient_order (
    id TEXT PRIMARY KEY,
    lab_id TEXT NOT NULL,
    lab_computer_id TEXT NOT NULL,
    staff_id TEXT NOT NULL,
    opened_at TEXT NOT NULL,
    patient_invoice_id TEXT NOT NULL UNIQUE,
    lab_business_day TEXT NOT NULL,
    patient TEXT CHECK (patient IS NULL OR json_valid(patient))
  );

  CREATE TABLE lab_test (
    id TEXT PRIMARY KEY,
    order_id TEXT NOT NULL REFERENCES patient_order (id),
    position INTEGER NOT NULL,
    patient_invoice_item_id TEXT NOT NULL,
    priority TEXT NOT NULL CHECK (priority IN ('routine', 'urgent', 'stat')),
    test_id TEXT NOT NULL,
    content TEXT NOT NULL CHECK (json_valid(content)),
    source_id TEXT NOT NULL,
    list_price_paise INTEGER CHECK (list_price_paise IS NULL OR list_price_paise >= 0),
    UNIQUE (order_id, position)
  );
  CREATE INDEX lab_test_test ON lab_test (test_id);
  ${addOnly('lab_test', LAB)}

  CREATE TABLE lab_test_log (
    id TEXT PRIMARY KEY,
    lab_test_id TEXT NOT NULL,
    type TEXT NOT NULL,
    staff_id TEXT NOT NULL,
    occurred_at TEXT NOT NULL,
    body TEXT NOT NULL CHECK (json_valid(body))
  );
  CREATE INDEX lab_test_log_test ON lab_test_log (lab_test_id);
  ${addOnly('lab_test_log', LAB)}

  CREATE TABLE patient_invoice_handover (
    id TEXT PRIMARY KEY,
    patient_invoice_id TEXT NOT NULL,
    staff_id TEXT NOT NULL,
    occurred_at TEXT NOT NULL,
    body TEXT NOT NULL CHECK (json_valid(body))
  );
  CREATE INDEX patient_invoice_handover_patient_invoice ON patient_invoice_handover (patient_invoice_id);
  ${addOnly('patient_invoice_handover', LAB)}

  CREATE TABLE lab_patient_invoice_closed (
    patient_invoice_id TEXT PRIMARY KEY
  );
  ${PATIENT_ORDER_TRIGGERS}
  ${reopeningTrigger('record', 'lab_test_log', INVOICE_OF_NEW_TEST_RECORD)}
  ${reopeningTrigger('patient_invoice_handover', 'patient_invoice_handover', 'NEW.patient_invoice_id')}
  ${reopeningTrigger('money', 'patient_invoice_event', 'NEW.patient_invoice_id')}
  ${closedOutboxTrigger('update')}
  ${closedOutboxTrigger('delete')}
`;
