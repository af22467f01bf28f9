// What the laboratory's commands run on, and the steps that come before their transaction.
import type { ApprovalMode, ReportSetup } from '@orvane/contracts';
import { DomainError } from '@orvane/domain';
import type { Clock, Ids, ReportSetupReader, UnitOfWork } from '../store/index.ts';

export interface LabDeps {
  /** Asks for a sync once the work has committed. */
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

/** Confirms that the person at the computer is the one logged in. */
export interface SensitiveConfirmation {
  /** Takes their password or PIN. */
  confirm(secret: string): Promise<boolean>;
}

/** The report setup as last synced, and how the lab releases results under it. */
export interface HeldReportSetup {
  mode: ApprovalMode;
  setup: ReportSetup | null;
}

export async function readReportSetup(reader: ReportSetupReader): Promise<HeldReportSetup> {
  const setup = await reader.current();
  return { mode: setup?.approvalMode ?? 'automatic', setup };
}

export async function confirmSecret(sensitive: SensitiveConfirmation, secret: string): Promise<void> {
  if (await sensitive.confirm(secret)) return;
  throw new DomainError('WRONG_SECRET', 'The password or PIN is not right.');
}
