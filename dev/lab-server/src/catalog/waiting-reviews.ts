// Finds the master catalog's offers for the lab's tests. Tests that are linked to the master catalog can get a newer version.
// Tests that the lab made itself can be linked to a matching test in the master catalog.
import type { CatalogParameter, CatalogTest, CatalogTestContent, CatalogTestUpdateReview, ReviewItem } from '@orvane/contracts';
import type { LabView, MasterTest } from '../setup.ts';
import { refsOf } from './content-problems.ts';
import {
  copiedParameter,
  copyRulesUnverified,
  differingParameterFields,
  differingTestFields,
  latestVersion,
  type MasterContent,
  type MasterParameter,
  masterVersion,
  parameterOf,
  type SharedContent,
} from './master.ts';
import { sameCode } from './short-codes.ts';

export interface Waiting {
  test: CatalogTest;
  master: MasterTest;
  kind: CatalogTestUpdateReview['kind'];
}

/**
 * Returns the master catalog's offers for the lab's tests: an update, or a link to a matching test. A dismissed offer is left out
 * until the master catalog has a newer version of the test.
 */
export function waitingReviews(lab: LabView): Waiting[] {
  const isDismissed = ({ test, master }: Waiting) =>
    lab.setup.dismissedReviews.some(one => one.catalogTestId === test.id && one.toVersion >= latestVersion(master));
  return lab.setup.tests.flatMap(test => offerTo(test, lab) ?? []).filter(waiting => !isDismissed(waiting));
}

function offerTo(test: CatalogTest, { setup, company }: LabView): Waiting | null {
  const offered = company.masterTests.filter(master => !master.retiredAt && latestVersion(master) > 0);
  if (test.masterCatalogTestId) {
    const master = offered.find(({ id }) => id === test.masterCatalogTestId);
    return master && latestVersion(master) > (test.masterVersion ?? 0) ? { test, master, kind: 'update' } : null;
  }
  const free = offered.filter(({ id }) => !setup.tests.some(({ masterCatalogTestId }) => masterCatalogTestId === id));
  const master = free.find(({ versions }) => sameCode(versions.at(-1)?.shortCode ?? '', test.content.shortCode));
  return master ? { test, master, kind: 'link' } : null;
}

export function reviewOf(waiting: Waiting): CatalogTestUpdateReview {
  const { test, master, kind } = waiting;
  return {
    catalogTestId: test.id,
    testName: test.content.name,
    fromVersion: kind === 'link' ? 0 : (test.masterVersion ?? 0),
    toVersion: latestVersion(master),
    kind,
    items: offersOf(waiting).map(({ item }) => item),
  };
}

/**
 * One difference between a lab's test and its version in the master catalog. `take` copies the master catalog's value into the
 * lab's test.
 */
interface Offer {
  item: ReviewItem;
  take: (content: CatalogTestContent) => CatalogTestContent;
}

export function offersOf({ test, master, kind }: Waiting): Offer[] {
  const after = masterVersion(master, latestVersion(master));
  // A test that isn't linked to the master catalog yet has no earlier version there, so its own content is used for the
  // comparison.
  const before: SharedContent | null = kind === 'link' ? test.content : masterVersion(master, test.masterVersion);
  if (!after || !before) return [];
  const codes = new Set([...after.parameters, ...before.parameters].map(({ code }) => code));
  const offers = [
    ...differingTestFields(before, after).map((field): Offer => {
      const values = { masterBefore: before[field], masterAfter: after[field], labValue: test.content[field] };
      return { item: item(field, 'changed', values), take: content => ({ ...content, [field]: after[field] }) };
    }),
    ...[...codes].flatMap(code => parameterOffers(code, test.content, before, after)),
  ];
  return offers.map(offer => ({ ...offer, item: { ...offer.item, ...defaultFor(offer.item, test, kind) } }));
}

const item = (path: string, kind: ReviewItem['kind'], values: Partial<ReviewItem>): ReviewItem => ({
  path,
  kind,
  ...values,
  defaultChoice: 'take',
});

