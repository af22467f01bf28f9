// Loads today's figures for the whole lab, and the sales of the last 14 days, from the server.
import type { SalesSummary } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { daysBefore } from '../finance/report-days.ts';
import { labToday } from '../reading/lab-time-zone.ts';

type Api = Pick<Bridge, 'salesSummary' | 'turnaround' | 'counterLimits' | 'getSettings'>;

export type LabFigures = {
  sales: SalesSummary;
  /** The number of tests released today after their target time. `withinTarget` counts those released in time. */
  late: number;
  withinTarget: number;
  /** The number of tests that are still open although their target time has passed. */
  lateNow: number;
};

/** The net sales of the last 14 days in paise, ending with today. */
export type SalesDays = { today: string; days: number[] };

/** The sales before `today`. They no longer change, so they are loaded only once a day. */
export type ChartMemory = { today: string; earlier: number[] };

export const DAYS = 14;

const net = (api: Api, day: string) => api.salesSummary({ from: day, to: day, groupBy: 'none' });

export async function readFigures(api: Api, now: Date): Promise<LabFigures> {
  const day = await labToday(api, now);
  const [sales, { byDepartment, sloBreaches }] = await Promise.all([net(api, day), api.turnaround({ from: day, to: day })]);
  const late = sum(byDepartment, row => row.late);
  // `sloBreaches` contains the tests released late and the open tests past their target time.
  const lateNow = Math.max(0, sloBreaches.length - late);
  return { sales, late, withinTarget: sum(byDepartment, row => row.withinTarget), lateNow };
}

/** `memory` stores the sales of earlier days between calls. They are loaded again when the day changes. */
export async function readChart(api: Api, now: Date, memory: { held: ChartMemory | null }): Promise<SalesDays> {
  const today = await labToday(api, now);
  const netOf = async (day: string) => (await net(api, day)).total.netPaise;
  if (memory.held?.today === today) return { today, days: [...memory.held.earlier, await netOf(today)] };
  const days = await Promise.all(Array.from({ length: DAYS }, (_, index) => netOf(daysBefore(today, DAYS - 1 - index))));
  memory.held = { today, earlier: days.slice(0, -1) };
  return { today, days };
}
