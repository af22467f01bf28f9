// Finds the fields for typing results. Enter, Tab and the arrow keys move the focus between these fields. Data attributes hold
// each field's kind, lab test and parameter.
import { isTypingOrInMenu } from '../../keys/is-typing.ts';
import type { ValueControl } from './use-value-typing.ts';

/**
 * A stop is a field that can get the focus. A "calculated" stop shows the result of a formula, and becomes a "value" if the user
 * types over it. A "locked" stop can't be edited at the moment.
 */
type StopKind = 'value' | 'calculated' | 'locked' | 'remark';

/** The kinds of fields to which each key can move the focus. `rows` stands for the ↑ and ↓ keys. */
export const WAYS = {
  enter: ['value'],
  tab: ['value', 'remark'],
  rows: ['value', 'calculated'],
} as const satisfies Record<string, readonly StopKind[]>;

export type Way = keyof typeof WAYS;

/** The data attributes that mark a field for keyboard navigation. */
export const entryFieldAttributes = (kind: StopKind, labTestId: string, code?: string) => ({
  'data-stop': kind,
  'data-test': labTestId,
  'data-code': code,
  // A result that is usually a number can also be a word, such as "Haemolysed".
  'data-takes-letters': '',
  'data-submits': '',
});

export const valueKind = ({ readOnly }: { readOnly: boolean }, editable: boolean): StopKind => {
  if (!editable) return 'locked';
  return readOnly ? 'calculated' : 'value';
};

/** Returns the event's target if it is a field for a test's results or remark, otherwise null. */
export const entryFieldOf = (target: EventTarget | null): ValueControl | null =>
  (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) && target.dataset.stop ? target : null;

/** Whether a field of one of these lab tests has the focus. */
export function isFocusInTest(labTestIds: readonly string[]): boolean {
  const labTestId = entryFieldOf(document.activeElement)?.dataset.test;
  return labTestId !== undefined && labTestIds.includes(labTestId);
}

/** Whether the user has gone on typing elsewhere after submitting a test. The submitted values are locked. */
export const isTypingAfterSubmit = (): boolean =>
  isTypingOrInMenu() && entryFieldOf(document.activeElement)?.dataset.stop !== 'locked';

/**
 * Returns the fields in `area` to which a key can move the focus, in the order on the screen. `way` is the kind of key, such as
 * Tab.
 */
export function stops(area: ParentNode, way: Way): ValueControl[] {
  const selector = WAYS[way].map(kind => `[data-stop="${kind}"]`).join();
  return [...area.querySelectorAll<ValueControl>(selector)];
}

/** Returns the field of the parameter `code`, if the key `way` can move the focus there. */
export const findStop = (area: ParentNode, way: Way, code: string | undefined): ValueControl | undefined =>
  stops(area, way).find(({ dataset }) => dataset.code === code);

/** Focuses a field, and selects its text if it has a single line. Returns false if there is no field. */
export function focusStop(field: ValueControl | null | undefined): boolean {
  if (!field) return false;
  field.focus();
  if (field instanceof HTMLInputElement) field.select();
  return true;
}

/** Identifies a field by its lab test and parameter. The name stays the same after the test is reloaded. */
export const entryFieldName = ({ dataset }: ValueControl): string => `${dataset.test} ${dataset.code}`;

/** Returns the editable value fields from the field called `name` to the last one. Empty if the field `name` no longer exists. */
export function listValueFieldsFrom(area: ParentNode, name: string | null): ValueControl[] {
  const fields = [...area.querySelectorAll<ValueControl>('[data-stop]')];
  const at = fields.findIndex(field => entryFieldName(field) === name);
  return at < 0 ? [] : fields.slice(at).filter(({ dataset }) => dataset.stop === 'value');
}

export function findEmptyOrFirstField(area: ParentNode): ValueControl | undefined {
  const fields = stops(area, 'enter');
  return fields.find(isEmpty) ?? fields[0];
}

export const isEmpty = ({ value }: ValueControl): boolean => value.trim() === '';
