// Converts sync errors to short codes for the user and the log file. The codes contain no patient data and no texts from the
// server.
import { DomainError } from '@orvane/domain';
import { isDiskFull } from '../store/index.ts';
import {
  BadRequestError,
  BatchTooLargeError,
  LabComputerBlockedError,
  SyncIntegrityError,
  TransportError,
  UpgradeRequiredError,
} from './errors.ts';

/** Thrown if the server's response was incomplete, or if the sync made no progress. */
export class RunFault extends Error {
  override readonly name = 'RunFault';
  readonly code: 'PUSH_INCOMPLETE' | 'PULL_NO_PROGRESS';

  constructor(code: RunFault['code']) {
    super(code);
    this.code = code;
  }
}

export const stopsAllSyncing = (error: unknown): boolean =>
  error instanceof LabComputerBlockedError || error instanceof UpgradeRequiredError || isDiskFull(error);

export type SideStep = 'RECORDS' | 'DIRECTORY' | 'CATALOG' | 'INVOICING' | 'REPORT_SETUP' | 'AUDIT';

/** Returns the error code for a step that can fail without stopping the sync, such as uploading the audit log. */
export function sideProblem(prefix: SideStep, error: unknown): string {
  if (error instanceof TransportError || error instanceof LabComputerBlockedError) return `${prefix}_${error.code}`;
  if (error instanceof UpgradeRequiredError) return `${prefix}_UPGRADE_REQUIRED`;
  if (error instanceof BadRequestError) return `${prefix}_BAD_REQUEST`;
  return `${prefix}_FAILED`;
}

/** What a failed sync changes in the sync status. */
export interface PassFailure {
  lastError: string;
  /** Whether the server responded. Missing if the error doesn't say. */
  online?: boolean;
  upgradeRequired?: true;
  blocked?: true;
  /**
   * Whether the program waits longer before the next syncs. False if waiting longer wouldn't help, for example because the server
   * refuses this computer.
   */
  backsOff: boolean;
}

export function classifySyncError(error: unknown): PassFailure {
  if (error instanceof UpgradeRequiredError) {
    return { lastError: 'UPGRADE_REQUIRED', online: true, upgradeRequired: true, backsOff: false };
  }
  if (error instanceof LabComputerBlockedError) return { lastError: error.code, online: true, blocked: true, backsOff: false };
  if (error instanceof BadRequestError) return { lastError: 'BAD_REQUEST', online: true, backsOff: false };
  if (error instanceof BatchTooLargeError) return { lastError: 'BATCH_TOO_LARGE', online: true, backsOff: true };
  if (error instanceof TransportError) {
    return { lastError: error.code, online: error.code !== 'OFFLINE' && error.code !== 'TIMEOUT', backsOff: true };
  }
  if (error instanceof SyncIntegrityError || error instanceof DomainError || error instanceof RunFault) {
    return { lastError: error.code, online: true, backsOff: true };
  }
  return { lastError: isDiskFull(error) ? 'DISK_FULL' : 'LOCAL_STORE_ERROR', backsOff: true };
}
