/*
 * Checks the undo history with made-up times, so no test waits for a clock. `edited` folds a list
 * of edits into one state and gives each design its position in the list as header height, which
 * lets a test tell which edit it got back. Where nothing may change, `toBe` demands the very same
 * state object.
 */
import type { LetterheadDesign } from '@orvane/contracts';
import { letterheadTemplate } from '@orvane/templates';
import { expect, test } from 'vitest';
import { type EditingState, edit, markSaved, redo, startEditing, undo } from './history.ts';

const opened = letterheadTemplate('band');
const named = (headerHeight: number): LetterheadDesign => ({ ...opened, headerHeight });

/** Makes one edit after another. Each is given as its key and its time in milliseconds. */
const edited = (...edits: [string | null, number][]): EditingState =>
  edits.reduce((state, [key, at], place) => edit(state, named(place), key, at), startEditing(opened));

test.each<[string, [string | null, number][], number]>([
  [
    'typing without a pause is one undo step, however long',
    [
      ['t', 0],
      ['t', 800],
      ['t', 1600],
      ['t', 2400],
    ],
    1,
  ],
  [
    'a pause of 900 ms starts a new undo step',
    [
      ['t', 0],
      ['t', 900],
    ],
    2,
  ],
  [
    'a pause of 899 ms starts no new undo step',
    [
      ['t', 0],
      ['t', 899],
    ],
    1,
  ],
  [
    'different kinds of change are separate undo steps',
    [
      ['t', 0],
      ['s', 1],
      ['t', 2],
    ],
    3,
  ],
  [
    'changes without a key are separate undo steps',
    [
      [null, 0],
      [null, 1],
    ],
    2,
  ],
])('%s', (_, edits, steps) => {
  const state = edited(...edits);
  // Each step adds one design to `past`. In the first case every gap to the previous edit is 800
  // ms, so all four edits merge although they span 2400 ms.
  expect(state.past).toHaveLength(steps);
  expect(state.past[0]).toBe(opened);
});

test('at most fifty steps can be undone', () => {
  let state = edited(...Array.from({ length: 60 }, (): [null, number] => [null, 0]));
  for (let step = 0; step < 50; step++) state = undo(state);
  // Sixty edits leave `named(59)` as the design and the fifty before it, `named(9)` to
  // `named(58)`, in `past`. `opened` has dropped out.
  expect(state.design).toEqual(named(9));
  expect(undo(state)).toBe(state);
});

test('an edit right after an undo is a new step, and then nothing can be redone', () => {
  const undone = undo(edited(['t', 0], [null, 1], ['t', 2]));
  expect(redo(undone).design).toEqual(named(2));
  // Only 1 ms after the last 't' edit, yet it can't merge, because `undo` reset the key to null.
  const typed = edit(undone, named(99), 't', 3);
  expect(typed.past).toHaveLength(3);
  expect(redo(typed)).toBe(typed);
});

test('undoing a change that was already saved leaves the design unsaved', () => {
  const saved = markSaved(edited([null, 0]));
  expect(saved.dirty).toBe(false);
  expect(undo(saved).dirty).toBe(true);
});
