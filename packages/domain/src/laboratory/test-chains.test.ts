import * as fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import type { ChainedEvent } from './lab-events.ts';
import { type ChosenChain, labTestChains, mergeChainChoices } from './test-chains.ts';
import { minute } from './test-log.fixture.ts';

const made = { at: minute(0), staffId: 'staff' };
const record = (id: string, after: string | null): ChainedEvent => ({ type: 'LabTestSubmitted', id, after, ...made });
const claimed: ChainedEvent = { type: 'LabTestClaimed', id: 'claim', ...made };

/** Records written as "id<after", as chains of ids. */
function chainsOf(records: string, chosen: ChosenChain | null = null): string | string[] {
  const events = records
    .split(' ')
    .filter(Boolean)
    .map(text => {
      const [id = '', after] = text.split('<');
      return id === 'claim' ? claimed : record(id, after ?? null);
    });
  const ids = (chain: ChainedEvent[]) => chain.map(({ id }) => id).join(' ');
  const chains = labTestChains(events, chosen);
  return chains.split ? chains.chains.map(ids) : ids(chains.events);
}
const choose = (chosenHeadId: string, ...supersededHeadIds: string[]): ChosenChain => ({ chosenHeadId, supersededHeadIds });

describe('the records of a test', () => {
  it.each<[string, string, ChosenChain | null, string | string[]]>([
    ['none at all', '', null, ''],
    ['a claim alone', 'claim', null, 'claim'],
    ['one chain, whatever came first', 'c<b claim a b<a', null, 'a b c claim'],
    ['a fork, and the claim on both sides', 'a claim b<a c<a', null, ['a b claim', 'a c claim']],
    ['two first records', 'a b', null, ['a', 'b']],
    ['a record after one that is not held', 'a b<a d<lost', null, ['a b', 'd']],
    ['a fork that was settled', 'a b<a c<a', choose('c', 'b'), 'a c'],
    ['work on the chain set aside', 'a b<a c<a d<b', choose('c', 'b'), 'a c'],
    ['a fork after the choice', 'a b<a c<a d<c e<c', choose('c', 'b'), ['a c d', 'a c e']],
    ['that fork settled too', 'a b<a c<a d<c e<c', choose('e', 'b', 'd'), 'a c e'],
    ['a fork that the choice did not know', 'a b<a c<a d<a', choose('c', 'b'), ['a c', 'a d']],
    ['one chain, set aside for one not held yet', 'a b<a claim', choose('c', 'b'), ['a b claim']],
  ])('%s', (_, records, chosen, chains) => expect(chainsOf(records, chosen)).toEqual(chains));

  it('give the same chains in whatever order they arrive', async () => {
    // Each record follows an earlier one or none, so the numbers describe any forest.
    const forest = fc
      .array(fc.nat(), { minLength: 1, maxLength: 12 })
      .map(parents =>
        parents.map((parent, index) => record(`r${index}`, parent % (index + 1) === index ? null : `r${parent % (index + 1)}`)),
      );
    const arrivals = forest.chain(records =>
      fc.tuple(fc.constant(records), fc.shuffledSubarray(records, { minLength: records.length })),
    );
    const sorted = (records: ChainedEvent[]) => {
      const chains = labTestChains(records, null);
      return (chains.split ? chains.chains : [chains.events]).map(chain => chain.map(({ id }) => id).join(' ')).sort();
    };
    await fc.assert(
      fc.property(arrivals, ([records, arrived]) => {
        expect(sorted(arrived)).toEqual(sorted(records));
      }),
    );
  });

  it('may be as many as autosave makes', () => {
    const records = Array.from({ length: 50_000 }, (_, index) => record(`r${index}`, index === 0 ? null : `r${index - 1}`));
    expect(labTestChains(records, null)).toMatchObject({ split: false, events: { length: 50_000 } });
  });
});

it('merges choices: the newest head stands and what was set aside stays so', () => {
  expect(mergeChainChoices([])).toBeNull();
  expect(mergeChainChoices([choose('c', 'b'), choose('e', 'd', 'b')])).toEqual(choose('e', 'b', 'd'));
});
