// Which options are normal answers while their lines are typed: a tick lost or won unseen would mark the wrong results.
import type { CatalogParameter } from '@orvane/contracts';

export type TypedOptions = {
  options: string[];
  normalOptions: string[];
  /** The one line that was typed in, with the tick that it had before. */
  line: { at: number; isNormal: boolean } | null;
  /** The normal answers, also those that went: one that comes back is normal again. */
  known: ReadonlySet<string>;
};

/** `last` is what the typing before this one gave. */
export function typeOptions(
  { options: before, normalOptions: ticked }: Pick<CatalogParameter, 'options' | 'normalOptions'>,
  options: string[],
  last: TypedOptions | null,
): TypedOptions {
  const isTicked = (option: string | undefined) => option !== undefined && (ticked?.includes(option) ?? false);
  const at = changedLine(before, options);
  // A tick or a list that was set in between counts anew.
  const isOn = last?.options === before && last.normalOptions === ticked && last.line?.at === at;
  const line = at === null ? null : { at, isNormal: isOn ? last.line?.isNormal === true : isTicked(before[at]) };

  const known = new Set(last?.known);
  const others = before.filter((_, index) => index !== at);
  // Halfway through its letters a line says nothing that could come back.
  for (const option of isOn ? others : before) {
    if (isTicked(option)) known.add(option);
    else known.delete(option);
  }
  const isNormal = (option: string, index: number) =>
    known.has(option) || (index === line?.at && line.isNormal && !others.includes(option));
  return { options, normalOptions: [...new Set(options.filter(isNormal))], line, known };
}

/** Null where other than one line has changed. */
function changedLine(before: readonly string[], after: readonly string[]): number | null {
  if (before.length !== after.length) return null;
  const [first, second] = after.flatMap((line, index) => (line === before[index] ? [] : [index]));
  return second === undefined ? (first ?? null) : null;
}
