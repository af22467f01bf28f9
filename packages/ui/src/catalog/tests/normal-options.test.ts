import { expect, it } from 'vitest';
import { type TypedOptions, typeOptions } from './normal-options.ts';

/** The normal answers after each of these lists was typed, over "Non-reactive" as the normal one of two. */
function typed(...lists: string[]): string[] {
  let last: TypedOptions | null = null;
  let now: Pick<TypedOptions, 'options' | 'normalOptions'> = {
    options: ['Non-reactive', 'Reactive'],
    normalOptions: ['Non-reactive'],
  };
  return lists.map(text => {
    last = typeOptions(now, text.split('/'), last);
    now = last;
    return last.normalOptions.join('/');
  });
}

it.each<[string, string[], string[]]>([
  ['a letter too many', ['Non-reactivee/Reactive', 'Non-reactive/Reactive'], ['Non-reactivee', 'Non-reactive']],
  ['a slip of Enter', ['Non-/reactive/Reactive', 'Non-reactive/Reactive'], ['', 'Non-reactive']],
  ['each line typed anew', ['Negative/Reactive', 'Negative/Positive'], ['Negative', 'Negative']],
  ['lines pasted over all', ['Reactive/Non-reactive', 'Absent/Present'], ['Non-reactive', '']],
  ['two lines that change places', ['Reactive/Reactive', 'Reactive/Non-reactive'], ['', 'Non-reactive']],
  [
    'a new line on its way past one that went',
    ['Reactive', 'Reactive/N', 'Reactive/Non-reactive', 'Reactive/Non-reactive?'],
    ['', '', 'Non-reactive', ''],
  ],
])('keeps the ticks of normal answers through %s', (_, lists, normal) => expect(typed(...lists)).toEqual(normal));
