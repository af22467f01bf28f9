import type Database from 'better-sqlite3-multiple-ciphers';

// This index contains the few fields that a sync reads from every change that waits to be sent. So SQLite needn't read the whole
// changes. The queries must use the same expressions as the index.
const OUTBOX_CHANGE = `CREATE INDEX IF NOT EXISTS outbox_change ON outbox (
    seq, unit_id, status, reason,
    json_extract(entry, '$.id'),
    json_extract(entry, '$.aggregateId'),
    json_extract(entry, '$.payload.patientInvoiceId'),
    json_extract(entry, '$.payload.labTestId'),
    json_extract(entry, '$.payload.voucherEntryId'),
    json_extract(entry, '$.payload.vendorEntryId'));`;

// These indexes aren't migrations, because they only make reading faster. An older version of the application can't open a
// database with newer migrations, but it can open one with these indexes.
const READING_INDEXES = `
  CREATE INDEX IF NOT EXISTS outbox_status ON outbox (status, reason);
  CREATE INDEX IF NOT EXISTS outbox_unit_changes ON outbox (unit_id);
  ${OUTBOX_CHANGE}
  CREATE INDEX IF NOT EXISTS patient_search ON patient (search_name, phone, id);
  CREATE INDEX IF NOT EXISTS patient_invoice_search ON patient_invoice (
    placed_at, number, patient_id,
    client_pays, discount_paise, total_paise, gross_paise, service_charge_paise, tax_rate_bp, id);
  CREATE INDEX IF NOT EXISTS patient_invoice_paid ON patient_invoice_event (patient_invoice_id, amount_paise)
    WHERE type = 'PatientPaymentTaken';
  CREATE INDEX IF NOT EXISTS patient_invoice_numbers ON patient_invoice (lab_business_day, number);
  CREATE INDEX IF NOT EXISTS patient_invoice_visit ON patient_invoice (patient_id, lab_business_day, id);
  CREATE INDEX IF NOT EXISTS patient_invoice_event_occurred ON patient_invoice_event (occurred_at);
  CREATE INDEX IF NOT EXISTS patient_invoice_event_day ON patient_invoice_event (lab_business_day);
  CREATE INDEX IF NOT EXISTS lab_test_log_submitted ON lab_test_log (staff_id, occurred_at)
    WHERE type IN ('LabTestSubmitted', 'LabTestReleased');
  CREATE INDEX IF NOT EXISTS patient_invoice_handover_staff ON patient_invoice_handover (staff_id, occurred_at);
  CREATE INDEX IF NOT EXISTS voucher_entry_recorded ON voucher_entry (recorded_at);
`;

export const addReadingIndexes = (db: Database): void => void db.exec(READING_INDEXES);
