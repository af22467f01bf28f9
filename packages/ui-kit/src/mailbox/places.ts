// Decides in which order rows are shown. No row moves while the user works, so that no click hits the wrong row.
import type { MailboxItem } from './arrange.ts';

type Rows = readonly MailboxItem[];

/**
 * Updates the old rows (`stood`) with the new data in `items`, but removes no row and keeps the old order. New rows are added to
 * their group.
 */
export function keepRowsAndOrder(stood: Rows, items: Rows): Rows {
  if (haveSameOrderAndHeadings(stood, items)) return items;
  const [before, now] = [byId(stood), byId(items)];
  // New rows are added beside old rows of the same group. But they aren't added beside a row that has changed its group, because
  // it is still shown in its old group.
  const isNeighbour = ({ id, heading }: MailboxItem) => before.has(id) && before.get(id)?.heading === heading;
  const first = items.find(isNeighbour);
  const rowAbove = new Map(stood.map(({ id }, at) => [id, stood[at - 1]?.id]));
  /**
   * Maps each heading to the id of a row. The next new row with this heading is added below that row. If a heading has no row
   * yet, `end` is used.
   */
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

/**
 * Returns the rows of `items` in their order. Rows for which `stays` returns true are kept, even if `items` lacks them. They
 * remain above the same row as in the old order (`stood`).
 */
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

export const haveSameOrderAndHeadings = (one: Rows, other: Rows): boolean =>
  one.length === other.length && one.every(({ id, heading }, at) => id === other[at]?.id && heading === other[at].heading);

const byId = (rows: Rows): ReadonlyMap<string, MailboxItem> => new Map(rows.map(row => [row.id, row]));

const under = (heading: string | undefined, row: MailboxItem): MailboxItem =>
  row.heading === heading ? row : { ...row, heading };
