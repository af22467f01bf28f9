// What every change of a test does: it marks where the test has left the master, and tells its history.
import type { CatalogTest, CatalogTestContent } from '@orvane/contracts';
import { differences } from '../audit.ts';
import type { Ask } from '../routes.ts';
import { withRow } from '../rows.ts';
import type { LabView } from '../setup.ts';
import { followedContent, overriddenIn } from './master.ts';

export const withContent = (lab: LabView, test: CatalogTest, content: CatalogTestContent): CatalogTest => ({
  ...test,
  content,
  overridden: overriddenIn(content, followedContent(lab, test)),
});

/** A test's fields as its history tells them. */
export const told = ({ pricePaise, active, content }: CatalogTest) => ({ ...content, pricePaise, active });

export function saveTest({ lab, change }: Pick<Ask, 'lab' | 'change'>, before: CatalogTest, after: CatalogTest): CatalogTest {
  const tests = withRow(lab.setup.tests, after);
  change({ action: 'catalog-test.saved', targetId: after.id, ...differences(told(before), told(after)) }, { tests });
  return after;
}
