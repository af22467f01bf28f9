// Sorts a patient's tests by department. Tests done by another lab are listed last.
import type { LabTestView } from '@orvane/application';

/** A heading for tests that aren't listed under their department, such as those of another lab. */
type TestGroup = { key: string; name: string };

export type GroupOf = (view: LabTestView) => TestGroup | null | undefined;

/**
 * Sorts the tests, and adds a heading wherever the department or group changes. If all tests share one heading, it is left out.
 */
export function sortTestsAndAddHeadings<Test extends { view: LabTestView }>(
  tests: readonly Test[],
  groupOf: GroupOf = () => null,
): (Test & { heading: string | null })[] {
  const placed = tests.map(test => {
    const { departmentCode, departmentName, departmentOrder } = test.view.test;
    const group = groupOf(test.view) ?? null;
    const under = group ?? { key: `department:${departmentCode}`, name: departmentName };
    return { test, group, under, departmentOrder };
  });
  placed.sort((one, other) => {
    if (one.group && other.group) return one.group.name.localeCompare(other.group.name);
    if (one.group || other.group) return one.group ? 1 : -1;
    return one.departmentOrder - other.departmentOrder;
  });
  const hasHeadings = new Set(placed.map(({ under }) => under.key)).size > 1;
  return placed.map(({ test, under }, index) => {
    const isNew = under.key !== placed[index - 1]?.under.key;
    return { ...test, heading: hasHeadings && isNew ? under.name : null };
  });
}
