// Two computers, each offline, can build on the same record of a test. Each record names the one it follows, so the
// test's records form chains; when they fork, a person chooses online which chain stands.
import type { LabTestChainChosen } from '@orvane/contracts';
import { type ChainedEvent, outsideChains } from './lab-events.ts';

/** Which last record was chosen to stand, and the last records of the chains set aside. */
export type ChosenChain = Pick<LabTestChainChosen, 'chosenHeadId' | 'supersededHeadIds'>;

export type LabTestChains = { split: false; events: ChainedEvent[] } | { split: true; chains: ChainedEvent[][] };

/** All choices of a test, oldest first, as one: the latest head stands, and what was ever set aside stays so. */
export function mergeChainChoices(choices: readonly ChosenChain[]): ChosenChain | null {
  const latest = choices.at(-1);
  if (!latest) return null;
  return {
    chosenHeadId: latest.chosenHeadId,
    supersededHeadIds: [...new Set(choices.flatMap(choice => choice.supersededHeadIds))],
  };
}

/** Cuts a test's events, in stored order, into chains; the outside events join every one of them. */
export function labTestChains(events: readonly ChainedEvent[], chosen: ChosenChain | null): LabTestChains {
  const outside = events.filter(event => outsideChains(event));
  const paths = pathsOf(events.filter(event => !outsideChains(event)));
  const kept = chosen ? paths.filter(path => survives(path, chosen)) : paths;

  // Every path held here was set aside, and the chosen one hasn't arrived: none of them may stand for it.
  const standing = kept.length > 0 ? kept : paths;
  const chains = standing.map(path => [...path, ...outside]);
  if (kept.length > 1 || (kept.length === 0 && paths.length > 0)) return { split: true, chains };
  return { split: false, events: chains[0] ?? outside };
}

/** Work built on the chosen head goes on standing, and so does a chain that the choice didn't know. */
function survives(path: readonly ChainedEvent[], { chosenHeadId, supersededHeadIds }: ChosenChain): boolean {
  const ids = new Set(path.map(({ id }) => id));
  return ids.has(chosenHeadId) || !supersededHeadIds.some(id => ids.has(id));
}

type Linked = Extract<ChainedEvent, { after: string | null }>;

/** Every way from a first record to a last one, depth first. A record whose forerunner isn't held counts as a first one. */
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
