import type { DiscountInput, DiscountStatus, ItemKind, PatientInvoiceItem, Priority } from '@orvane/contracts';
import type { Totals } from '@orvane/domain';

/** What the counter sends to have priced or placed; the request handlers have checked its limits. */
export interface PatientInvoiceDraft {
  patientId: string;
  patientInvoiceChannelId: string;
  /** The client who sent the patient. */
  clientId: string | null;
  patientInvoiceDoctorId: string | null;
  /** A doctor typed by name, whom the setup need not know. */
  patientInvoiceDoctorName: string | null;
  tags: string[];
  items: DraftItem[];
  discount: DiscountInput | null;
  /** Null takes the channel's. */
  serviceChargePaise: number | null;
  patientPayments: { modeCode: string; amountPaise: number }[];
  /** Null follows the client's own setting. */
  clientPays?: boolean | null | undefined;
  /** What the patient was told it comes to. It is not placed for any other total. */
  toldTotalPaise?: number | undefined;
}

export interface DraftItem {
  kind: ItemKind;
  itemId: string;
  priority: Priority;
  tags: string[];
}

export type PricedItem = Omit<PatientInvoiceItem, 'id'> & { sampleTypes: string[] };

/** A draft as it would be billed now. */
export interface PricedDraft {
  items: PricedItem[];
  clientPays: boolean;
  serviceChargePaise: number;
  taxRateBp: number;
  totals: Totals;
  discountStatus: DiscountStatus;
  /** When the whole order should be ready; null when no item has a turnaround target. */
  readyAt: string | null;
}
