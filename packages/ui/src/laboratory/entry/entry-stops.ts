// The fields of an entry that the keys move through. Each carries its kind, its test and its parameter as data marks.
import type { ValueControl } from './use-value-typing.ts';

/** "Calculated" ones are worked out and not typed over, "locked" ones take nothing now. */
type StopKind = 'value' | 'calculated' | 'locked' | 'remark';

export const WAYS = {
  enter: ['value'],
  tab: ['value', 'remark'],
  rows: ['value', 'calculated'],
} as const satisfies Record<string, readonly StopKind[]>;

export type Way = keyof typeof WAYS;

/** What a value's field carries. */
export const stopMarks = (kind: StopKind, labTestId: string, code?: string) => ({
  'data-stop': kind,
  'data-test': labTestId,
  'data-code': code,
});

export const valueKind = ({ readOnly }: { readOnly: boolean }, editable: boolean): StopKind => {
  if (!editable) return 'locked';
  return readOnly ? 'calculated' : 'value';
};

/** The field that a key was pressed in. */
export const stopOf = (target: EventTarget | null): ValueControl | null =>
  (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) && target.dataset.stop ? target : null;

/** The stops inside an area, in the screen's order. */
export function stops(area: ParentNode, way: Way): ValueControl[] {
  const selector = WAYS[way].map(kind => `[data-stop="${kind}"]`).join();
  return [...area.querySelectorAll<ValueControl>(selector)];
}

/** Puts the cursor into a field, with the text of a single line selected. */
export function focusStop(field: ValueControl | null | undefined): boolean {
  if (!field) return false;
  field.focus();
  if (field instanceof HTMLInputElement) field.select();
  return true;
}

/** What tells a field from the others of its entry, also once that is read again. */
export const nameOfStop = ({ dataset }: ValueControl): string => `${dataset.test} ${dataset.code}`;

/** The values from the field of this name on; none where it has gone. */
export function valuesFrom(area: ParentNode, name: string | null): ValueControl[] {
  const fields = [...area.querySelectorAll<ValueControl>('[data-stop]')];
  const at = fields.findIndex(field => nameOfStop(field) === name);
  return at < 0 ? [] : fields.slice(at).filter(({ dataset }) => dataset.stop === 'value');
}

/** The first value still empty, else the first of all. */
export function firstToFill(area: ParentNode): ValueControl | undefined {
  const fields = stops(area, 'enter');
  return fields.find(isEmpty) ?? fields[0];
}

export const isEmpty = ({ value }: ValueControl): boolean => value.trim() === '';
