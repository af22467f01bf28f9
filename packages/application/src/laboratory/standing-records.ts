// If several computers changed a lab test independently, their records conflict. None of the conflicting records is valid until a
// user chooses whose work to keep.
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

/**
 * A chain of a test's records, each based on the one before. If several computers changed the test independently, each has its
 * own chain. A user then compares the chains and chooses one.
 */
export interface ChainView {
  /**
   * When a user chooses whose work to keep, this id stands for all `records`. It is the id of the last record that can conflict
   * with another computer's work.
   */
  headId: string;
  records: LabTestRecord[];
  /**
   * True if `records` contains a release or revision of results that another computer's records don't contain. A report with
   * these results may have been printed.
   */
  released: boolean;
  results: readonly ResultEntry[];
}

/**
 * Sorts a test's records into chains, in which each record is based on the one before. There are several chains if several
 * computers changed the test independently.
 */
export function testChains(records: readonly LabTestRecord[], choices: readonly ChainChoice[]): LabTestChains {
  // If several computers changed a test independently, a user chooses whose work to keep. An old choice may arrive after a newer
  // one, so the choices are sorted by time.
  const oldestFirst = choices.toSorted(byInstant(({ chosenAt }) => chosenAt));
  return labTestChains(records.map(chainedOf), mergeChainChoices(oldestFirst));
}

/**
 * Returns a test's current state. `split` is true if several computers worked on the test independently, and a user must still
 * choose whose work counts.
 */
export function getCurrentTestState(
  records: readonly LabTestRecord[],
  choices: readonly ChainChoice[],
): { split: boolean; state: LabTestState } {
  const chains = testChains(records, choices);
  return { split: chains.split, state: testState(standingEvents(chains)) };
}

export const foldTest = (records: readonly LabTestRecord[], choices: readonly ChainChoice[]): LabTestState =>
  getCurrentTestState(records, choices).state;

/**
 * Returns a test's valid records, in order. If several computers changed the test independently, `chains` lists each computer's
 * records until a user chooses whose to keep. Until then, only the records common to all of them are valid.
 */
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

/** Returns the records and results of each chain, so that a user can compare the chains and choose one. */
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
  // If only one computer's work is stored, a user has rejected that work, and the chosen work hasn't arrived yet. Only events
  // that don't depend on the choice are valid, such as a user taking over the test.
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
