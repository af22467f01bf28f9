/*
 * Replays a series of edits to the options list and checks which options are normal after each
 * one. As in the form, each edit starts from the result of the one before, so the options ticked
 * at the start are carried along.
 */
import { expect, it } from 'vitest';
import { getNormalOptionsBeforeEditing, keepNormalOptions, type TypedOptions } from './normal-options.ts';

/** Types each list in turn, and returns the normal options after each. At the start, only "Non-reactive" is normal. */
function typed(...lists: string[]): string[] {
  let last: TypedOptions | null = null;
  let now: Pick<TypedOptions, 'options' | 'normalOptions'> = {
    options: ['Non-reactive', 'Reactive'],
    normalOptions: ['Non-reactive'],
  };
  return lists.map(text => {
    last = keepNormalOptions(text.split('/'), getNormalOptionsBeforeEditing(now, last));
    now = last;
    return last.normalOptions.join('/');
  });
}

// The lists are separated by slashes. In the third row, "N" is left over from deleting
// "Non-reactive". It must not be taken for that option, so typing "Not clear" later gets no tick.
it.each<[string, string[], string[]]>([
  ['a letter too many', ['Non-reactivee/Reactive', 'Non-reactive/Reactive'], ['', 'Non-reactive']],
  ['an accidental Enter', ['Non-/reactive/Reactive', 'Non-reactive/Reactive'], ['', 'Non-reactive']],
  [
    'an option deleted letter by letter, whose first letter begins another one',
    ['N/Reactive', 'Reactive', 'Reactive/N', 'Reactive/Not clear'],
    ['', '', '', ''],
  ],
  ['retyping every line', ['Negative/Reactive', 'Negative/Positive'], ['', '']],
  ['lines pasted over all', ['Reactive/Non-reactive', 'Absent/Present'], ['Non-reactive', '']],
  ['two lines that are exchanged', ['Reactive/Reactive', 'Reactive/Non-reactive'], ['', 'Non-reactive']],
])('keeps the ticks of normal options, and adds no others, through %s', (_, lists, normal) => {
  expect(typed(...lists)).toEqual(normal);
});
