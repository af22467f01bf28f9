import type {
  AuditUploadResponse,
  CatalogSnapshot,
  ChangeUnit,
  CurrentPatientResponse,
  Directory,
  EarlierResults,
  InvoicingSetup,
  LocalAuditLogEvent,
  PullResponse,
  PushResponse,
  RecordsResponse,
  ReportSetup,
} from '@orvane/contracts';
import type { PatientState } from '@orvane/domain';
import type { RecordRef } from './apply-pulled.ts';
import type { LogEntries, ReportPicture } from './sync-store.ts';

/** The version of the sync protocol that this application speaks. */
export const PROTOCOL_VERSION = 3;

export interface PushedUnits {
  protocolVersion: typeof PROTOCOL_VERSION;
  units: readonly ChangeUnit[];
}

/** A patient as the server holds it, and who changed it last. */
export interface CurrentPatient {
  state: PatientState;
  changedBy: CurrentPatientResponse['changedBy'];
}

/**
 * The lab's server, asked with this computer's own token. Every failure is one of the sync's error types. A snapshot is null
 * when the revision named as known is the current one; else it is the body exactly as sent.
 */
export interface SyncTransport {
  push(request: PushedUnits): Promise<PushResponse>;
  pull(after: string, limit: number): Promise<PullResponse>;
  start(): Promise<{ position: string; entries: LogEntries }>;
  fetchRecords(ref: RecordRef): Promise<RecordsResponse>;
  fetchEarlierResults(patientId: string): Promise<EarlierResults>;
  fetchDirectory(): Promise<Directory>;
  fetchCatalog(known: string | null): Promise<CatalogSnapshot | null>;
  fetchInvoicingSetup(known: number | null): Promise<InvoicingSetup | null>;
  fetchReportSetup(known: string | null): Promise<ReportSetup | null>;
  fetchAsset(id: string): Promise<ReportPicture>;
  pushAudit(events: readonly LocalAuditLogEvent[]): Promise<AuditUploadResponse>;
  /** How far this computer's clock is ahead of the server's, by its latest answer; null where that doesn't tell. */
  clockAheadMs?(): number | null;
  /** Calls back whenever the lab's log may hold something new, until the answered function is called. */
  subscribe?(onHint: () => void): () => void;
}
