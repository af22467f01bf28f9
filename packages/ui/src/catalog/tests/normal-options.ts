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
 * Returns the options that counted as normal results before the user began to edit. `last`, the user's last edit, contains them.
 * If the options, or which of them are normal, have changed since that edit, the current normal options are returned.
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
