// The whole lab's day, as the lab's server reckons it.
import type { SalesSummary } from '@orvane/contracts';
import { DAY_MS, sum } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { labToday } from '../words/lab-time-zone.ts';

type Api = Pick<Bridge, 'salesSummary' | 'turnaround' | 'counterLimits' | 'getSettings'>;

export type LabFigures = {
  sales: SalesSummary;
  /** Tests released today, late and within their target. */
  late: number;
  withinTarget: number;
  /** Still open, past their target. */
  lateNow: number;
};

/** Net sales of 14 days in paise, the last being today's. */
export type SalesDays = { today: string; days: number[] };

/** The days before today change no more, so they are asked for once. */
export type ChartMemory = { today: string; earlier: number[] };

export const DAYS = 14;

const net = (api: Api, day: string) => api.salesSummary({ from: day, to: day, groupBy: 'none' });

export async function readFigures(api: Api, now: Date): Promise<LabFigures> {
  const day = await labToday(api, now);
  const [sales, { byDepartment, sloBreaches }] = await Promise.all([net(api, day), api.turnaround({ from: day, to: day })]);
  const late = sum(byDepartment, row => row.late);
  // A breach is a test released late or one still open past its target.
  const lateNow = Math.max(0, sloBreaches.length - late);
  return { sales, late, withinTarget: sum(byDepartment, row => row.withinTarget), lateNow };
}

/** `memory` is kept by the caller between readings; a new day starts it anew. */
export async function readChart(api: Api, now: Date, memory: { held: ChartMemory | null }): Promise<SalesDays> {
  const today = await labToday(api, now);
  const netOf = async (day: string) => (await net(api, day)).total.netPaise;
  if (memory.held?.today === today) return { today, days: [...memory.held.earlier, await netOf(today)] };
  const days = await Promise.all(Array.from({ length: DAYS }, (_, index) => netOf(daysBefore(today, DAYS - 1 - index))));
  memory.held = { today, earlier: days.slice(0, -1) };
  return { today, days };
}

export const daysBefore = (day: string, count: number): string =>
  new Date(Date.parse(day) - count * DAY_MS).toISOString().slice(0, 10);
