import type { EvaluatedEntry } from './entry-model.ts';

/**
 * A note under a value. It says why the value can't be saved, that it replaces a calculated value, or what the report will say
 * beside it.
 */
interface ValueNote {
  key: string;
  text: string;
  isProblem: boolean;
}

/**
 * Returns the notes to show under a value. `typedOver` is the note for a calculated value that the user has replaced, or null to
 * show no such note.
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
