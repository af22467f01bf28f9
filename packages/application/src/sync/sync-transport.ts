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

export const PROTOCOL_VERSION = 3;

export interface PushedUnits {
  protocolVersion: typeof PROTOCOL_VERSION;
  units: readonly ChangeUnit[];
}

/** The server's version of a patient, and who changed it last. */
export interface CurrentPatient {
  state: PatientState;
  changedBy: CurrentPatientResponse['changedBy'];
}

/**
 * Sends requests to the lab's server. If a request fails, the method throws an error from `errors.ts`. `known` is the version
 * that this computer already has. If there is no newer version, the method returns null. Otherwise it returns the response
 * unchanged, including unknown fields.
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
  /**
   * How far this computer's clock is ahead of the server's, according to the latest response. Null if the response doesn't say.
   */
  clockAheadMs?(): number | null;
  /** Calls `onHint` whenever the server may have new records of this lab. Returns a function that ends the subscription. */
  subscribe?(onHint: () => void): () => void;
}
