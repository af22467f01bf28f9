/*
 * Builds the SQL text that creates the front desk's tables, and puts the triggers that protect
 * money records right after the table they guard. Invoices and their items can't be updated at
 * all, while a money record allows one exception, so its update and delete triggers are added
 * separately. Patients and the number counter have no such triggers, because their rows have to
 * change. An item must refer to a stored invoice, but a money record has no foreign key, so the
 * table accepts one whose invoice isn't stored. Nothing runs here; the text takes effect when a
 * caller executes it.
 */
import { addOnly, MONEY, refuseDelete, refuseUpdate } from './guards.ts';

/**
 * Every column of `patient_invoice_event` except `lab_computer_id`. A column added to the table
 * must be added here too, or it could be changed unnoticed while the computer is filled in. The
 * condition below compares these with `IS`, because several can be NULL. With `=`, changing
 * `reason` from NULL to a text in the same update would give NULL instead of false, the trigger
 * wouldn't fire, and the change would get through. With `IS` the comparison is false, so the
 * update is refused.
 */
const EVENT_COLUMNS = [
  'id',
  'patient_invoice_id',
  'type',
  'amount_paise',
  'mode_code',
  'reason',
  'decision',
  'staff_id',
  'occurred_at',
  'lab_business_day',
];

// Another computer's money record can arrive without its `lab_computer_id`. This id may be added later, but every other change of
// the record is refused.
const UNLESS_FILLING_IN_COMPUTER = `WHEN NOT (
  OLD.lab_computer_id IS NULL AND NEW.lab_computer_id IS NOT NULL
  AND ${EVENT_COLUMNS.map(column => `NEW.${column} IS OLD.${column}`).join(' AND ')})`;

/**
 * The tables of the front desk: patients, their invoices with items and money records, and the daily counter for invoice numbers.
 */
export const COUNTER_TABLES = `
  CREATE TABLE patient (
    id TEXT PRIMARY KEY,
    lab_id TEXT NOT NULL,
    version INTEGER NOT NULL,
    name TEXT NOT NULL,
    search_name TEXT NOT NULL,
    sex TEXT NOT NULL CHECK (sex IN ('male', 'female', 'other')),
    birth_year INTEGER NOT NULL,
    birth_month INTEGER,
    birth_day INTEGER,
    phone TEXT,
    address TEXT
  );

  CREATE TABLE patient_invoice (
    id TEXT PRIMARY KEY,
    lab_id TEXT NOT NULL,
    lab_computer_id TEXT NOT NULL,
    staff_id TEXT NOT NULL,
    placed_at TEXT NOT NULL,
    number TEXT NOT NULL,
    patient_id TEXT NOT NULL,
    patient_invoice_channel_id TEXT NOT NULL,
    client_id TEXT,
    client_pays INTEGER NOT NULL CHECK (client_pays IN (0, 1)),
    patient_invoice_doctor_id TEXT,
    patient_invoice_doctor_name TEXT,
    tags TEXT NOT NULL CHECK (json_valid(tags)),
    discount TEXT CHECK (discount IS NULL OR json_valid(discount)),
    discount_status TEXT NOT NULL CHECK (discount_status IN ('none', 'applied', 'pending')),
    service_charge_paise INTEGER NOT NULL,
    tax_rate_bp INTEGER NOT NULL,
    gross_paise INTEGER NOT NULL,
    discount_paise INTEGER NOT NULL,
    tax_paise INTEGER NOT NULL,
    total_paise INTEGER NOT NULL,
    ready_at TEXT,
    lab_business_day TEXT NOT NULL
  );
  CREATE INDEX patient_invoice_number ON patient_invoice (number);
  CREATE INDEX patient_invoice_patient ON patient_invoice (patient_id);
  CREATE INDEX patient_invoice_placed ON patient_invoice (placed_at);
  CREATE INDEX patient_invoice_day ON patient_invoice (lab_business_day);
  ${addOnly('patient_invoice', MONEY)}

  CREATE TABLE patient_invoice_item (
    id TEXT PRIMARY KEY,
    patient_invoice_id TEXT NOT NULL REFERENCES patient_invoice (id),
    position INTEGER NOT NULL,
    kind TEXT NOT NULL CHECK (kind IN ('test', 'package')),
    item_id TEXT NOT NULL,
    short_code TEXT NOT NULL,
    name TEXT NOT NULL,
    price_paise INTEGER NOT NULL,
    priority TEXT NOT NULL CHECK (priority IN ('routine', 'urgent', 'stat')),
    tags TEXT NOT NULL CHECK (json_valid(tags)),
    slo_minutes INTEGER,
    UNIQUE (patient_invoice_id, position)
  );
  ${addOnly('patient_invoice_item', MONEY)}

  CREATE TABLE patient_invoice_event (
    id TEXT PRIMARY KEY,
    patient_invoice_id TEXT NOT NULL,
    type TEXT NOT NULL CHECK (
      type IN ('PatientPaymentTaken', 'PatientRefundGiven', 'PatientInvoiceCancelled', 'PatientInvoiceDiscountDecided')
    ),
    amount_paise INTEGER,
    mode_code TEXT,
    reason TEXT,
    decision TEXT CHECK (decision IS NULL OR decision IN ('approved', 'refused')),
    staff_id TEXT NOT NULL,
    occurred_at TEXT NOT NULL,
    lab_business_day TEXT NOT NULL,
    lab_computer_id TEXT
  );
  CREATE INDEX patient_invoice_event_patient_invoice ON patient_invoice_event (patient_invoice_id);
  CREATE INDEX patient_invoice_event_type ON patient_invoice_event (type, patient_invoice_id);
  CREATE INDEX patient_invoice_event_lab_computer ON patient_invoice_event (lab_computer_id, type);
  ${refuseUpdate('patient_invoice_event', MONEY, UNLESS_FILLING_IN_COMPUTER)}
  ${refuseDelete('patient_invoice_event', MONEY)}

  CREATE TABLE patient_invoice_counter (
    code TEXT NOT NULL,
    lab_business_day TEXT NOT NULL,
    last INTEGER NOT NULL,
    PRIMARY KEY (code, lab_business_day)
  );
`;
