import type { FlagDetail, FlagRaised } from '@orvane/contracts';
import type { FlagArea } from '@orvane/domain';
import type { Outbox, TransactionQueue } from './unit-of-work.ts';

/** The server's notice that it kept a fact which broke a rule, as held on this computer. */
export interface Flag {
  id: string;
  code: string;
  area: FlagArea;
  /** The kind of record it sits on; "flag" for a notice about how another flag was settled. */
  aggregateType: string;
  aggregateId: string;
  detail: FlagDetail;
  raisedAt: string;
  /** The one settlement that counts; null while the flag is open. */
  settled: { by: string | null; at: string; note: string } | null;
}

/** The record that a flag sits on, as far as a list names it and can open it. */
export type FlaggedRecord =
  | { kind: 'patient-invoice'; patientInvoiceId: string; number: string }
  | { kind: 'lab-test'; labTestId: string; testName: string; patientInvoiceId: string; number: string }
  | { kind: 'voucher-entry'; entryKind: string; amountPaise: number; labBusinessDay: string; voided: boolean }
  | { kind: 'vendor-entry'; entryType: string; amountPaise: number; labBusinessDay: string; voided: boolean }
  | { kind: 'cash'; what: 'count' | 'removal'; labBusinessDay: string }
  | { kind: 'patient'; patientId: string; name: string };

/** Flags and their settlements, add-only, each kept once by its id. Lists are newest first. */
export interface FlagStore {
  all(): Flag[];
  open(): Flag[];
  forRecord(aggregateType: string, aggregateId: string): Flag[];
  find(flagId: string): Flag | null;
  /** By flag id; a flag whose record is not held here is left out. */
  records(flags: readonly Flag[]): Map<string, FlaggedRecord>;
  /** Adds a settlement made on this computer, which counts until the server turns it away. */
  settle(settlementId: string, flagId: string, staffId: string, note: string, at: string): void;
  saveFlag(raised: FlagRaised): void;
}

/** What settling a flag receives in a transaction. */
export interface FlagTx {
  flags: FlagStore;
  changes: Outbox;
}

export type FlagUnitOfWork = TransactionQueue<FlagTx>;
