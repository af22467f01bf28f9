import { chainViews, testChains } from '@orvane/application';
import type { LabTestChainChosen } from '@orvane/contracts';
import { recordsOf } from '../books/lab-books.ts';
import { conflict, notFound } from '../refusal.ts';
import type { Ask } from '../routes.ts';

/**
 * Saves which computer's results are valid if two computers worked on the same test. The other computer's results stay stored,
 * but no longer count.
 */
export function chooseChain(
  { lab, param, change }: Ask<'labTestId'>,
  { chosenHeadId }: Pick<LabTestChainChosen, 'chosenHeadId'>,
): LabTestChainChosen {
  const labTestId = param('labTestId');
  const test = recordsOf(lab).tests.get(labTestId);
  if (!test) throw notFound();
  const chains = testChains(test.log, test.choices);
  if (!chains.split) throw conflict('TEST_NOT_SPLIT');
  const heads = chainViews(test.log, chains.chains).map(({ headId }) => headId);
  if (!heads.includes(chosenHeadId)) throw conflict('NOT_A_CHAIN_HEAD');
  const payload = { labTestId, chosenHeadId, supersededHeadIds: heads.filter(id => id !== chosenHeadId) };
  change({ action: 'lab-test-chain.chosen', targetId: labTestId, after: { chosenHeadId } }, {}, [
    { aggregateType: 'lab-test-chain', aggregateId: labTestId, type: 'LabTestChainChosen', payload },
  ]);
  return payload;
}
