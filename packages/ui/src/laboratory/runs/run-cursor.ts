// Moves the focus through the grid in which the results of one test are entered for all patients. In its table, each patient has
// a `tbody`.
import { ignoreTypingAfterNothingOpened, LOOKS_UP_MS } from '@orvane/ui-kit';
import { findStop, focusStop, isEmpty, listValueFieldsFrom, stops, type Way } from '../entry/entry-stops.ts';
import type { FindFocusMove } from '../entry/use-value-keys.ts';
import type { ValueControl } from '../entry/use-value-typing.ts';

type Direction = 'next' | 'previous' | 'down' | 'up' | 'right' | 'left';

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

/** Where each key leads. `way` says at which kinds of cells the focus may stop. */
const MOVES: Readonly<Partial<Record<string, { way: Way; to: Direction; withShift: Direction }>>> = {
  Enter: { way: 'enter', to: 'down', withShift: 'up' },
  Tab: { way: 'enter', to: 'next', withShift: 'previous' },
  ArrowDown: { way: 'rows', to: 'down', withShift: 'down' },
  ArrowUp: { way: 'rows', to: 'up', withShift: 'up' },
  ArrowRight: { way: 'rows', to: 'right', withShift: 'right' },
  ArrowLeft: { way: 'rows', to: 'left', withShift: 'left' },
};

/** Returns where a key leads from a cell. Within an invalid value, ← and → move through its text, so that it can be corrected. */
export const findFocusMoveInGrid: FindFocusMove = ({ key, shiftKey }, from) => {
  const target = MOVES[key];
  if (!target || (!shiftKey && from.ariaInvalid === 'true' && movesInText(key, from))) return null;
  return {
    leaves: shiftKey ? 'any' : 'confirmed',
    move: () => moveCursor(from, shiftKey ? target.withShift : target.to, target.way),
  };
};

/** Whether ← or → can still move the cursor within the field's text. */
function movesInText(key: string, { value, selectionEnd }: ValueControl): boolean {
  const at = selectionEnd ?? 0;
  return (key === 'ArrowLeft' && at > 0) || (key === 'ArrowRight' && at < value.length);
}

function moveCursor(from: ValueControl, direction: Direction, way: Way): boolean {
  const group = from.closest('tbody');
  const grid = from.closest('table');
  if (!group || !grid) return false;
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
    const cell = findStop(next, way, code);
    if (cell) return cell;
  }
  return undefined;
}
