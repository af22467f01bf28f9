// The services and checks shared by the operations on lab tests, such as `CollectSamples`.
import type { ApprovalMode, ReportSetup } from '@orvane/contracts';
import { DomainError } from '@orvane/domain';
import type { Clock, Ids, ReportSetupReader, UnitOfWork } from '../store/index.ts';

export interface LabDeps {
  /** Runs transactions, and starts a sync after each one that changed something. */
  uow: UnitOfWork;
  clock: Clock;
  ids: Ids;
  reportSetup: ReportSetupReader;
}

export abstract class LabCommand<Deps extends LabDeps = LabDeps> {
  protected readonly deps: Deps;

  constructor(deps: Deps) {
    this.deps = deps;
  }
}

/** Checks the identity of the logged-in user before a sensitive step. */
export interface SensitiveConfirmation {
  /** Returns whether `secret` is the user's password or PIN. */
  confirm(secret: string): Promise<boolean>;
}

/** The report setup as last synced. `mode` says whether results need approval. */
export interface HeldReportSetup {
  mode: ApprovalMode;
  setup: ReportSetup | null;
}

export async function readReportSetup(reader: ReportSetupReader): Promise<HeldReportSetup> {
  const setup = await reader.current();
  return { mode: setup?.approvalMode ?? 'automatic', setup };
}

/** Throws if `secret` isn't the active user's password or PIN. */
export async function confirmSecret(sensitive: SensitiveConfirmation, secret: string): Promise<void> {
  if (await sensitive.confirm(secret)) return;
  throw new DomainError('WRONG_SECRET', 'The password or PIN is not right.');
}
