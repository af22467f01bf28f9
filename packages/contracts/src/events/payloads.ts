// The strict record that each event type's payload is written by; a pulled payload is read through a loosened copy of it.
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
import { labTestLogSchema, patientInvoiceHandoverSchema, patientOrderOpenedSchema } from '../laboratory/index.ts';
import { snapshotRevisedSchema } from './snapshots.ts';

/** Patients are missing, whose details keep the rules of patients, and so are the records that the server keeps to itself. */
export const EVENT_PAYLOADS = {
  PatientInvoiceIssued: patientInvoicePlacedSchema,
  PatientPaymentTaken: patientPaymentTakenSchema,
  PatientRefundGiven: patientRefundGivenSchema,
  PatientInvoiceCancelled: patientInvoiceCancelledSchema,
  PatientInvoiceDiscountDecided: patientInvoiceDiscountDecidedSchema,
  PatientOrderOpened: patientOrderOpenedSchema,
  LabTestSampleCollected: labTestLogSchema,
  LabTestSampleRejected: labTestLogSchema,
  LabTestSampleCollectionUndone: labTestLogSchema,
  LabTestResultsSaved: labTestLogSchema,
  LabTestSubmitted: labTestLogSchema,
  LabTestReleased: labTestLogSchema,
  LabTestSentBack: labTestLogSchema,
  LabTestRevised: labTestLogSchema,
  LabTestMarkedNotDone: labTestLogSchema,
  LabTestReopened: labTestLogSchema,
  LabTestSloBreachReasonAdded: labTestLogSchema,
  LabTestClaimed: labTestLogSchema,
  LabTestSourceChanged: labTestLogSchema,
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
} as const satisfies Record<string, z.ZodType>;

/** An event type whose payload has a record in the shared contracts. */
export type PayloadType = keyof typeof EVENT_PAYLOADS;
export type EventPayload<Type extends PayloadType> = z.infer<(typeof EVENT_PAYLOADS)[Type]>;
