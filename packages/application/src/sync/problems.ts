// The short codes by which a person and the log file hear of a sync's problems: never patient data, never the server's words.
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

/** A pass that stops for a reason that is neither the network's nor a refusal of the server. */
export class RunFault extends Error {
  override readonly name = 'RunFault';
  readonly code: 'PUSH_INCOMPLETE' | 'PULL_NO_PROGRESS';

  constructor(code: RunFault['code']) {
    super(code);
    this.code = code;
  }
}

/** The answers after which nothing of the sync can go on, whatever it was that asked, and a disk that takes none of them. */
export const stopsAllSyncing = (error: unknown): boolean =>
  error instanceof LabComputerBlockedError || error instanceof UpgradeRequiredError || isDiskFull(error);

export type SideStep = 'RECORDS' | 'DIRECTORY' | 'CATALOG' | 'INVOICING' | 'REPORT_SETUP' | 'AUDIT';

/** The problem of a step that fails on its own and leaves the pass complete. */
export function sideProblem(prefix: SideStep, error: unknown): string {
  if (error instanceof TransportError || error instanceof LabComputerBlockedError) return `${prefix}_${error.code}`;
  if (error instanceof UpgradeRequiredError) return `${prefix}_UPGRADE_REQUIRED`;
  if (error instanceof BadRequestError) return `${prefix}_BAD_REQUEST`;
  return `${prefix}_FAILED`;
}

/** What a failed pass says of the sync. */
export interface PassFailure {
  lastError: string;
  /** Whether the server answered; absent when the failure doesn't tell. */
  online?: boolean;
  upgradeRequired?: true;
  blocked?: true;
  /** Whether the next passes wait longer: trying sooner can't help a refused computer, but is no burden either. */
  backsOff: boolean;
}

export function passFailure(error: unknown): PassFailure {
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
