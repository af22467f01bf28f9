/*
 * Answers the requests about the tests, prices, packages, rules and update reviews of the catalog,
 * mostly with one server call each. Reading tests combines two sources: the tests come from the
 * server, and the details of their default source from the report setup on this computer. Saving a
 * test reports invalid content as an ordinary answer, while other failures remain errors.
 */
import { enableRequestSchema, priceListRequestSchema, type ReportSetup } from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import type { catalog, DefaultSourceMarks } from '@orvane/requests';
import { InvalidContentError } from '../../core/sync/admin-requests.ts';
import {
  confirmCatalogTestUpdateReviewSchema,
  defaultSourceSchema,
  dismissCatalogTestUpdateReviewSchema,
  saveCatalogTestSchema,
  savePackageSchema,
  saveRulesSchema,
  searchMasterSchema,
  testActiveSchema,
  verifyRuleSchema,
} from './payloads/catalog.ts';
import { idSchema, noPayload } from './payloads/shared.ts';
import { admin, loggedIn, onServer, type Rows } from './row.ts';

/**
 * The two lists guard different work. Rows that save or verify rules take `verify`, so the
 * permissions for editing the catalog aren't what opens them.
 */
const { catalog: editors, verify } = PERMISSION_SETS;
/**
 * Tests can be read with the permissions of either group, because people who verify rules need to
 * see the tests too.
 */
const READERS = [...editors, ...verify];

/**
 * Adds the name of the machine or outside lab that usually runs the test, and whether it is an outside lab. Both come from the
 * report setup on this computer.
 */
export function addDefaultSourceMarks<Test extends { defaultSourceId: string }>(
  test: Test,
  setup: ReportSetup | null,
): Test & DefaultSourceMarks {
  // Without a setup, without sources or without a match, this is undefined. The test then counts
  // as not outsourced and its source name is null. For example, if the only source is "a" of kind
  // `outlab`, a test with the source "a" is marked as outsourced, and one with "b" isn't.
  const source = setup?.sources?.find(({ id }) => id === test.defaultSourceId);
  return { ...test, outsourced: source?.kind === 'outlab', defaultSourceName: source?.name ?? null };
}

/**
 * New records are marked in different ways: `catalogSaveCatalogTest` expects an `id` of null,
 * whereas `catalogSavePackage` expects it to be undefined. Each test must fit its own schema.
 */
export const catalogRows: Rows<typeof catalog> = {
  catalogSearchMaster: onServer(searchMasterSchema, editors, (server, token, { q }) => server.searchMaster(token, q)),
  catalogEnable: onServer(enableRequestSchema, editors, (server, token, offer) => server.enable(token, offer)),
  catalogListCatalogTests: admin(noPayload, READERS, async (_, core) => {
    const tests = await core.admin((server, token) => server.listCatalogTests(token));
    // The setup is read once and used for the whole list. If reading it fails, the request fails,
    // although the tests have already arrived.
    const setup = await core.documents.reportSetup();
    return tests.map(test => addDefaultSourceMarks(test, setup));
  }),
  catalogGetCatalogTest: admin(idSchema, READERS, async ({ id }, core) => {
    const test = await core.admin((server, token) => server.getCatalogTest(token, id));
    // Uses the same function as the list, so that a test carries the same marks in both answers.
    return addDefaultSourceMarks(test, await core.documents.reportSetup());
  }),
  catalogSaveCatalogTest: admin(saveCatalogTestSchema, editors, async (saved, core) => {
    const { content, pricePaise } = saved;
    try {
      // The default source is sent only when a test is created. For an existing test,
      // `saved.defaultSource` isn't passed on, and a change of source goes through
      // `catalogSetDefaultSource`.
      const test = await core.admin((server, token) =>
        saved.id === null
          ? server.createCatalogTest(token, content, pricePaise, saved.defaultSource)
          : server.updateCatalogTest(token, saved.id, content, pricePaise),
      );
      // `saved` tells the two kinds of answer apart: true comes with the test, false with the
      // problems.
      return { saved: true, test };
    } catch (error) {
      // Problems are returned as data, so that the editor can show each one next to its field.
      if (error instanceof InvalidContentError) return { saved: false, problems: [...error.problems] };
      // Errors of other kinds say nothing about the content, so they must not look like an answer
      // with problems.
      throw error;
    }
  }),
  catalogSetTestActive: onServer(testActiveSchema, editors, (server, token, { id, active }) =>
    server.setTestActive(token, id, active),
  ),
  catalogSetDefaultSource: onServer(defaultSourceSchema, editors, (server, token, { id, ...source }) =>
    server.setCatalogTestDefaultSource(token, id, source),
  ),
  catalogPreviewPrices: onServer(priceListRequestSchema, editors, (server, token, prices) => server.previewPrices(token, prices)),
  catalogApplyPrices: onServer(priceListRequestSchema, editors, (server, token, prices) => server.applyPrices(token, prices)),
  catalogListPackages: onServer(noPayload, editors, (server, token) => server.listPackages(token)),
  catalogSavePackage: onServer(savePackageSchema, editors, (server, token, { id, ...saved }) =>
    id === undefined ? server.createPackage(token, saved) : server.updatePackage(token, id, saved),
  ),
  catalogListReviews: onServer(noPayload, editors, (server, token) => server.listCatalogTestUpdateReviews(token)),
  catalogConfirmReview: onServer(confirmCatalogTestUpdateReviewSchema, editors, (server, token, { catalogTestId, ...decision }) =>
    server.confirmCatalogTestUpdateReview(token, catalogTestId, decision),
  ),
  catalogDismissReview: onServer(dismissCatalogTestUpdateReviewSchema, editors, (server, token, { catalogTestId, toVersion }) =>
    server.dismissCatalogTestUpdateReview(token, catalogTestId, toVersion),
  ),
  catalogVerifyRule: onServer(verifyRuleSchema, verify, (server, token, { ruleId, confirmAssumed }) =>
    server.verifyRule(token, ruleId, confirmAssumed),
  ),
  catalogSaveRules: onServer(saveRulesSchema, verify, (server, token, { testId, parameterCode, rules }) =>
    server.saveRules(token, testId, parameterCode, { rules }),
  ),
  catalogListDepartments: onServer(noPayload, editors, (server, token) => server.listDepartments(token)),
  catalogListAnalytes: onServer(noPayload, editors, (server, token) => server.listAnalytes(token)),
  catalogPendingReviewCount: loggedIn(noPayload, (_, core) => core.pendingCatalogTestUpdateReviewCount()),
};
