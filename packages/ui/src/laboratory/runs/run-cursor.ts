// Moves the focus through the grid in which the results of one test are entered for all patients. In its table, each patient has
// a `tbody`.
import { ignoreTypingAfterNothingOpened, LOOKS_UP_MS } from '@orvane/ui-kit';
import { focusStop, isEmpty, listValueFieldsFrom, stops, type Way } from '../entry/entry-stops.ts';
import type { ValueControl } from '../entry/use-value-typing.ts';

export type Direction = 'next' | 'previous' | 'down' | 'up' | 'right' | 'left';

export const rowGroups = (grid: HTMLTableElement): HTMLTableSectionElement[] => [...grid.tBodies];

/** The button with the patient's name at the start of a row. Clicking it ticks the row. */
export const findPatientNameButton = (group: HTMLElement | undefined): HTMLElement | null | undefined =>
  group?.querySelector<HTMLElement>('[data-patient]');

function focusPatient(group: HTMLElement | undefined): boolean {
  const cell = findPatientNameButton(group);
  cell?.focus();
  return Boolean(cell);
}

/**
 * Moves the focus to the row's first empty value, or else to its first value. If none is editable, the patient's name gets the
 * focus.
 */
export function enterRow(group: HTMLElement | undefined): void {
  if (!group) return;
  const fields = stops(group, 'enter');
  if (focusStop(fields.find(isEmpty) ?? fields[0])) return;
  focusPatient(group);
  // On a patient's name, typed digits are read as a day number. So a value typed without looking would lead to another patient.
  ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
}

/**
 * Returns the next empty field, starting at the field `last`. Earlier fields are searched afterwards, because the user may have
 * skipped them on purpose. If no field is empty, returns `last` or the first field.
 */
export function findValueToContinueAt(grid: HTMLTableElement, last: string | null): ValueControl | undefined {
  const following = listValueFieldsFrom(grid, last);
  const all = stops(grid, 'enter');
  return following.find(isEmpty) ?? all.find(isEmpty) ?? following[0] ?? all[0];
}

/** Moves the focus to another cell. `way` says at which kinds of cells it may stop. Returns whether the focus moved. */
export function moveCursor(grid: HTMLTableElement, from: ValueControl, direction: Direction, way: Way): boolean {
  const group = from.closest('tbody');
  if (!group) return false;
  switch (direction) {
    case 'next':
    case 'previous':
      return focusStop(beside(stops(grid, way), from, direction === 'next' ? 1 : -1));
    case 'down':
    case 'up':
      return focusStop(inColumn(group, from.dataset.code, direction, way));
    case 'right':
      return focusStop(beside(stops(group, way), from, 1));
    case 'left':
      return focusStop(beside(stops(group, way), from, -1)) || focusPatient(group);
  }
}

function beside(fields: ValueControl[], from: ValueControl, by: 1 | -1): ValueControl | undefined {
  const at = fields.indexOf(from);
  return at < 0 ? undefined : fields[at + by];
}

/** Returns the nearest cell in the column `code`, above or below the row `group`. */
function inColumn(group: Element, code: string | undefined, direction: 'down' | 'up', way: Way): ValueControl | undefined {
  const following = (of: Element) => (direction === 'down' ? of.nextElementSibling : of.previousElementSibling);
  for (let next = following(group); next instanceof HTMLElement && next.matches('tbody'); next = following(next)) {
    const cell = stops(next, way).find(({ dataset }) => dataset.code === code);
    if (cell) return cell;
  }
  return undefined;
}
