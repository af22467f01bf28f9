/*
 * Checks the short amounts above the chart's bars, the text for money collected by payment mode,
 * and the figures and chart that are computed from server data. The last two run against
 * `serverOf`, a fake API that also records the start date of each sales request. Times are passed
 * in as fixed UTC instants, while the fake lab is in India, 5:30 hours ahead, so the tests can
 * place "now" on either side of the lab's midnight.
 */
import type { SalesQuery, SalesSummary } from '@orvane/contracts';
import { expect, test } from 'vitest';
import { compactRupees } from './compact-rupees.ts';
import { type ChartMemory, readChart, readFigures } from './lab-figures.ts';
import { modesText } from './my-day-tiles.tsx';

// 99,960 is below one lakh, so it is divided by 1,000 and the 99.96 is rounded to 100: "100k", not
// "1L".
test.each([
  [48_300, '48k'],
  [4830, '4.8k'],
  [4850, '4.9k'],
  [150_000, '1.5L'],
  [1000, '1k'],
  [999, '999'],
  [99_960, '100k'],
  [1_234_567, '12L'],
])('an amount of %d rupees is shortened to "%s" above a bar', (rupees, label) => {
  // The table is in rupees, but the function takes paise.
  expect(compactRupees(rupees * 100)).toBe(label);
});

test('the collected money is listed by payment mode, without the modes that collected nothing', () => {
  // The input is in paise. Only zero is left out; a negative sum, where more was paid back than
  // taken, stays.
  expect(modesText({ cash: 50_000, card: 0, UPI: 25_000, cheque: -10_000 })).toBe('Cash ₹500 · UPI ₹250 · cheque -₹100');
  expect(modesText({ cash: 0 })).toBe('');
});

/** A fake server. The sales of each day, in rupees, equal its day of the month. */
function serverOf(breaches: number) {
  const asked: string[] = [];
  const row = { name: '', open: 0, noTarget: 0, medianMinutes: null, slowestMinutes: null };
  const api = {
    async salesSummary({ from }: Partial<SalesQuery>): Promise<SalesSummary> {
      asked.push(String(from));
      const total = {
        grossPaise: 0,
        discountPaise: 0,
        cancellationsPaise: 0,
        serviceChargePaise: 0,
        taxPaise: 0,
        refundedPaise: 0,
        netPaise: Number(from?.slice(8)) * 100,
        collectedByMode: {},
        outstandingPaise: 0,
      };
      return { groups: [], total };
    },
    // Added up over both departments, this gives the 3 within target and 1 late that the test
    // below expects. `sloBreaches` is independent of them and sets `lateNow`.
    turnaround: async () => ({
      byTest: [],
      byDepartment: [
        { ...row, withinTarget: 2, late: 1 },
        { ...row, withinTarget: 1, late: 0 },
      ],
      sloBreaches: Array.from({ length: breaches }, () => ({ labTestId: '', testName: '', minutesLate: 1, reasons: [] })),
    }),
    counterLimits: async () => ({ discountLimitBp: 0, refundLimitPaise: 0, timeZone: 'Asia/Kolkata' }),
    // Refused, so in this fake the time zone is available only from `counterLimits`.
    getSettings: () => Promise.reject(new Error('FORBIDDEN')),
  };
  return { api, asked };
}

test.each([
  [2, 1],
  [0, 0],
])('of %d breaches, those already released late are not counted as late now', async (breaches, lateNow) => {
  const { api, asked } = serverOf(breaches);
  // In the lab's time zone it is 0:30 on 8 November.
  expect(await readFigures(api, new Date('2026-11-07T19:00:00Z'))).toMatchObject({ late: 1, withinTarget: 3, lateNow });
  // A single request, for the lab's date and not the UTC date, which is still 7 November.
  expect(asked).toEqual(['2026-11-08']);
});

test('the chart loads earlier days only once, and again after midnight', async () => {
  const { api, asked } = serverOf(0);
  const memory: { held: ChartMemory | null } = { held: null };
  const first = await readChart(api, new Date('2026-03-02T06:00:00Z'), memory);
  // Fourteen days, from 17 February to 2 March.
  expect(first.days.map(paise => paise / 100)).toEqual([17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 1, 2]);
  expect(await readChart(api, new Date('2026-03-02T07:00:00Z'), memory)).toEqual(first);
  // 14 requests for the first chart and one more for today. `splice(0)` also empties the list, so
  // the count below starts from zero.
  expect(asked.splice(0)).toHaveLength(15);
  // 18:30 UTC is midnight in the lab, so 3 March begins.
  const next = await readChart(api, new Date('2026-03-02T18:30:00Z'), memory);
  // The window has moved by one day and starts at 18 February, which is ₹18 or 1,800 paise. All 14
  // days are requested again.
  expect([next.today, next.days[0], asked.length]).toEqual(['2026-03-03', 1800, 14]);
});
