// Saves a changed test. Each save notes where the test differs from the master, and adds an entry to the audit log.
import type { CatalogTest, CatalogTestContent } from '@orvane/contracts';
import { type AuditNote, differences } from '../audit.ts';
import type { Ask } from '../routes.ts';
import { withRow } from '../rows.ts';
import type { LabView } from '../setup.ts';
import { followedContent, overriddenIn } from './master.ts';

export const withContent = (lab: LabView, test: CatalogTest, content: CatalogTestContent): CatalogTest => ({
  ...test,
  content,
  overridden: overriddenIn(content, followedContent(lab, test)),
});

/** The fields of a test that its audit entries contain. */
export const told = ({ pricePaise, active, content }: CatalogTest) => ({ ...content, pricePaise, active });

/** The audit entry of a saved test. It always contains the short code, so that readers know which test was changed. */
export function savedNote(before: CatalogTest, after: CatalogTest): AuditNote {
  const changed = differences(told(before), told(after));
  return {
    action: 'catalog-test.saved',
    targetId: after.id,
    before: { shortCode: before.content.shortCode, ...changed.before },
    after: { shortCode: after.content.shortCode, ...changed.after },
  };
}

export function saveTest({ lab, change }: Pick<Ask, 'lab' | 'change'>, before: CatalogTest, after: CatalogTest): CatalogTest {
  const tests = withRow(lab.setup.tests, after);
  change(savedNote(before, after), { tests });
  return after;
}
