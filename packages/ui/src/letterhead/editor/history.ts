// The undo history of a design. Changes of the same kind that follow each other quickly, such as typing, count as one step.
import type { LetterheadDesign } from '@orvane/contracts';

const MOST_STEPS = 50;

/** Edits of the same kind count as one undo step if they follow each other within this time, in milliseconds. */
export const MERGE_MS = 900;

export interface EditingState {
  /** The current design, including unsaved changes. */
  design: LetterheadDesign;
  /** The earlier designs, the oldest first. */
  past: readonly LetterheadDesign[];
  /** The designs that were undone. The first one is the next to redo. */
  future: readonly LetterheadDesign[];
  /**
   * The kind of the last edit, such as 'nudge' for moving an element with the arrow keys, or null. If the next edit has the same
   * key and follows quickly, both are undone together.
   */
  key: string | null;
  /** The time of the last edit, in milliseconds. */
  at: number;
  /** Whether the design was changed since it was opened or last saved. */
  dirty: boolean;
}

export const startEditing = (design: LetterheadDesign): EditingState => ({
  design,
  past: [],
  future: [],
  key: null,
  at: 0,
  dirty: false,
});

const withStep = ({ past, design }: EditingState) => [...past, design].slice(-MOST_STEPS);

export function edit(state: EditingState, next: LetterheadDesign, key: string | null, at: number): EditingState {
  const merges = key !== null && key === state.key && at - state.at < MERGE_MS && state.past.length > 0;
  return { design: next, past: merges ? state.past : withStep(state), future: [], key, at, dirty: true };
}

export function undo(state: EditingState): EditingState {
  const before = state.past.at(-1);
  if (!before) return state;
  return {
    ...state,
    design: before,
    past: state.past.slice(0, -1),
    future: [state.design, ...state.future],
    key: null,
    dirty: true,
  };
}

export function redo(state: EditingState): EditingState {
  const [next, ...future] = state.future;
  if (!next) return state;
  return { ...state, design: next, past: withStep(state), future, key: null, dirty: true };
}

export const markSaved = (state: EditingState): EditingState => ({ ...state, dirty: false });
