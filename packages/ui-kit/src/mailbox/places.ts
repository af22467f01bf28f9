// Where the rows of a list stand. People press for the row that they last saw at a place, so none moves while they work.
import type { MailboxItem } from './arrange.ts';

type Rows = readonly MailboxItem[];

/**
 * The rows where they stood, each as `items` has it now. One that `items` lacks stays as it looked last; a new one comes in after
 * the row of its group that it follows there, or above those that stand in it.
 */
export function keepRowOrder(stood: Rows, items: Rows): Rows {
  if (haveSameRowOrder(stood, items)) return items;
  const [before, now] = [byId(stood), byId(items)];
  // One that stands in another group still is no neighbour.
  const isNeighbour = ({ id, heading }: MailboxItem) => before.has(id) && before.get(id)?.heading === heading;
  const first = items.find(isNeighbour);
  const rowAbove = new Map(stood.map(({ id }, at) => [id, stood[at - 1]?.id]));
  /** After which row the next new one comes in, by its group; `end` is for a group that has no row yet. */
  const ends = new Map(stood.toReversed().map(({ id, heading }) => [heading, rowAbove.get(id)]));
  let end = first ? rowAbove.get(first.id) : stood.at(-1)?.id;
  const added = new Map<string | undefined, MailboxItem[]>();
  for (const item of items) {
    if (isNeighbour(item)) {
      end = item.id;
      ends.set(item.heading, end);
    } else if (!before.has(item.id)) {
      const above = ends.has(item.heading) ? ends.get(item.heading) : end;
      const beside = added.get(above);
      if (beside) beside.push(item);
      else added.set(above, [item]);
    }
  }
  const addedAfter = (id?: string) => added.get(id) ?? [];
  return [...addedAfter(), ...stood.flatMap(row => [under(row.heading, now.get(row.id) ?? row), ...addedAfter(row.id)])];
}

/** The rows as `items` has them. One that `stays` goes on standing above the row that it stood above. */
export function adoptNewOrderExcept(stood: Rows, items: Rows, stays: (id: string) => boolean): Rows {
  if (!stood.some(({ id }) => stays(id))) return items;
  const now = byId(items);
  const closed = items.filter(({ id }) => !stays(id));
  let below: string | undefined;
  for (const row of stood.toReversed()) {
    if (stays(row.id)) {
      const at = closed.findIndex(({ id }) => id === below);
      closed.splice(at === -1 ? closed.length : at, 0, under(row.heading, now.get(row.id) ?? row));
    } else if (!now.has(row.id)) continue;
    below = row.id;
  }
  return closed;
}

export const haveSameRowOrder = (one: Rows, other: Rows): boolean =>
  one.length === other.length && one.every(({ id, heading }, at) => id === other[at]?.id && heading === other[at].heading);

const byId = (rows: Rows): ReadonlyMap<string, MailboxItem> => new Map(rows.map(row => [row.id, row]));

const under = (heading: string | undefined, row: MailboxItem): MailboxItem =>
  row.heading === heading ? row : { ...row, heading };
