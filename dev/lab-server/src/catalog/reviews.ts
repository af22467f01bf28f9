// The routes with which a lab accepts or declines changes of the master catalog.
import { type CatalogTest, type ReviewDecision, reviewDecisionSchema } from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import { conflict, known } from '../refusal.ts';
import { type Ask, get, noInput, post, type Route } from '../routes.ts';
import { checkForProblems } from './content-problems.ts';
import { latestVersion, masterVersion } from './master.ts';
import { saveTest, withContent } from './saving.ts';
import { checkShortCode } from './short-codes.ts';
import { offersOf, reviewOf, type Waiting, waitingReviews } from './waiting-reviews.ts';

const { catalog } = PERMISSION_SETS;

export const reviewRoutes: Route[] = [
  get('/catalog/reviews', catalog, noInput, ({ lab }) => waitingReviews(lab).map(reviewOf)),
  post('/catalog/reviews/:catalogTestId', catalog, reviewDecisionSchema, confirm),
  post('/catalog/reviews/:catalogTestId/dismiss', catalog, reviewDecisionSchema.pick({ toVersion: true }), dismiss),
];

/**
 * Works out the waiting reviews afresh, so a decision counts only while its offer still stands. If
 * the user saw version 3 and the master catalog is now at 4, toVersion no longer matches and the
 * request ends in STALE_REVIEW.
 */
function waitingFor({ lab, param }: Ask<'catalogTestId'>, toVersion: number): Waiting {
  const test = known(lab.setup.tests, param('catalogTestId'));
  const waiting = waitingReviews(lab).find(one => one.test === test);
  if (!waiting || latestVersion(waiting.master) !== toVersion) throw conflict('STALE_REVIEW');
  return waiting;
}

function confirm(ask: Ask<'catalogTestId'>, { toVersion, choices }: ReviewDecision): CatalogTest {
  const { lab } = ask;
  const waiting = waitingFor(ask, toVersion);
  const { test, master } = waiting;
  // An offer without a choice falls back to its default. For a link each default is "keep", so
  // empty choices link the test without copying any content.
  const taken = offersOf(waiting).filter(({ item }) => (choices[item.path] ?? item.defaultChoice) === 'take');
  // Each take works on the result of the one before, so several fields of one parameter add up.
  const content = taken.reduce((changed, { take }) => take(changed), test.content);
  checkForProblems(content, { analytes: lab.company.analytes, masterCodes: [] });
  checkShortCode(lab.setup, content.shortCode, test.id);
  const { suggestedPricePaise } = masterVersion(master, toVersion) ?? {};
  // The version moves on even if offers were kept; otherwise waitingReviews would offer the same
  // update again. withContent needs this object, not the old test, to compare with the version now
  // followed.
  const followed = { ...test, masterCatalogTestId: master.id, masterVersion: toVersion, suggestedPricePaise };
  return saveTest(ask, test, withContent(lab, followed, content));
}

function dismiss(ask: Ask<'catalogTestId'>, { toVersion }: Pick<ReviewDecision, 'toVersion'>): CatalogTest {
  const { test } = waitingFor(ask, toVersion);
  // Drops the test's earlier dismissal, so the new entry replaces it. An entry for version 4 hides
  // the offer until version 5.
  const others = ask.lab.setup.dismissedReviews.filter(({ catalogTestId }) => catalogTestId !== test.id);
  const dismissedReviews = [...others, { catalogTestId: test.id, toVersion }];
  ask.change({ action: 'catalog-test.review-dismissed', targetId: test.id, after: { toVersion } }, { dismissedReviews });
  return test;
}
