import { calendarDate, hasPermission, sum } from '@orvane/domain';
import type { Clock, MyDayReads, Queued, TimeZoneReader, UseCaseContext } from '../store/index.ts';

/**
 * 36 hours in milliseconds. A search that goes back this far finds all of today's records, even if the clocks change and the day
 * has 25 hours.
 */
export const LOOK_BACK_MS = 129_600_000;

/** A user's own figures for today. A figure is missing if the user may not see it. */
export interface MyDay {
  patientInvoicesMade?: number;
  stillOwed?: { paise: number; patientInvoices: number };
  /** Payments minus refunds, as a total and by payment mode. */
  collected?: { paise: number; byMode: Record<string, number> };
  reportsHandedOver?: number;
  resultsEntered?: number;
}

export class MyDayQuery {
  readonly #deps: { queries: Queued<MyDayReads>; clock: Clock; timeZone: TimeZoneReader };

  constructor(deps: { queries: Queued<MyDayReads>; clock: Clock; timeZone: TimeZoneReader }) {
    this.#deps = deps;
  }

  async run({ actorId: staffId }: Pick<UseCaseContext, 'actorId'>, permissions: readonly string[]): Promise<MyDay> {
    const { queries, clock } = this.#deps;
    const now = clock.now();
    const timeZone = await this.#deps.timeZone();
    const labBusinessDay = calendarDate(now, timeZone);
    const since = new Date(now.getTime() - LOOK_BACK_MS).toISOString();
    const isToday = ({ occurredAt }: { occurredAt: string }) => calendarDate(occurredAt, timeZone) === labBusinessDay;

    const day: MyDay = {};
    if (hasPermission(permissions, 'patient-invoices.manage')) {
      const placed = await queries.patientInvoicesPlaced({ staffId, labBusinessDay });
      day.patientInvoicesMade = placed.count;
      day.stillOwed = { paise: placed.owedPaise, patientInvoices: placed.owedPatientInvoices };
    }
    if (hasPermission(permissions, 'patient-payments.manage')) {
      const taken = await queries.moneyTaken({ staffId, labBusinessDay });
      day.collected = {
        paise: sum(taken, mode => mode.paise),
        byMode: Object.fromEntries(taken.map(({ modeCode, paise }) => [modeCode, paise])),
      };
    }
    if (hasPermission(permissions, 'patient-invoice-reports.print')) {
      const handovers = (await queries.patientInvoiceHandoversSince({ staffId, since })).filter(isToday);
      day.reportsHandedOver = new Set(handovers.map(handover => handover.patientInvoiceId)).size;
    }
    if (hasPermission(permissions, 'lab-test-results.enter')) {
      const submissions = (await queries.submissionsSince({ staffId, since })).filter(isToday);
      day.resultsEntered = new Set(submissions.map(submission => submission.labTestId)).size;
    }
    return day;
  }
}
