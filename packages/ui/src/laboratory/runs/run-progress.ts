import type { EvaluatedEntry } from '../entry/entry-model.ts';
import { isBlank } from '../entry/entry-model.ts';

/**
 * Says how many values of a row are typed, such as "Nothing typed", "3 of 5 typed" or "Full · 1 high". Empty if the row needs no
 * typing.
 */
export function describeRowProgress(values: readonly EvaluatedEntry[]): string {
  const cells = values.filter(({ readOnly }) => !readOnly);
  const typed = cells.filter(cell => !isBlank(cell)).length;
  if (cells.length === 0) return '';
  if (typed === 0) return 'Nothing typed';
  if (typed < cells.length) return `${typed} of ${cells.length} typed`;
  const flags = (['high', 'low'] as const).flatMap(mark => {
    const flagged = values.filter(value => !isBlank(value) && value.mark === mark).length;
    return flagged > 0 ? [`${flagged} ${mark}`] : [];
  });
  return flags.length > 0 ? `Full · ${flags.join(', ')}` : 'Full';
}
