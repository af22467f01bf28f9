/*
 * Checks how the records of a lab test are sorted into chains, and how a user's choice between
 * chains removes the rejected ones. Most cases are written as short texts such as "b<a", which
 * `chainsOf` turns into events, and it turns the resulting chains back into texts to compare. A
 * property test then shuffles random sets of records, and a long chain checks that size is no
 * problem.
 */
import * as fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import type { ChainedEvent } from './lab-events.ts';
import { type ChosenChain, labTestChains, mergeChainChoices } from './test-chains.ts';
import { minute } from './test-log.fixture.ts';

const made = { at: minute(0), staffId: 'staff' };
const record = (id: string, after: string | null): ChainedEvent => ({ type: 'LabTestSubmitted', id, after, ...made });
const claimed: ChainedEvent = { type: 'LabTestClaimed', id: 'claim', ...made };

/** Reads records written as "id<after", and returns the ids of each chain as a text. */
function chainsOf(records: string, chosen: ChosenChain | null = null): string | string[] {
  // Splitting an empty text gives one empty string, which the filter removes, so that "" stands
  // for no records.
  const events = records
    .split(' ')
    .filter(Boolean)
    .map(text => {
      const [id = '', after] = text.split('<');
      // A text without "<" has no second part and becomes a first record. A claim carries no
      // `after` field, since it belongs to no chain.
      return id === 'claim' ? claimed : record(id, after ?? null);
    });
  const ids = (chain: ChainedEvent[]) => chain.map(({ id }) => id).join(' ');
  const chains = labTestChains(events, chosen);
  // A split result stays a list even if it holds one chain, so the cases can tell ['a b claim']
  // from 'a b claim'.
  return chains.split ? chains.chains.map(ids) : ids(chains.events);
}
const choose = (chosenHeadId: string, ...supersededHeadIds: string[]): ChosenChain => ({ chosenHeadId, supersededHeadIds });

describe('the records of a test', () => {
  // A rejected id rules out each path through it: with b rejected, a b d goes and a c stays. A
  // path with neither the chosen nor a rejected record is kept, as a d is. If the choice leaves
  // nothing, as when c hasn't arrived, the stored chains come back as split, even a single one.
  it.each<[string, string, ChosenChain | null, string | string[]]>([
    ['are an empty chain if there are none', '', null, ''],
    ['are one chain if there is only a claim', 'claim', null, 'claim'],
    ['are put in order, whatever order they arrived in', 'c<b claim a b<a', null, 'a b c claim'],
    ['form two chains at a fork, and a claim is added to both', 'a claim b<a c<a', null, ['a b claim', 'a c claim']],
    ['form two chains if there are two first records', 'a b', null, ['a', 'b']],
    ['start a chain where the record before is missing', 'a b<a d<lost', null, ['a b', 'd']],
    ['form one chain once a user has chosen', 'a b<a c<a', choose('c', 'b'), 'a c'],
    ['are ignored if they continue a rejected chain', 'a b<a c<a d<b', choose('c', 'b'), 'a c'],
    ['form two chains at a new fork after the choice', 'a b<a c<a d<c e<c', choose('c', 'b'), ['a c d', 'a c e']],
    ['form one chain after a second choice', 'a b<a c<a d<c e<c', choose('e', 'b', 'd'), 'a c e'],
    ['keep a chain that was unknown when the choice was made', 'a b<a c<a d<a', choose('c', 'b'), ['a c', 'a d']],
    ['are split if the chosen chain has not arrived yet', 'a b<a claim', choose('c', 'b'), ['a b claim']],
  ])('%s', (_, records, chosen, chains) => expect(chainsOf(records, chosen)).toEqual(chains));

  it('form the same chains in whatever order they arrive', async () => {
    // Each record follows an earlier one or none, so random numbers can describe any set of chains.
    const forest = fc
      .array(fc.nat(), { minLength: 1, maxLength: 12 })
      .map(parents =>
        parents.map((parent, index) => record(`r${index}`, parent % (index + 1) === index ? null : `r${parent % (index + 1)}`)),
      );
    // Pairs each set of records with a full shuffle of it. The minimum length equals the number of
    // records, so none is dropped.
    const arrivals = forest.chain(records =>
      fc.tuple(fc.constant(records), fc.shuffledSubarray(records, { minLength: records.length })),
    );
    // The order of the chains follows the order of arrival at first records and forks, so the
    // chains are sorted before they are compared.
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

  it('may number 50,000, as many as saving automatically can make', () => {
    // A single line in which each record follows the one before. Walking it with one nested call
    // per record could overflow the call stack at this length.
    const records = Array.from({ length: 50_000 }, (_, index) => record(`r${index}`, index === 0 ? null : `r${index - 1}`));
    expect(labTestChains(records, null)).toMatchObject({ split: false, events: { length: 50_000 } });
  });
});

it('merging choices keeps the latest chosen record and all rejected ones', () => {
  expect(mergeChainChoices([])).toBeNull();
  // The ids keep the order in which they were first rejected, so b comes before d and isn't
  // repeated. The earlier choice c is replaced by e, but doesn't become a rejected one.
  expect(mergeChainChoices([choose('c', 'b'), choose('e', 'd', 'b')])).toEqual(choose('e', 'b', 'd'));
});
