import { sortedIds } from './sorted-ids.ts';

/** The boxes ticked and emptied in a form, on what the server holds now: another administrator may have changed other ones. */
export function ticksOnto(now: readonly string[], before: readonly string[], typed: readonly string[]): string[] {
  const emptied = before.filter(one => !typed.includes(one));
  const ticked = typed.filter(one => !before.includes(one));
  return sortedIds([...now.filter(one => !emptied.includes(one)), ...ticked]);
}
