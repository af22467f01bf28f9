// If two computers changed the same lab test independently, a user chooses whose work to keep. This record stores the choice.
import { z } from 'zod';
import { uuid } from '../shared/index.ts';

export const labTestChainChosenSchema = z.object({
  labTestId: uuid,
  /** The id of the last record in the chain that the user chose to keep. A chain is one computer's work on the test. */
  chosenHeadId: uuid,
  /** The id of the last record in each chain that the user discarded. A chain is one computer's work on the test. */
  supersededHeadIds: z.array(uuid).min(1),
});
export type LabTestChainChosen = z.infer<typeof labTestChainChosenSchema>;
