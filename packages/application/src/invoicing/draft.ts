import type { DiscountInput, DiscountStatus, ItemKind, PatientInvoiceItem, Priority } from '@orvane/contracts';
import type { Totals } from '@orvane/domain';

/** An invoice as entered at the counter, before it is priced or placed. The request handlers have checked lengths and limits. */
export interface PatientInvoiceDraft {
  patientId: string;
  patientInvoiceChannelId: string;
  /** The client who sent the patient. */
  clientId: string | null;
  patientInvoiceDoctorId: string | null;
  /** The name of a doctor who isn't chosen from the lab's list. */
  patientInvoiceDoctorName: string | null;
  tags: string[];
  items: DraftItem[];
  discount: DiscountInput | null;
  /** Null means the service charge of the channel. */
  serviceChargePaise: number | null;
  patientPayments: { modeCode: string; amountPaise: number }[];
  /** Null means the client's own setting. */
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
  /** The code of another item of the draft that already has all tests of this one; null if there is none. */
  includedIn: string | null;
};

/** A draft with its current prices. */
export interface PricedDraft {
  items: PricedItem[];
  clientPays: boolean;
  serviceChargePaise: number;
  taxRateBp: number;
  totals: Totals;
  discountStatus: DiscountStatus;
  /** When the results of all tests should be ready. Null if no item has a turnaround target. */
  readyAt: string | null;
}