function parameterOffers(code: string, own: CatalogTestContent, before: SharedContent, after: MasterContent): Offer[] {
  const path = `param:${code}`;
  const [held, was, is] = [
    parameterOf(own, code),
    parameterOf<SharedContent['parameters'][number]>(before, code),
    parameterOf(after, code),
  ];
  const others = (content: CatalogTestContent) => content.parameters.filter(parameter => parameter.code !== code);
  if (is && !was) {
    const take: Offer['take'] = content => ({ ...content, parameters: [...others(content), copiedParameter(is)] });
    return [{ item: item(path, 'added', { masterAfter: is, labValue: held }), take }];
  }
  // `held` is the lab's own parameter. If it is missing, there is nothing to change. `was` is the parameter before the change. It
  // is never missing here, but the compiler can't know this.
  if (!held || !was) return [];
  if (!is) {
    if (before === own) return [];
    const take: Offer['take'] = content => ({ ...content, parameters: others(content) });
    return [{ item: item(path, 'removed', { masterBefore: was, labValue: held }), take }];
  }
  return differingParameterFields(was, is).map(field => ({
    item: item(`${path}.${field}`, 'changed', { masterBefore: was[field], masterAfter: is[field], labValue: held[field] }),
    take: content => ({
      ...content,
      parameters: content.parameters.map(parameter => (parameter.code === code ? withField(parameter, field, is) : parameter)),
    }),
  }));
}

type ParameterField = ReturnType<typeof differingParameterFields>[number];

/** For each of these fields, another field says whether the value is only assumed. Both fields are copied together. */
const ASSUMED = new Map<ParameterField, 'unitAssumed' | 'methodAssumed' | 'referenceTextAssumed'>([
  ['unit', 'unitAssumed'],
  ['method', 'methodAssumed'],
  ['referenceText', 'referenceTextAssumed'],
]);

function withField(parameter: CatalogParameter, field: ParameterField, master: MasterParameter): CatalogParameter {
  if (field === 'rules') return { ...parameter, rules: copyRulesUnverified(master) };
  const assumed = ASSUMED.get(field);
  return { ...parameter, [field]: master[field], ...(assumed && { [assumed]: master[assumed] }) };
}

/**
 * The default choice is "take": the master catalog's value replaces the lab's value. But the lab's value is kept if the lab has
 * changed the field, or if the new value could break something else in the test. It is also kept if the test isn't linked to the
 * master catalog yet.
 */
function defaultFor({ path, masterAfter }: ReviewItem, { content, overridden }: CatalogTest, kind: Waiting['kind']) {
  if (kind === 'link') return { defaultChoice: 'keep' } as const;
  const [whole = path, field] = path.startsWith('param:') ? path.split('.') : [path];
  const isOverridden = overridden.some(one => one === path || one === whole || (!field && one.startsWith(`${path}.`)));
  if (isOverridden) return { defaultChoice: 'keep', reason: 'OVERRIDDEN' } as const;
  return isInUse(content, whole.slice('param:'.length), field, masterAfter)
    ? ({ defaultChoice: 'keep', reason: 'IN_USE' } as const)
    : {};
}

/**
 * Whether copying a value from the master catalog could break another part of the lab's test. Such a part is a formula, a note, a
 * verified rule or another parameter with the same analyte.
 */
function isInUse({ parameters }: CatalogTestContent, code: string, field: string | undefined, masterAfter: unknown): boolean {
  const own = parameters.find(parameter => parameter.code === code);
  const others = parameters.filter(parameter => parameter !== own);
  const isRead = others.some(({ formula }) => refsOf(formula).includes(code));
  const isJudged = own?.rules.some(({ verified }) => verified) ?? false;
  const hasNotes = (own?.conditionalNotes.length ?? 0) > 0;
  const isMeasured = (analyte: unknown) => Boolean(analyte) && others.some(({ analyteCode }) => analyteCode === analyte);
  if (field === 'analyteCode') return isMeasured(masterAfter);
  if (field === 'rules') return isJudged;
  if (field === 'unit') return isJudged || hasNotes;
  if (field === 'resultType') return isJudged || hasNotes || isRead;
  if (field) return false;
  // The change concerns a whole parameter, or a field of the test itself. If the lab's test has this parameter, formulas, rules
  // or notes may depend on it. Otherwise, only a new parameter with the same analyte as another one is a problem.
  return own ? isRead || isJudged || hasNotes : isMeasured((masterAfter as MasterParameter | undefined)?.analyteCode);
}
