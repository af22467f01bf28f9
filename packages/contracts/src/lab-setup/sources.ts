// A source is a machine of the lab or an outside lab that runs tests.
import { z } from 'zod';
import { day, uuid } from '../shared/index.ts';

export const labSourceSchema = z
  .object({
    id: uuid,
    kind: z.enum(['in-house', 'outlab']),
    /** `name` and `retired` come from the record of the machine or outside lab. */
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
    /** The id of the source (machine or outside lab) that runs the test, unless a user moves the test to another source. */
    defaultSourceId: uuid,
    /**
     * The ids of the default source and of all other sources (machines and outside labs) with a cost for the test. Retired
     * sources are included, but can't be chosen any more.
     */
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
  /** All machines and outside labs that run tests for the lab, including retired ones. */
  sources: z.array(labSourceSchema),
  lines: z.array(
    z.object({
      labTestId: uuid,
      patientInvoiceId: uuid,
      patientInvoiceNumber: z.string(),
      patientName: z.string(),
      testId: uuid,
      testName: z.string(),
      /** The id of the source (machine or outside lab) that runs the test now. */
      sourceId: uuid,
      /** The ids of the machines and outside labs to which the test may be moved. */
      sourceIds: z.array(uuid),
      patientInvoiceCancelled: z.boolean(),
    }),
  ),
});
export type SourceDayAnswer = z.infer<typeof sourceDayAnswerSchema>;
