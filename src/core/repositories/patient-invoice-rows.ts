import type {
  CancellationRecord,
  DiscountDecisionRecord,
  MoneyRecord,
  PatientPaymentRecord,
  PatientRefundRecord,
  StoredPatientInvoice,
} from '@orvane/application';
import type { PatientInvoiceItem } from '@orvane/contracts';
import { columns, listEveryField } from './sql.ts';

export const INVOICE_FIELDS = listEveryField<InvoiceRow>()([
  'id',
  'labId',
  'labComputerId',
  'staffId',
  'placedAt',
  'number',
  'patientId',
  'patientInvoiceChannelId',
  'clientId',
  'clientPays',
  'patientInvoiceDoctorId',
  'patientInvoiceDoctorName',
  'tags',
  'discount',
  'discountStatus',
  'serviceChargePaise',
  'taxRateBp',
  'grossPaise',
  'discountPaise',
  'taxPaise',
  'totalPaise',
  'readyAt',
  'labBusinessDay',
]);

export const invoiceColumns = columns(INVOICE_FIELDS, 'patient_invoice');

export type InvoiceRow = Omit<StoredPatientInvoice, 'items' | 'tags' | 'discount' | 'clientPays'> & {
  tags: string;
  discount: string | null;
  clientPays: 0 | 1;
};

export const invoiceOf = (row: InvoiceRow, items: PatientInvoiceItem[]): StoredPatientInvoice => ({
  ...row,
  clientPays: row.clientPays === 1,
  tags: JSON.parse(row.tags),
  discount: row.discount && JSON.parse(row.discount),
  items,
});

export const ITEM_FIELDS = listEveryField<ItemRow>()([
  'id',
  'patientInvoiceId',
  'position',
  'kind',
  'itemId',
  'shortCode',
  'name',
  'pricePaise',
  'priority',
  'tags',
  'sloMinutes',
]);

export const itemColumns = columns(ITEM_FIELDS);

export type ItemRow = Omit<PatientInvoiceItem, 'tags'> & { patientInvoiceId: string; position: number; tags: string };

export const itemOf = ({ patientInvoiceId: _invoice, position: _position, ...item }: ItemRow): PatientInvoiceItem => ({
  ...item,
  tags: JSON.parse(item.tags),
});

export const MONEY_FIELDS = listEveryField<MoneyRow>()([
  'id',
  'patientInvoiceId',
  'type',
  'amountPaise',
  'modeCode',
  'reason',
  'decision',
  'staffId',
  'occurredAt',
  'labBusinessDay',
  'labComputerId',
]);

export const moneyColumns = columns(MONEY_FIELDS);

type Without<Field extends 'amountPaise' | 'modeCode' | 'reason' | 'decision'> = Record<Field, null>;

/**
 * A money record as a row of the database table `patient_invoice_event`. Columns that this kind of record doesn't use are null.
 */
export type MoneyRow =
  | (PatientPaymentRecord & Without<'reason' | 'decision'>)
  | (PatientRefundRecord & Without<'decision'>)
  | (CancellationRecord & Without<'amountPaise' | 'modeCode' | 'decision'>)
  | (DiscountDecisionRecord & Without<'amountPaise' | 'modeCode' | 'reason'>);

export const createMoneyRow = (record: MoneyRecord): MoneyRow => ({
  amountPaise: null,
  modeCode: null,
  reason: null,
  decision: null,
  ...record,
});

export function moneyRecordOf(row: MoneyRow): MoneyRecord {
  const { id, patientInvoiceId, staffId, labComputerId, occurredAt, labBusinessDay } = row;
  const common = { id, patientInvoiceId, staffId, labComputerId, occurredAt, labBusinessDay };
  switch (row.type) {
    case 'PatientPaymentTaken':
      return { ...common, type: row.type, amountPaise: row.amountPaise, modeCode: row.modeCode };
    case 'PatientRefundGiven':
      return { ...common, type: row.type, amountPaise: row.amountPaise, modeCode: row.modeCode, reason: row.reason };
    case 'PatientInvoiceCancelled':
      return { ...common, type: row.type, reason: row.reason };
    case 'PatientInvoiceDiscountDecided':
      return { ...common, type: row.type, decision: row.decision };
  }
}
