import type { LetterheadDesign } from '@orvane/contracts';
import { letterheadTemplate } from '@orvane/templates';
import { expect, test } from 'vitest';
import { type EditingState, edit, markSaved, redo, startEditing, undo } from './history.ts';

const opened = letterheadTemplate('band');
const named = (headerHeight: number): LetterheadDesign => ({ ...opened, headerHeight });

/** Edits one after another, each [key, when]. */
const edited = (...edits: [string | null, number][]): EditingState =>
  edits.reduce((state, [key, at], place) => edit(state, named(place), key, at), startEditing(opened));

test.each<[string, [string | null, number][], number]>([
  [
    'typing without a pause is one step, however long',
    [
      ['t', 0],
      ['t', 800],
      ['t', 1600],
      ['t', 2400],
    ],
    1,
  ],
  [
    'a pause of 900 ms starts another',
    [
      ['t', 0],
      ['t', 900],
    ],
    2,
  ],
  [
    '899 ms do not',
    [
      ['t', 0],
      ['t', 899],
    ],
    1,
  ],
  [
    'two kinds of change are apart',
    [
      ['t', 0],
      ['s', 1],
      ['t', 2],
    ],
    3,
  ],
  [
    'changes without a key are apart',
    [
      [null, 0],
      [null, 1],
    ],
    2,
  ],
])('%s', (_, edits, steps) => {
  const state = edited(...edits);
  expect(state.past).toHaveLength(steps);
  expect(state.past[0]).toBe(opened);
});

test('fifty steps can be undone', () => {
  let state = edited(...Array.from({ length: 60 }, (): [null, number] => [null, 0]));
  for (let step = 0; step < 50; step++) state = undo(state);
  expect(state.design).toEqual(named(9));
  expect(undo(state)).toBe(state);
});

test('an edit right after an undo is a step of its own, and nothing is left to redo', () => {
  const undone = undo(edited(['t', 0], [null, 1], ['t', 2]));
  expect(redo(undone).design).toEqual(named(2));
  const typed = edit(undone, named(99), 't', 3);
  expect(typed.past).toHaveLength(3);
  expect(redo(typed)).toBe(typed);
});

test('going back from a saved design leaves something to save', () => {
  const saved = markSaved(edited([null, 0]));
  expect(saved.dirty).toBe(false);
  expect(undo(saved).dirty).toBe(true);
});
