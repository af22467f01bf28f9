// Finds the records of a test that count. If two computers changed the test independently, its records form two chains, in which
// each record is based on the one before. Until a user chooses a chain, only the records common to all chains count.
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

/** The work of one computer on a test, as shown to the user who chooses between several. */
export interface ChainView {
  /** The id of the last record in this computer's work. The user's choice is sent and stored as this id. */
  headId: string;
  records: LabTestRecord[];
  /** True if this computer's work includes a release or revision that is missing in the work of the other computers. */
  released: boolean;
  results: readonly ResultEntry[];
}

/**
 * Sorts a test's records into chains, in which each record is based on the one before. There are several chains if several
 * computers changed the test independently.
 */
export function testChains(records: readonly LabTestRecord[], choices: readonly ChainChoice[]): LabTestChains {
  // The user's choices are sorted by time, because they may be stored in another order. For example, an invoice with an old
  // choice can be fetched from the server again.
  const oldestFirst = choices.toSorted(byInstant(({ chosenAt }) => chosenAt));
  return labTestChains(records.map(chainedOf), mergeChainChoices(oldestFirst));
}

/** The current state of a test. `split` is true while a user must choose between the work of several computers. */
export function getCurrentTestState(
  records: readonly LabTestRecord[],
  choices: readonly ChainChoice[],
): { split: boolean; state: LabTestState } {
  const chains = testChains(records, choices);
  return { split: chains.split, state: testState(standingEvents(chains)) };
}

/** Calculates a test's current state from its records. */
export const foldTest = (records: readonly LabTestRecord[], choices: readonly ChainChoice[]): LabTestState =>
  getCurrentTestState(records, choices).state;

/** The records of a test that count, in order. `chains` lists each computer's work while a user must choose between them. */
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

/** Describes the work of each computer on a test, for the user who chooses between them. */
export function chainViews(records: readonly LabTestRecord[], chains: readonly ChainedEvent[][]): ChainView[] {
  const shared = idsOf(sharedEvents(chains));
  return chains.flatMap(chain => {
    const { latestId: headId, results } = testState(chain);
    if (headId === null) return [];
    const released = chain.some(event => isReleaseOrRevision(event) && !shared.has(event.id));
    return [{ headId, records: recordsOf(chain, records), released, results }];
  });
}

const standingEvents = (chains: LabTestChains): ChainedEvent[] => (chains.split ? sharedEvents(chains.chains) : chains.events);

function sharedEvents([first = [], ...others]: readonly ChainedEvent[][]): ChainedEvent[] {
  // A user chose another computer's work on this test, but that work hasn't arrived here yet. Until then, only events that stand
  // outside the chains count, such as claims.
  if (others.length === 0) return first.filter(outsideChains);
  const elsewhere = others.map(idsOf);
  return first.filter(({ id }) => elsewhere.every(chain => chain.has(id)));
}

const idsOf = (events: readonly ChainedEvent[]) => new Set(events.map(({ id }) => id));

export const isReleaseOrRevision = ({ type }: Pick<ChainedEvent, 'type'>): boolean =>
  type === 'LabTestReleased' || type === 'LabTestRevised';

function recordsOf(events: readonly ChainedEvent[], records: readonly LabTestRecord[]): LabTestRecord[] {
  const byId = new Map(records.map(record => [record.id, record]));
  return events.flatMap(({ id }) => byId.get(id) ?? []);
}
