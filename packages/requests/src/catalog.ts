import type {
  Analyte,
  CatalogTest,
  CatalogTestDetail,
  CatalogTestSaveRequest,
  CatalogTestUpdateReview,
  ContentProblem,
  Department,
  MasterOffer,
  Package,
  PackageRequest,
  PriceListAnswer,
  PriceListRequest,
  ReviewDecision,
  RulesSaveRequest,
  SourceRef,
} from '@orvane/contracts';
import { request, singleArgument, withoutPayload } from './request.ts';

/** The source (machine or outside lab) that runs a test by default, according to the report setup on this computer. */
export interface DefaultSourceMarks {
  outsourced: boolean;
  /** The name of the machine or outside lab that runs the test by default. Null if this computer's setup doesn't contain it. */
  defaultSourceName: string | null;
}

export type ListedCatalogTest = CatalogTest & DefaultSourceMarks;
export type OpenedCatalogTest = CatalogTestDetail & DefaultSourceMarks;

/** The result of saving a test. If the server refuses the content, `problems` says what is wrong with each field. */
export type CatalogTestSaved = { saved: true; test: CatalogTest } | { saved: false; problems: ContentProblem[] };

type Prices = PriceListRequest['rows'];

export const catalog = {
  catalogSearchMaster: request('catalog:searchMaster', (q: string) => ({ q })).answers<MasterOffer[]>(),
  catalogEnable: request(
    'catalog:enable',
    (masterCatalogTestId: string, pricePaise: number, shortCode?: string, defaultSource?: SourceRef) => ({
      masterCatalogTestId,
      pricePaise,
      ...(shortCode !== undefined && { shortCode }),
      ...(defaultSource && { defaultSource }),
    }),
  ).answers<CatalogTest>(),
  catalogListCatalogTests: request('catalog:listCatalogTests', withoutPayload).answers<ListedCatalogTest[]>(),
  catalogGetCatalogTest: request('catalog:getCatalogTest', (id: string) => ({ id })).answers<OpenedCatalogTest>(),
  catalogSaveCatalogTest: request(
    'catalog:saveCatalogTest',
    // `defaultSource` is the machine or outside lab that usually runs the test. It can be given only for a new test. For a saved
    // one, use `catalogSetDefaultSource`.
    (id: string | null, content: CatalogTestSaveRequest['content'], pricePaise: number, defaultSource?: SourceRef) => ({
      id,
      content,
      pricePaise,
      ...(id === null && defaultSource && { defaultSource }),
    }),
  ).answers<CatalogTestSaved>(),
  catalogSetTestActive: request('catalog:setTestActive', (id: string, active: boolean) => ({
    id,
    active,
  })).answers<CatalogTest>(),
  catalogSetDefaultSource: request('catalog:setCatalogTestDefaultSource', (testId: string, defaultSourceId: string) => ({
    id: testId,
    defaultSourceId,
  })).answers<CatalogTest>(),
  catalogPreviewPrices: request('catalog:previewPrices', (rows: Prices) => ({ rows })).answers<PriceListAnswer>(),
  catalogApplyPrices: request('catalog:applyPrices', (rows: Prices) => ({ rows })).answers<PriceListAnswer>(),
  catalogListPackages: request('catalog:listPackages', withoutPayload).answers<Package[]>(),
  catalogSavePackage: request('catalog:savePackage', singleArgument<PackageRequest & { id?: string }>).answers<Package>(),
  catalogListReviews: request('catalog:listCatalogTestUpdateReviews', withoutPayload).answers<CatalogTestUpdateReview[]>(),
  catalogConfirmReview: request(
    'catalog:confirmCatalogTestUpdateReview',
    (catalogTestId: string, toVersion: number, choices: ReviewDecision['choices']) => ({ catalogTestId, toVersion, choices }),
  ).answers<CatalogTest>(),
  catalogDismissReview: request('catalog:dismissCatalogTestUpdateReview', (catalogTestId: string, toVersion: number) => ({
    catalogTestId,
    toVersion,
  })).answers<CatalogTest>(),
  catalogVerifyRule: request('catalog:verifyRule', (ruleId: string, confirmAssumed: boolean) => ({
    ruleId,
    confirmAssumed,
  })).answers<CatalogTest>(),
  catalogSaveRules: request('catalog:saveRules', (testId: string, parameterCode: string, rules: RulesSaveRequest['rules']) => ({
    testId,
    parameterCode,
    rules,
  })).answers<CatalogTest>(),
  catalogListDepartments: request('catalog:listDepartments', withoutPayload).answers<Department[]>(),
  catalogListAnalytes: request('catalog:listAnalytes', withoutPayload).answers<Analyte[]>(),
  catalogPendingReviewCount: request('catalog:pendingCatalogTestUpdateReviewCount', withoutPayload).answers<number>(),
};
