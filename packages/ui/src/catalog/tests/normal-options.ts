// Some results are chosen from a list of options, of which some count as normal. This file keeps track of the normal ones while
// the user edits the options. Otherwise reports could mark a normal result as abnormal.
import type { CatalogParameter } from '@orvane/contracts';
import { equalIgnoringEmptyFields } from '../../records/equal-ignoring-empty-fields.ts';

export type TypedOptions = {
  options: string[];
  normalOptions: string[];
  /**
   * The possible results (options) that counted as normal before the editing began. If the text of such an option is changed and
   * then restored, the option is normal again.
   */
  ticked: readonly string[];
};

/**
 * Returns the options that were normal results before the user began to edit, so that a restored option is normal again. They are
 * stored in `last`, the user's last edit. If the parameter has changed in another way since that edit, returns its current normal
 * options.
 */
export function getNormalOptionsBeforeEditing(
  { options, normalOptions = [] }: Pick<CatalogParameter, 'options' | 'normalOptions'>,
  last: TypedOptions | null,
): readonly string[] {
  const isTyped =
    last && equalIgnoringEmptyFields(last.options, options) && equalIgnoringEmptyFields(last.normalOptions, normalOptions);
  return isTyped ? last.ticked : normalOptions;
}

export const keepNormalOptions = (options: string[], ticked: readonly string[]): TypedOptions => ({
  options,
  normalOptions: [...new Set(options)].filter(option => ticked.includes(option)),
  ticked,
});
