import type { EvaluatedEntry } from './entry-model.ts';

/** A note under a value: why it can't be saved, that it replaces a calculated value, or a text that will be printed. */
interface ValueNote {
  key: string;
  text: string;
  isProblem: boolean;
}

/**
 * Returns the notes to show under a value. `typedOver` is the text of the note for a value that the user typed in place of a
 * calculated one.
 */
export function valueNotes({ problem, calculatedOverride, notes }: EvaluatedEntry, typedOver: string | null): ValueNote[] {
  const other = (text: string): ValueNote => ({ key: text, text, isProblem: false });
  return [
    // The key stays the same while the message changes, so that React keeps the element while the user corrects the value.
    ...(problem ? [{ key: 'problem', text: problem, isProblem: true }] : []),
    ...(calculatedOverride && typedOver ? [other(typedOver)] : []),
    ...[...new Set(notes)].map(other),
  ];
}
