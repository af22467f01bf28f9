// The undo history of a design. Runs of one kind of change, such as typing or a drag, count as one step.
import type { LetterheadDesign } from '@orvane/contracts';

const MOST_STEPS = 50;

/** An edit joins the one before it when it has the same key and follows within this time. */
export const MERGE_MS = 900;

export interface EditingState {
  /** On screen. */
  design: LetterheadDesign;
  /** Oldest first. */
  past: readonly LetterheadDesign[];
  /** What was undone, the next to redo first. */
  future: readonly LetterheadDesign[];
  /** The merge key of the last edit; null when the next edit joins none. */
  key: string | null;
  /** When the last edit was made, in milliseconds. */
  at: number;
  /** Changed since it was opened or last saved. */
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
