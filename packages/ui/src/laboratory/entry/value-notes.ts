import type { EvaluatedEntry } from './entry-model.ts';

/** Why a value can't be saved, that a calculated one is typed over, or what will print beside it. */
interface ValueNote {
  key: string;
  text: string;
  isProblem: boolean;
}

/** What a person should know about a value beside its mark. */
export function valueNotes({ problem, calculatedOverride, notes }: EvaluatedEntry, typedOver: string | null): ValueNote[] {
  const other = (text: string): ValueNote => ({ key: text, text, isProblem: false });
  return [
    // Under one key whatever is typed, so that it stays while the value is put right.
    ...(problem ? [{ key: 'problem', text: problem, isProblem: true }] : []),
    ...(calculatedOverride && typedOver ? [other(typedOver)] : []),
    ...[...new Set(notes)].map(other),
  ];
}
