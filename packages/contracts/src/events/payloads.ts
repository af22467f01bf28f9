// The payload schemas for events that this program writes. Events from the server are checked with copies of these schemas that
// drop unknown keys.
import type { z } from 'zod';
import {
  cashDrawerCashRemovedSchema,
  cashDrawerCountedSchema,
  vendorEntryVoidedSchema,
  vendorInvoiceReceivedSchema,
  vendorOpeningBalanceSetSchema,
  voucherEntryRecordedSchema,
  voucherEntryVoidedSchema,
} from '../finance/index.ts';
import { flagRaisedSchema, flagSettledSchema, labTestChainChosenSchema } from '../flags/index.ts';
import {
  patientInvoiceCancelledSchema,
  patientInvoiceDiscountDecidedSchema,
  patientInvoicePlacedSchema,
  patientPaymentTakenSchema,
  patientRefundGivenSchema,
} from '../invoicing/index.ts';
import {
  type LabTestLog,
  labTestLogSchema,
  patientInvoiceHandoverSchema,
  patientOrderOpenedSchema,
} from '../laboratory/index.ts';
import type { EventType } from './event-types.ts';
import { snapshotRevisedSchema } from './snapshots.ts';

/** Returns a schema that accepts only lab test records of the given type. */
const labTestRecord = <Type extends LabTestLog['type']>(type: Type) =>
  labTestLogSchema.refine((record): record is Extract<LabTestLog, { type: Type }> => record.type === type);

/**
 * The payload schemas by event type. Changes to patients are left out, since the domain package checks them. Events that the
 * server records only for itself are left out too.
 */
export const EVENT_PAYLOADS = {
  PatientInvoiceIssued: patientInvoicePlacedSchema,
  PatientPaymentTaken: patientPaymentTakenSchema,
  PatientRefundGiven: patientRefundGivenSchema,
  PatientInvoiceCancelled: patientInvoiceCancelledSchema,
  PatientInvoiceDiscountDecided: patientInvoiceDiscountDecidedSchema,
  PatientOrderOpened: patientOrderOpenedSchema,
  LabTestSampleCollected: labTestRecord('LabTestSampleCollected'),
  LabTestSampleRejected: labTestRecord('LabTestSampleRejected'),
  LabTestSampleCollectionUndone: labTestRecord('LabTestSampleCollectionUndone'),
  LabTestResultsSaved: labTestRecord('LabTestResultsSaved'),
  LabTestSubmitted: labTestRecord('LabTestSubmitted'),
  LabTestReleased: labTestRecord('LabTestReleased'),
  LabTestSentBack: labTestRecord('LabTestSentBack'),
  LabTestRevised: labTestRecord('LabTestRevised'),
  LabTestMarkedNotDone: labTestRecord('LabTestMarkedNotDone'),
  LabTestReopened: labTestRecord('LabTestReopened'),
  LabTestSloBreachReasonAdded: labTestRecord('LabTestSloBreachReasonAdded'),
  LabTestClaimed: labTestRecord('LabTestClaimed'),
  LabTestSourceChanged: labTestRecord('LabTestSourceChanged'),
  PatientInvoiceHandedOver: patientInvoiceHandoverSchema,
  VoucherEntryRecorded: voucherEntryRecordedSchema,
  VoucherEntryVoided: voucherEntryVoidedSchema,
  CashDrawerCounted: cashDrawerCountedSchema,
  CashDrawerCashRemoved: cashDrawerCashRemovedSchema,
  VendorInvoiceReceived: vendorInvoiceReceivedSchema,
  VendorOpeningBalanceSet: vendorOpeningBalanceSetSchema,
  VendorEntryVoided: vendorEntryVoidedSchema,
  SnapshotRevised: snapshotRevisedSchema,
  FlagRaised: flagRaisedSchema,
  FlagSettled: flagSettledSchema,
  LabTestChainChosen: labTestChainChosenSchema,
} as const satisfies Partial<Record<EventType, z.ZodType>>;

export type PayloadType = keyof typeof EVENT_PAYLOADS;
export type EventPayload<Type extends PayloadType> = z.infer<(typeof EVENT_PAYLOADS)[Type]>;
