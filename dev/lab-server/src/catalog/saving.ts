// Saves a changed test. Each save notes where the test differs from the master catalog, and adds an entry to the audit log.
import type { CatalogTest, CatalogTestContent } from '@orvane/contracts';
import { type AuditNote, findChangedFields } from '../audit.ts';
import type { Ask } from '../routes.ts';
import { replaceRow } from '../rows.ts';
import type { LabView } from '../setup.ts';
import { findOverriddenPaths, followedContent } from './master.ts';

export const withContent = (lab: LabView, test: CatalogTest, content: CatalogTestContent): CatalogTest => ({
  ...test,
  content,
  overridden: findOverriddenPaths(content, followedContent(lab, test)),
});

export const auditedFields = ({ pricePaise, active, content }: CatalogTest) => ({ ...content, pricePaise, active });

/** The audit entry of a saved test. It always contains the short code, so that readers know which test was changed. */
export function savedNote(before: CatalogTest, after: CatalogTest): AuditNote {
  const changed = findChangedFields(auditedFields(before), auditedFields(after));
  return {
    action: 'catalog-test.saved',
    targetId: after.id,
    before: { shortCode: before.content.shortCode, ...changed.before },
    after: { shortCode: after.content.shortCode, ...changed.after },
  };
}

export function saveTest({ lab, change }: Pick<Ask, 'lab' | 'change'>, before: CatalogTest, after: CatalogTest): CatalogTest {
  const tests = replaceRow(lab.setup.tests, after);
  change(savedNote(before, after), { tests });
  return after;
}
