import type { CatalogTestUpdateReview, Department } from '@orvane/contracts';
import type { SourceBridge } from '../sources/vendors.ts';

/** Loads the lab's tests and the data shown with them. Users who may not edit tests need only the tests. */
export async function loadTestsAndRelatedData(api: SourceBridge, canEditTests: boolean) {
  const none = <Row>(): Promise<Row[]> => Promise.resolve([]);
  const [tests, departments, packages, reviews, analytes] = await Promise.all([
    api.listCatalogTests(),
    canEditTests ? api.listDepartments() : none<Department>(),
    canEditTests ? api.listPackages() : none<never>(),
    canEditTests ? api.listCatalogTestUpdateReviews().catch(() => []) : none<CatalogTestUpdateReview>(),
    canEditTests ? api.listAnalytes().catch(() => undefined) : undefined,
  ]);
  // A test may have several updates to review, of which only the first is used. The order is reversed, because a `Map` keeps the
  // last entry for each key.
  const reviewOf = new Map(reviews.toReversed().map(review => [review.catalogTestId, review]));
  return { tests, departments, packages, reviewOf, analytes };
}

export type LabTests = Awaited<ReturnType<typeof loadTestsAndRelatedData>>;

export const NO_TESTS: LabTests = { tests: [], departments: [], packages: [], reviewOf: new Map(), analytes: undefined };
