// Where tests run: on the lab's own equipment or at an outlab, which of them each test may use, and a source's day of work.
import { z } from 'zod';
import { day, uuid } from '../shared/index.ts';

export const labSourceSchema = z
  .object({
    id: uuid,
    kind: z.enum(['in-house', 'outlab']),
    /** The equipment's or the vendor's own name, and its own flag below. */
    name: z.string(),
    equipmentId: uuid.nullable(),
    vendorId: uuid.nullable(),
    retired: z.boolean(),
  })
  .refine(
    ({ kind, equipmentId, vendorId }) =>
      kind === 'in-house' ? equipmentId !== null && vendorId === null : equipmentId === null && vendorId !== null,
    'An in-house source has an equipment, and an outlab source has a vendor',
  );
export type LabSource = z.infer<typeof labSourceSchema>;

export const testSourcesSchema = z
  .object({
    testId: uuid,
    /** Where the test runs unless it is moved. */
    defaultSourceId: uuid,
    /** The default and every other source that has a rate for the test. */
    sourceIds: z.array(uuid),
  })
  .refine(({ defaultSourceId, sourceIds }) => sourceIds.includes(defaultSourceId), {
    path: ['sourceIds'],
    message: 'The sources include the default',
  });
export type TestSources = z.infer<typeof testSourcesSchema>;

export const sourceDayQuerySchema = z.strictObject({ day });

export const sourceDayAnswerSchema = z.object({
  day,
  /** Every source of the setup, retired ones too. */
  sources: z.array(labSourceSchema),
  lines: z.array(
    z.object({
      labTestId: uuid,
      patientInvoiceId: uuid,
      patientInvoiceNumber: z.string(),
      patientName: z.string(),
      testId: uuid,
      testName: z.string(),
      /** Where it runs now. */
      sourceId: uuid,
      /** Where it may be moved to. */
      sourceIds: z.array(uuid),
      patientInvoiceCancelled: z.boolean(),
    }),
  ),
});
export type SourceDayAnswer = z.infer<typeof sourceDayAnswerSchema>;
