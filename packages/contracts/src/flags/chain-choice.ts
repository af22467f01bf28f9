// If two computers changed the same lab test, its records form several chains. This record says which chain a user chose.
import { z } from 'zod';
import { uuid } from '../shared/index.ts';

export const labTestChainChosenSchema = z.object({
  labTestId: uuid,
  /** The id of the last record in the chain that the user chose. */
  chosenHeadId: uuid,
  /** The ids of the last records in the chains that the user discarded. */
  supersededHeadIds: z.array(uuid).min(1),
});
export type LabTestChainChosen = z.infer<typeof labTestChainChosenSchema>;
