// Creates the context of each request: the user, the user's limits for discounts and refunds, and the lab's time zone. The limits
// and the time zone are read from this computer's database, never from the request.
import type { CounterContext, DirectoryLimits, FinanceContext, LabContext, UseCaseContext } from '@orvane/application';
import { DEFAULT_TIME_ZONE } from '@orvane/contracts';
import type Database from 'better-sqlite3-multiple-ciphers';
import { directoryLimits, directorySloAtRiskPercent, directoryTimeZone } from './repositories/directory.ts';
import type { QueuedCall } from './repositories/transaction-queue.ts';

export const DEFAULT_SLO_AT_RISK_PERCENT = 80;

/** The limits of a person who is not on the staff list. */
const NOTHING_TO_GIVE_AWAY: DirectoryLimits = { discountLimitBp: 0, refundLimitPaise: 0 };

export type RequestContexts = ReturnType<typeof createRequestContexts>;

export function createRequestContexts(db: Database, queued: QueuedCall) {
  const limitsOf = (staffId: string) => directoryLimits(db, staffId) ?? NOTHING_TO_GIVE_AWAY;
  const timeZone = () => directoryTimeZone(db) ?? DEFAULT_TIME_ZONE;
  const counter = (request: UseCaseContext): CounterContext => ({
    ...request,
    ...limitsOf(request.actorId),
    timeZone: timeZone(),
  });
  return {
    timeZone: () => queued(timeZone),
    limits: (staffId: string) => queued(() => limitsOf(staffId)),
    counter: (request: UseCaseContext) => queued(() => counter(request)),
    lab: (request: UseCaseContext): Promise<LabContext> =>
      queued(() => ({
        ...counter(request),
        sloAtRiskPercent: directorySloAtRiskPercent(db) ?? DEFAULT_SLO_AT_RISK_PERCENT,
      })),
    finance: (request: UseCaseContext, permissions: readonly string[]): Promise<FinanceContext> =>
      queued(() => ({ ...request, permissions: [...permissions], timeZone: timeZone() })),
  };
}
