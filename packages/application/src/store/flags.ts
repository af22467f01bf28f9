import type { FlagDetail, FlagRaised } from '@orvane/contracts';
import type { FlagArea } from '@orvane/domain';
import type { Outbox, TransactionQueue } from './unit-of-work.ts';

/** A notice from the lab's server that it accepted a record although the record broke a rule. */
export interface Flag {
  id: string;
  code: string;
  area: FlagArea;
  /**
   * The kind of record that the flag is about, such as "patient". A flag can also be about another flag ("flag"), for example if
   * a user without permission marked that flag as settled.
   */
  aggregateType: string;
  aggregateId: string;
  detail: FlagDetail;
  raisedAt: string;
  /** Who dealt with the flag (a warning about a record), when, and with which note. Null while the flag is open. */
  settled: { by: string | null; at: string; note: string } | null;
}

/** The record that a flag (a warning) is about, with the fields needed to list and open the record. */
export type FlaggedRecord =
  | { kind: 'patient-invoice'; patientInvoiceId: string; number: string }
  | { kind: 'lab-test'; labTestId: string; testName: string; patientInvoiceId: string; number: string }
  | { kind: 'voucher-entry'; entryKind: string; amountPaise: number; labBusinessDay: string; voided: boolean }
  | { kind: 'vendor-entry'; entryType: string; amountPaise: number; labBusinessDay: string; voided: boolean }
  | { kind: 'cash'; what: 'count' | 'removal'; labBusinessDay: string }
  | { kind: 'patient'; patientId: string; name: string };

/**
 * Stores flags, which are warnings that a record broke a rule, and how users dealt with them. Entries are only added, never
 * changed.
 */
export interface FlagStore {
  all(): Flag[];
  open(): Flag[];
  forRecord(aggregateType: string, aggregateId: string): Flag[];
  find(flagId: string): Flag | null;
  /** The records that the flags are about, by flag id. Flags whose record isn't on this computer are left out. */
  records(flags: readonly Flag[]): Map<string, FlaggedRecord>;
  /**
   * Stores that a user on this computer has dealt with a flag (a warning about a record). The flag then counts as settled, unless
   * the server refuses this.
   */
  settle(settlementId: string, flagId: string, staffId: string, note: string, at: string): void;
  saveFlag(raised: FlagRaised): void;
}

/** The stores available in a transaction in which a user marks a flag (a warning about a record) as settled. */
export interface FlagTx {
  flags: FlagStore;
  changes: Outbox;
}

export type FlagUnitOfWork = TransactionQueue<FlagTx>;
