// Which options are normal answers while their lines are typed: a tick lost or won unseen would mark the wrong results.
import type { CatalogParameter } from '@orvane/contracts';
import { sameContent } from '../../records/same-content.ts';

export type TypedOptions = {
  options: string[];
  normalOptions: string[];
  /** The normal answers before the typing. Words that come back letter by letter are normal again, and no others. */
  ticked: readonly string[];
};

/** `last` is what was typed last; a tick or a list that was set otherwise since then counts anew. */
export function tickedBefore(
  { options, normalOptions = [] }: Pick<CatalogParameter, 'options' | 'normalOptions'>,
  last: TypedOptions | null,
): readonly string[] {
  const isTyped = last && sameContent(last.options, options) && sameContent(last.normalOptions, normalOptions);
  return isTyped ? last.ticked : normalOptions;
}

export const typeOptions = (options: string[], ticked: readonly string[]): TypedOptions => ({
  options,
  normalOptions: [...new Set(options)].filter(option => ticked.includes(option)),
  ticked,
});
