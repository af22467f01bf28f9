import { END_MISSING_WORDS, type EvaluatedEntry } from './entry-model.ts';

/** A text shown under a value, such as why the value can't be saved. */
interface ValueNote {
  key: string;
  text: string;
  isProblem: boolean;
}

/** `typedOver` is the note to add if the user has replaced a calculated value. Null adds none. */
export function valueNotes(entry: EvaluatedEntry, typedOver: string | null): ValueNote[] {
  const { isEndMissing, calculatedOverride, notes } = entry;
  const problem = entry.problem ?? (isEndMissing ? END_MISSING_WORDS : null);
  const other = (text: string): ValueNote => ({ key: text, text, isProblem: false });
  return [
    // The key stays the same while the message changes, so that React keeps the element while the user corrects the value.
    ...(problem ? [{ key: 'problem', text: problem, isProblem: true }] : []),
    ...(calculatedOverride && typedOver ? [other(typedOver)] : []),
    ...[...new Set(notes)].map(other),
  ];
}
