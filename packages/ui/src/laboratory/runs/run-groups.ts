import type { WorklistTest } from '@orvane/application';
import { isPartOfName } from '@orvane/domain';

/** A test of the catalog, with the number of its samples that the lab is working on. */
export interface RunGroup {
  testId: string;
  shortCode: string;
  name: string;
  department: string;
  samples: number;
  /** How many of the samples are STAT. */
  stat: number;
  late: number;
  sentBack: number;
}

type WaitingTest = Pick<WorklistTest, 'test' | 'priority' | 'slo' | 'sentBackNote'>;

/** Returns the tests whose results can be entered for all patients together. Tests with the most samples come first. */
export function runGroups(waiting: readonly WaitingTest[]): RunGroup[] {
  const groups = new Map<string, RunGroup>();
  for (const { test, priority, slo, sentBackNote } of waiting) {
    const { testId, shortCode, name, departmentName: department } = test;
    const group = groups.get(testId) ?? { testId, shortCode, name, department, samples: 0, stat: 0, late: 0, sentBack: 0 };
    groups.set(testId, {
      ...group,
      samples: group.samples + 1,
      stat: group.stat + Number(priority === 'stat'),
      late: group.late + Number(slo.status === 'breached'),
      sentBack: group.sentBack + Number(sentBackNote !== null),
    });
  }
  return [...groups.values()].sort((one, other) => other.samples - one.samples || one.shortCode.localeCompare(other.shortCode));
}

export function filterTestsBySearch(groups: readonly RunGroup[], search: string): RunGroup[] {
  return groups.filter(({ shortCode, name, department }) => isPartOfName(search, [shortCode, name, department]));
}
