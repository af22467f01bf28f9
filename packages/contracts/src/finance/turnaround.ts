// The report of how long tests took, compared with their turnaround targets.
import { z } from 'zod';
import { uuid } from '../shared/index.ts';

export const turnaroundRow = z.object({
  name: z.string(),
  withinTarget: z.int(),
  late: z.int(),
  open: z.int(),
  noTarget: z.int(),
  medianMinutes: z.number().nullable(),
  slowestMinutes: z.number().nullable(),
});
export type TurnaroundRow = z.infer<typeof turnaroundRow>;

export const turnaroundReportSchema = z.object({
  byTest: z.array(turnaroundRow),
  byDepartment: z.array(turnaroundRow),
  sloBreaches: z.array(
    z.object({ labTestId: uuid, testName: z.string(), minutesLate: z.number(), reasons: z.array(z.string()) }),
  ),
});
export type TurnaroundReport = z.infer<typeof turnaroundReportSchema>;
