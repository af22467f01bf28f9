import type { DiscountInput, DiscountStatus, ItemKind, PatientInvoiceItem, Priority } from '@orvane/contracts';
import type { Totals } from '@orvane/domain';

/**
 * An invoice as entered at the front desk, before it is priced and saved. The request handlers have checked lengths and limits.
 */
export interface PatientInvoiceDraft {
  patientId: string;
  patientInvoiceChannelId: string;
  /** The client who sent the patient. */
  clientId: string | null;
  patientInvoiceDoctorId: string | null;
  /** The doctor's name, if it was typed instead of chosen from the lab's list. */
  patientInvoiceDoctorName: string | null;
  tags: string[];
  items: DraftItem[];
  discount: DiscountInput | null;
  /**
   * The service charge that the user entered. If null, the service charge of the invoice's channel (how the patient came to the
   * lab) is used.
   */
  serviceChargePaise: number | null;
  patientPayments: { modeCode: string; amountPaise: number }[];
  /** Whether the client pays instead of the patient. If null, the client's own setting is used. */
  clientPays?: boolean | null | undefined;
  /** The total that the patient was told. If the current total differs, the invoice isn't placed. */
  toldTotalPaise?: number | undefined;
}

export interface DraftItem {
  kind: ItemKind;
  itemId: string;
  priority: Priority;
  tags: string[];
}

export type PricedItem = Omit<PatientInvoiceItem, 'id'> & {
  sampleTypes: string[];
  /** The code of another item in the draft that already contains all tests of this item. Null if there is no such item. */
  includedIn: string | null;
};

export interface PricedDraft {
  items: PricedItem[];
  clientPays: boolean;
  serviceChargePaise: number;
  taxRateBp: number;
  totals: Totals;
  discountStatus: DiscountStatus;
  /** When the results of all tests should be ready. Null if no test has a turnaround target. */
  readyAt: string | null;
}
