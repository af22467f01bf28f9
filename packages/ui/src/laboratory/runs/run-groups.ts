import type { WorklistTest } from '@orvane/application';
import { isPartOfName } from '@orvane/domain';

/** A test of the catalog, with the number of its samples that the lab is working on. */
export interface RunGroup {
  testId: string;
  shortCode: string;
  name: string;
  department: string;
  samples: number;
  late: number;
  sentBack: number;
}

type WaitingTest = Pick<WorklistTest, 'test' | 'slo' | 'sentBackNote'>;

/** Returns the tests whose results can be entered for all patients together. Tests with the most samples come first. */
export function runGroups(waiting: readonly WaitingTest[]): RunGroup[] {
  const groups = new Map<string, RunGroup>();
  for (const { test, slo, sentBackNote } of waiting) {
    const { testId, shortCode, name, departmentName: department } = test;
    const group = groups.get(testId) ?? { testId, shortCode, name, department, samples: 0, late: 0, sentBack: 0 };
    groups.set(testId, {
      ...group,
      samples: group.samples + 1,
      late: group.late + Number(slo.status === 'breached'),
      sentBack: group.sentBack + Number(sentBackNote !== null),
    });
  }
  return [...groups.values()].sort((one, other) => other.samples - one.samples || one.shortCode.localeCompare(other.shortCode));
}

export function filterTestsBySearch(groups: readonly RunGroup[], search: string): RunGroup[] {
  return groups.filter(({ shortCode, name, department }) => isPartOfName(search, [shortCode, name, department]));
}
