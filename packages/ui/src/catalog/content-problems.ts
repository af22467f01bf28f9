// The error messages for a test's content, and the checks that run before the content is sent.
import type { ContentProblem } from '@orvane/contracts';
import { normaliseCode, ownValue, PARAMETER_CODE } from '@orvane/domain';
import type { RefusalWords } from '../words/refusal.ts';

/**
 * The keys are problem codes. The check below produces three of them: DUPLICATE_CODE, INVALID_CODE
 * and NAME_REQUIRED.
 */
const PROBLEMS: RefusalWords = {
  DUPLICATE_CODE: 'Another parameter uses this code. Codes must differ.',
  INVALID_CODE:
    'A parameter code uses upper-case letters, digits and _ only, starts with a letter, and is up to 16 long, such as TC or HDL_2.',
  NAME_REQUIRED: 'Every parameter needs a name. Enter one.',
  OPTIONS_REQUIRED: 'A choice result needs at least one option.',
  OPTIONS_NOT_ALLOWED: 'Only a choice result has options. Clear them or change the result type.',
  NORMAL_NOT_AN_OPTION: 'A normal answer must be one of the options. Untick it or add it to the options.',
  FORMULA_REQUIRED: 'A calculated result needs a formula.',
  FORMULA_NOT_ALLOWED: 'Only a calculated result has a formula. Clear it or change the result type.',
  EMPTY_AGE_BAND: 'This rule’s age band is empty: the start must be before the end.',
  AGE_NOT_WHOLE: 'An age is a whole number of days, months or years. For 1½ years, enter 18 months.',
  LOW_ABOVE_HIGH: 'This rule’s low limit is above its high limit.',
  INVALID_FORMULA: 'The formula could not be read. Check the brackets and operators, as in FGLU * FINS / 405.',
  UNKNOWN_CODE: 'The formula uses a name that is not a parameter code of this test.',
  CIRCULAR: 'The formula depends on itself, directly or through other parameters.',
  DIVIDE_BY_ZERO: 'The formula divides by zero.',
  FORMULA_READS_HIDDEN:
    'The formula reads a parameter that is hidden, so it has no value. Show that parameter, or hide this one too.',
  DUPLICATE_ANALYTE: 'Another parameter of this test measures this analyte. Pick another, or None.',
  UNKNOWN_ANALYTE: 'This analyte is not in the master list. Pick one from the list, or None.',
  RETIRED_ANALYTE: 'This analyte is retired. Pick another, or None.',
  MASTER_PARAMETER_REQUIRED: 'This comes from the master catalog. Hide it instead of removing it.',
  ALIAS_EMPTY: 'A name under “Also called” is blank. Remove the blank line.',
  ALIAS_TOO_LONG: 'A name under “Also called” is longer than 100 characters. Shorten it.',
  TOO_MANY_ALIASES: 'A test can have up to 20 other names under “Also called”. Remove some.',
};

/**
 * A code without a message here gets the general sentence, so the raw code is not shown to the
 * user.
 */
export const problemWords = (problem: string): string =>
  ownValue(PROBLEMS, problem) ?? 'This needs fixing before it can be saved.';

/**
 * Checks only the codes and names of the parameters; the server checks everything else. The `path` of each problem has the code
 * exactly as typed.
 */
export function parameterProblems(parameters: readonly { code: string; name: string }[]): ContentProblem[] {
  // Holds the normalised codes of the parameters before the current one, so codes that differ only
  // in what normalising removes count as the same.
  const met = new Set<string>();
  return parameters.flatMap(({ code, name }) => {
    const problems: ContentProblem[] = [];
    const path = `param:${code}`;
    // A code gets at most one problem, and the format is checked first. Two empty codes are
    // therefore both reported as invalid, and neither as a duplicate.
    if (!PARAMETER_CODE.test(code)) problems.push({ path: `${path}.code`, problem: 'INVALID_CODE' });
    else if (met.has(normaliseCode(code))) problems.push({ path: `${path}.code`, problem: 'DUPLICATE_CODE' });
    // Must come after the check above, or each parameter would be a duplicate of itself. With HB
    // entered twice, only the second one is reported.
    met.add(normaliseCode(code));
    // Independent of the code's check, so one parameter can have two problems, with the one about
    // its code first. A name of blanks only counts as missing.
    if (name.trim() === '') problems.push({ path: `${path}.name`, problem: 'NAME_REQUIRED' });
    return problems;
  });
}
