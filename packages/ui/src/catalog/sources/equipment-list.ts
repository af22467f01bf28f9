// Filters and sorts the list of equipment, and contains texts of the equipment screen.
import type { CatalogTest, Equipment } from '@orvane/contracts';
import { isPartOfName } from '@orvane/domain';
import { ENTRY_PROBLEMS } from '../../finance/entry-problems.ts';
import type { RefusalWords } from '../../words/refusal.ts';

export const KIND_WORDS: Record<Equipment['kind'], string> = { machine: 'Machine', tool: 'Tool' };

type EquipmentShow = 'in-use' | 'retired';
type EquipmentOrder = 'name' | 'kind';
export type EquipmentView = { show: EquipmentShow | null; words: string; order: EquipmentOrder };

export const SHOW_ITEMS: readonly { id: EquipmentShow; label: string }[] = [
  { id: 'in-use', label: 'In use' },
  { id: 'retired', label: 'Retired' },
];

export const SORTS: readonly { value: EquipmentOrder; label: string }[] = [
  { value: 'name', label: 'Name' },
  { value: 'kind', label: 'Type' },
];

/**
 * The general texts are spread in first, so the two texts below win if both have the same code.
 */
export const SCREEN_PROBLEMS: RefusalWords = {
  ...ENTRY_PROBLEMS,
  OFFLINE: 'Equipment is kept on the server. Check the connection and try again.',
  NEEDS_ONLINE_LOGIN: 'Equipment needs an online login, and yours has ended. Log out and log in online.',
};

/**
 * With null, both retired pieces and those in use match. With 'in-use' the right side is false, so
 * a piece matches if its `retired` is false. With 'retired' it is true.
 */
export const matchesEquipmentFilter = ({ retired }: Equipment, show: EquipmentShow | null): boolean =>
  show === null || retired === (show === 'retired');

/** Returns the equipment that matches the filter and the search. Retired equipment always comes last. */
export function listedEquipment(pieces: readonly Equipment[], { show, words, order }: EquipmentView): Equipment[] {
  const isFound = ({ name, brand, model, serial }: Equipment) => isPartOfName(words, [name, brand, model, serial]);
  // `filter` makes a new array, so `sort` doesn't reorder the caller's list. The comparisons run
  // until one isn't 0: a retired piece against one in use gives 1 - 0 = 1 and goes after it, then
  // the kind's label decides if asked for, then the name.
  return pieces
    .filter(piece => matchesEquipmentFilter(piece, show) && isFound(piece))
    .sort(
      (a, b) =>
        Number(a.retired) - Number(b.retired) ||
        (order === 'kind' ? KIND_WORDS[a.kind].localeCompare(KIND_WORDS[b.kind]) : 0) ||
        a.name.localeCompare(b.name),
    );
}

/**
 * Missing parts are dropped before joining, so a piece with only a model gets no leading space.
 * Without both, the result is an empty string, and callers use that to show something else.
 */
export const brandAndModel = ({ brand, model }: Equipment): string => [brand, model].filter(Boolean).join(' ');

/** Whether the warranty has ended. On its last day it still applies. */
export const hasEnded = ({ warrantyUntil }: Equipment, today: string): boolean => warrantyUntil !== null && warrantyUntil < today;

/**
 * Tests refer to a piece by its `sourceId`, not by its `id`.
 */
export const findTestsRunByDefaultOn = ({ sourceId }: Equipment, tests: readonly CatalogTest[]): CatalogTest[] =>
  tests.filter(test => test.defaultSourceId === sourceId);
