// A person's choice between the chains of a lab test that was worked on two computers.
import { z } from 'zod';
import { uuid } from '../shared/index.ts';

export const labTestChainChosenSchema = z.object({
  labTestId: uuid,
  /** The latest record of the chain that stands. */
  chosenHeadId: uuid,
  /** The latest records of the chains set aside. */
  supersededHeadIds: z.array(uuid).min(1),
});
export type LabTestChainChosen = z.infer<typeof labTestChainChosenSchema>;
