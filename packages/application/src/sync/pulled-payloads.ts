// Schemas for the records that the server sends. They drop unknown keys, which a newer version of the application may have added.
// The schemas in `EVENT_PAYLOADS` check records before sending, and refuse unknown keys.
import { EVENT_PAYLOADS, labTestLogSchema, loosen } from '@orvane/contracts';

export const pulledPatientInvoicePlaced = loosen(EVENT_PAYLOADS.PatientInvoiceIssued);
export const pulledPatientPaymentTaken = loosen(EVENT_PAYLOADS.PatientPaymentTaken);
export const pulledPatientRefundGiven = loosen(EVENT_PAYLOADS.PatientRefundGiven);
export const pulledPatientInvoiceCancelled = loosen(EVENT_PAYLOADS.PatientInvoiceCancelled);
export const pulledPatientInvoiceDiscountDecided = loosen(EVENT_PAYLOADS.PatientInvoiceDiscountDecided);
export const pulledPatientOrderOpened = loosen(EVENT_PAYLOADS.PatientOrderOpened);
export const pulledPatientInvoiceHandover = loosen(EVENT_PAYLOADS.PatientInvoiceHandedOver);
export const pulledLabTestLog = loosen(labTestLogSchema);
export const pulledLabTestChainChosen = loosen(EVENT_PAYLOADS.LabTestChainChosen);
export const pulledVoucherEntryRecorded = loosen(EVENT_PAYLOADS.VoucherEntryRecorded);
export const pulledVoucherEntryVoided = loosen(EVENT_PAYLOADS.VoucherEntryVoided);
export const pulledVendorEntryVoided = loosen(EVENT_PAYLOADS.VendorEntryVoided);
export const pulledCashDrawerCounted = loosen(EVENT_PAYLOADS.CashDrawerCounted);
export const pulledCashDrawerCashRemoved = loosen(EVENT_PAYLOADS.CashDrawerCashRemoved);
export const pulledVendorInvoiceReceived = loosen(EVENT_PAYLOADS.VendorInvoiceReceived);
export const pulledVendorOpeningBalanceSet = loosen(EVENT_PAYLOADS.VendorOpeningBalanceSet);
export const pulledSnapshotRevised = loosen(EVENT_PAYLOADS.SnapshotRevised);
export const pulledFlagRaised = loosen(EVENT_PAYLOADS.FlagRaised);
export const pulledFlagSettled = loosen(EVENT_PAYLOADS.FlagSettled);
