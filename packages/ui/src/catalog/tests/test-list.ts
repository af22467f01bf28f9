// Filters and sorts the list of tests.
import type { Department } from '@orvane/contracts';
import { isPartOfName } from '@orvane/domain';
import type { ListedCatalogTest } from '@orvane/requests';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { turnaroundText } from '../turnaround.ts';

type TestShow = 'update' | 'outlab' | 'off';
type TestOrder = 'code' | 'name';

/**
 * A null `show` stands for all active tests, not for all tests.
 */
export type TestsView = { show: TestShow | null; words: string; order: TestOrder };

export const SHOW_ITEMS: readonly { id: TestShow; label: string }[] = [
  { id: 'update', label: 'Update waiting' },
  { id: 'outlab', label: 'Outlab' },
  { id: 'off', label: 'Deactivated' },
];

export const SORTS: readonly { value: TestOrder; label: string }[] = [
  { value: 'code', label: 'Short code' },
  { value: 'name', label: 'Name' },
];

/** Tells whether the lab must still decide on an update of a test, or on a link to a test of the master catalog. */
export type Waiting = { has: (testId: string) => boolean };

/**
 * A deactivated test appears under "off" alone. If it is also outsourced or waiting for a
 * decision, the other filters and their counts still leave it out.
 */
function isShown({ id, active, outsourced }: ListedCatalogTest, show: TestShow | null, waiting: Waiting): boolean {
  if (show === 'off') return !active;
  if (show === 'update') return active && waiting.has(id);
  return active && (show === null || outsourced);
}

/** The number of tests that a filter shows, regardless of the search. */
export const countShownTests = (tests: readonly ListedCatalogTest[], show: TestShow, waiting: Waiting): number =>
  tests.filter(test => isShown(test, show, waiting)).length;

/**
 * Joins the name, short code and aliases into one text, so the search covers them together.
 */
const isFound = ({ content: { name, shortCode, aliases = [] } }: ListedCatalogTest, words: string): boolean =>
  isPartOfName(words, [[name, shortCode, ...aliases].join(' ')]);

/**
 * An unknown code gives an empty name, which sorts before all others.
 */
export const departmentName = (departments: readonly Department[], code: string): string =>
  departments.find(department => department.code === code)?.name ?? '';

export function filterAndSortTests(
  tests: readonly ListedCatalogTest[],
  departments: readonly Department[],
  waiting: Waiting,
  { show, words, order }: TestsView,
): ListedCatalogTest[] {
  // The department comes first in both orders, which keeps its tests together. The chosen order
  // only decides whether the short code or the name is compared next.
  const keysOf = ({ content: { departmentCode, shortCode, name } }: ListedCatalogTest) => [
    departmentName(departments, departmentCode),
    ...(order === 'code' ? [shortCode, name] : [name, shortCode]),
  ];
  // The keys are worked out once per test, so sorting doesn't search the departments at each
  // comparison. The first key that differs decides: once `order` isn't 0, later keys are skipped.
  // This inner `order` hides the outer one. `filter` makes a new array, so sorting leaves `tests`
  // as it was.
  return tests
    .filter(test => isShown(test, show, waiting) && isFound(test, words))
    .map(test => ({ test, keys: keysOf(test) }))
    .sort((a, b) => a.keys.reduce((order, key, at) => order || key.localeCompare(b.keys[at] ?? ''), 0))
    .map(({ test }) => test);
}

export const detailLine = ({ content: { sampleType, sloMinutes } }: ListedCatalogTest): string =>
  joinWithDots(sampleType, turnaroundText(sloMinutes));
