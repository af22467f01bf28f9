// What of a test's log stands. A test worked on two computers has chains that differ: until a person chooses one of them,
// only what every chain holds counts.
import type { ResultEntry } from '@orvane/contracts';
import {
  byInstant,
  type ChainedEvent,
  type LabTestChains,
  type LabTestState,
  labTestChains,
  mergeChainChoices,
  outsideChains,
  testState,
} from '@orvane/domain';
import type { ChainChoice, LabTestRecord } from '../store/index.ts';
import { chainedOf } from './record-views.ts';

/** One chain of a split test, as the person who chooses between them reads it. */
export interface ChainView {
  /** Its last record that others can follow: what a choice names. */
  headId: string;
  records: LabTestRecord[];
  /** A result was released or revised on this chain alone. */
  released: boolean;
  results: readonly ResultEntry[];
}

/** Cuts every record held of a test into its chains. */
export function testChains(records: readonly LabTestRecord[], choices: readonly ChainChoice[]): LabTestChains {
  // An old choice can be stored after a newer one, when its invoice is fetched back; the time of choosing decides.
  const oldestFirst = choices.toSorted(byInstant(({ chosenAt }) => chosenAt));
  return labTestChains(records.map(chainedOf), mergeChainChoices(oldestFirst));
}

/** What has become of a test, and whether it waits for a choice between its chains. */
export function testStanding(
  records: readonly LabTestRecord[],
  choices: readonly ChainChoice[],
): { split: boolean; state: LabTestState } {
  const chains = testChains(records, choices);
  return { split: chains.split, state: testState(standingEvents(chains)) };
}

export const foldTest = (records: readonly LabTestRecord[], choices: readonly ChainChoice[]): LabTestState =>
  testStanding(records, choices).state;

/** The records that stand, in order, and each chain while the test is split. */
export function standingRecords(
  records: readonly LabTestRecord[],
  choices: readonly ChainChoice[],
): { records: LabTestRecord[]; chains: ChainView[] | null } {
  const chains = testChains(records, choices);
  return {
    records: recordsOf(standingEvents(chains), records),
    chains: chains.split ? chainViews(records, chains.chains) : null,
  };
}

export function chainViews(records: readonly LabTestRecord[], chains: readonly ChainedEvent[][]): ChainView[] {
  const shared = idsOf(sharedEvents(chains));
  return chains.flatMap(chain => {
    const { latestId: headId, results } = testState(chain);
    if (headId === null) return [];
    const released = chain.some(event => isRelease(event) && !shared.has(event.id));
    return [{ headId, records: recordsOf(chain, records), released, results }];
  });
}

const standingEvents = (chains: LabTestChains): ChainedEvent[] => (chains.split ? sharedEvents(chains.chains) : chains.events);

function sharedEvents([first = [], ...others]: readonly ChainedEvent[][]): ChainedEvent[] {
  // A lone chain was set aside for one that isn't held yet, so nothing that was done on it stands.
  if (others.length === 0) return first.filter(outsideChains);
  const elsewhere = others.map(idsOf);
  return first.filter(({ id }) => elsewhere.every(chain => chain.has(id)));
}

const idsOf = (events: readonly ChainedEvent[]) => new Set(events.map(({ id }) => id));

export const isRelease = ({ type }: Pick<ChainedEvent, 'type'>): boolean =>
  type === 'LabTestReleased' || type === 'LabTestRevised';

function recordsOf(events: readonly ChainedEvent[], records: readonly LabTestRecord[]): LabTestRecord[] {
  const byId = new Map(records.map(record => [record.id, record]));
  return events.flatMap(({ id }) => byId.get(id) ?? []);
}
