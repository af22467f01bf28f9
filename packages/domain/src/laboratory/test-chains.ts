// Sorts the records of a lab test into chains, in which each record names the one before it. If two offline computers both
// continue from the same record, the chain forks. A user then chooses online which chain is valid.
import type { LabTestChainChosen } from '@orvane/contracts';
import { type ChainedEvent, outsideChains } from './lab-events.ts';

/**
 * If several computers changed a lab test independently, a user chooses which computer's records to keep. A head id is the id of
 * a computer's last record, and stands for all its records of this test.
 */
export type ChosenChain = Pick<LabTestChainChosen, 'chosenHeadId' | 'supersededHeadIds'>;

export type LabTestChains = { split: false; events: ChainedEvent[] } | { split: true; chains: ChainedEvent[][] };

/**
 * Merges several decisions about whose work on a test is valid; `choices` must be oldest first. The work chosen last is valid,
 * even if it was rejected before. Other rejected work stays rejected.
 */
export function mergeChainChoices(choices: readonly ChosenChain[]): ChosenChain | null {
  const latest = choices.at(-1);
  if (!latest) return null;
  return {
    chosenHeadId: latest.chosenHeadId,
    supersededHeadIds: [...new Set(choices.flatMap(choice => choice.supersededHeadIds))],
  };
}

/**
 * Groups the events of a lab test into chains. If several computers changed the test independently, each computer's work is a
 * chain. Once a user has chosen one (`chosen`), the rejected chains are left out. Events that stand alone, such as a staff member
 * taking over the test, are added to every chain.
 */
export function labTestChains(events: readonly ChainedEvent[], chosen: ChosenChain | null): LabTestChains {
  const outside = events.filter(event => outsideChains(event));
  const paths = pathsOf(events.filter(event => !outsideChains(event)));
  const kept = chosen ? paths.filter(path => survives(path, chosen)) : paths;

  // Each chain holds one computer's records. If only rejected chains are stored, the chain that the user chose hasn't arrived
  // yet. Until it arrives, all stored chains are returned with `split: true`.
  const standing = kept.length > 0 ? kept : paths;
  const chains = standing.map(path => [...path, ...outside]);
  if (kept.length > 1 || (kept.length === 0 && paths.length > 0)) return { split: true, chains };
  return { split: false, events: chains[0] ?? outside };
}

/**
 * Returns whether one computer's records (`path`) are valid after a user has chosen between the records of several computers.
 * They are valid if they contain the chosen record. Records that arrived after the choice are also valid if they contain no
 * rejected record.
 */
function survives(path: readonly ChainedEvent[], { chosenHeadId, supersededHeadIds }: ChosenChain): boolean {
  const ids = new Set(path.map(({ id }) => id));
  return ids.has(chosenHeadId) || !supersededHeadIds.some(id => ids.has(id));
}

type Linked = Extract<ChainedEvent, { after: string | null }>;

/**
 * The field `after` holds the id of the previous record, so the records form trees. Returns every path from a root to a leaf,
 * depth first. A record is also a root if the previous record isn't on this computer.
 */
function pathsOf(records: readonly Linked[]): Linked[][] {
  const byId = new Map(records.map(record => [record.id, record]));
  const parentOf = ({ after }: Linked) => (after === null ? undefined : byId.get(after));
  const children = Map.groupBy(records, parentOf);

  const paths: Linked[][] = [];
  const open = [...(children.get(undefined) ?? [])].reverse();
  for (let record = open.pop(); record; record = open.pop()) {
    const next = children.get(record);
    if (next) open.push(...next.toReversed());
    else paths.push(pathTo(record, parentOf));
  }
  return paths;
}

function pathTo(last: Linked, parentOf: (record: Linked) => Linked | undefined): Linked[] {
  const path: Linked[] = [];
  for (let record: Linked | undefined = last; record; record = parentOf(record)) path.push(record);
  return path.reverse();
}
