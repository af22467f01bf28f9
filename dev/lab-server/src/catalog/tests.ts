// The routes for the lab's tests: their content, their prices, and the machines or outside labs that run them. A test is the
// lab's own or comes from the master catalog.
import { randomUUID } from 'node:crypto';
import {
  type CatalogTest,
  type CatalogTestContent,
  type CatalogTestDefaultSourceRequest,
  type CatalogTestDetail,
  catalogTestDefaultSourceRequestSchema,
  type EnableRequest,
  enableRequestSchema,
  type MasterOffer,
  price,
  sourceRefSchema,
} from '@orvane/contracts';
import { findOverlap, PERMISSION_SETS, ruleIdentityChanged } from '@orvane/domain';
import { z } from 'zod';
import type { Lab } from '../lab.ts';
import { conflict, known, notFound } from '../refusal.ts';
import { type Ask, get, noInput, post, put, type Route } from '../routes.ts';
import { replaceRow } from '../rows.ts';
import type { Source } from '../setup.ts';
import { labSource, usableSource } from '../sources.ts';
import { checkedContent, type SentContent, typedContent } from './content-problems.ts';
import { copiedContent, followedContent, latestVersion, masterVersion, parameterOf } from './master.ts';
import { auditedFields, saveTest, withContent } from './saving.ts';
import { checkShortCode } from './short-codes.ts';

const { catalog, verify } = PERMISSION_SETS;
/**
 * People who may only verify rules can read the tests, but the other routes here need the catalog
 * permissions.
 */
const readers = [...catalog, ...verify];

const changedTest = z.strictObject({ content: typedContent, pricePaise: price });
/**
 * Only a new test can name its source here. An existing test changes it through the default-source
 * route, and changedTest refuses the extra key because it is strict.
 */
const newTest = changedTest.extend({ defaultSource: sourceRefSchema.optional() });
const masterQuery = z.strictObject({ q: z.string().max(200).default('') });

export const testRoutes: Route[] = [
  get('/catalog/tests', readers, noInput, ({ lab }) => lab.setup.tests),
  get('/catalog/tests/:id', readers, noInput, ({ lab, param }) => detail(lab, param('id'))),
  post('/catalog/tests', catalog, newTest, createTest),
  post('/catalog/tests/enable', catalog, enableRequestSchema, enable),
  put('/catalog/tests/:id', catalog, changedTest, updateTest),
  post('/catalog/tests/:id/active', catalog, z.strictObject({ active: z.boolean() }), setActive),
  put('/catalog/tests/:id/default-source', catalog, catalogTestDefaultSourceRequestSchema, setDefaultSource),
  get('/catalog/master', catalog, masterQuery, ({ lab }, { q }) => masterOffers(lab, q)),
  get('/catalog/departments', catalog, noInput, ({ lab }) => lab.company.departments),
  get('/catalog/analytes', catalog, noInput, ({ lab }) => lab.company.analytes),
];

function detail(lab: Lab, id: string): CatalogTestDetail {
  const test = known(lab.setup.tests, id);
  return { ...test, masterContent: followedContent(lab, test) };
}

/** The codes of the parameters that the lab's test got from the master catalog. */
const masterCodesIn = (lab: Lab, test: CatalogTest): string[] =>
  (followedContent(lab, test)?.parameters ?? []).map(({ code }) => code).filter(code => parameterOf(test.content, code));

/**
 * Checks the content that was sent for a test, and returns it as it will be saved. A reference range stays verified only if it
 * was verified before and hasn't changed.
 */
function judged(lab: Lab, sent: z.infer<typeof typedContent>, held: CatalogTest | null): CatalogTestContent {
  // A new test has no link to the master catalog, so there are no master codes to pass on.
  const masterCodes = held ? masterCodesIn(lab, held) : [];
  const content = checkedContent(sent, { analytes: lab.company.analytes, masterCodes });
  if (!lab.company.departments.some(({ code }) => code === content.departmentCode)) throw conflict('UNKNOWN_DEPARTMENT');
  // Rules of all parameters go into one list, so a rule is recognised by its id even if it was
  // sent under another parameter.
  const earlier = held?.content.parameters.flatMap(({ rules }) => rules) ?? [];
  const parameters = content.parameters.map(parameter => ({ ...parameter, rules: keptRules(parameter.rules, earlier) }));
  if (parameters.some(({ rules }) => findOverlap(rules))) throw conflict('RULES_OVERLAP');
  return { ...content, parameters };
}

type Rules = CatalogTestContent['parameters'][number]['rules'];

/**
 * Decides the verification of each sent rule from the saved one with the same id. If a verified
 * rule comes back with its identity unchanged, it keeps its date and person. If it was altered, or
 * its id is unknown, it becomes unverified with both set to null.
 */
const keptRules = (sent: SentContent['parameters'][number]['rules'], earlier: Rules): Rules =>
  sent.map(rule => {
    const held = earlier.find(({ id }) => id === rule.id);
    const { verified, verifiedAt, verifiedBy } =
      held && !ruleIdentityChanged(held, rule) ? held : { verified: false, verifiedAt: null, verifiedBy: null };
    // The three verification fields come after the spread, so they override anything of that name
    // in the sent rule.
    return { ...rule, id: rule.id || randomUUID(), verified, verifiedAt, verifiedBy };
  });

/**
 * The machine or outside lab that runs a new test: the requested one, or else the lab's first piece of equipment that isn't
 * retired.
 */
function firstSource({ setup }: Lab, ref: EnableRequest['defaultSource']): Source {
  if (ref) return usableSource(setup, ref);
  const equipment = setup.equipment.find(({ retired }) => !retired);
  // Without equipment in use, a test can be added only if the request names a source.
  if (!equipment) throw conflict('NO_EQUIPMENT');
  return usableSource(setup, { equipmentId: equipment.id });
}

/**
 * Saves the test and its source in one change, because the test's defaultSourceId refers to that
 * source. The audit entry has no "before", as the test is new.
 */
function addTest({ lab, change }: Ask, action: string, test: CatalogTest, source: Source): CatalogTest {
  const { tests, sources } = lab.setup;
  change(
    { action, targetId: test.id, after: auditedFields(test) },
    { tests: [...tests, test], sources: replaceRow(sources, source) },
  );
  return test;
}

/**
 * Makes a test of the lab's own, with no master id or version and so nothing overridden. All
 * checks come before addTest, so a refused request changes nothing. waitingReviews can later offer
 * to link the test if its short code matches one in the master catalog.
 */
function createTest(ask: Ask, { content: sent, pricePaise, defaultSource }: z.infer<typeof newTest>): CatalogTest {
  const { lab } = ask;
  const content = judged(lab, sent, null);
  checkShortCode(lab.setup, content.shortCode);
  const source = firstSource(lab, defaultSource);
  const test: CatalogTest = {
    id: randomUUID(),
    masterCatalogTestId: null,
    masterVersion: null,
    pricePaise,
    active: true,
    content,
    overridden: [],
    defaultSourceId: source.id,
  };
  return addTest(ask, 'catalog-test.created', test, source);
}

/**
 * Adds a copy of the newest master version to the lab's tests. A retired master test, or one
 * without any version, is answered as not found.
 */
function enable(ask: Ask, { masterCatalogTestId, pricePaise, shortCode, defaultSource }: EnableRequest): CatalogTest {
  const { lab } = ask;
  const master = known(lab.company.masterTests, masterCatalogTestId);
  const version = latestVersion(master);
  const offered = masterVersion(master, version);
  if (!offered || master.retiredAt) throw notFound();
  // A master test can be linked to one lab test at most. waitingReviews keeps to the same rule
  // when it looks for a test to link.
  if (lab.setup.tests.some(test => test.masterCatalogTestId === master.id)) throw conflict('ALREADY_TURNED_ON');
  const content = copiedContent(offered);
  // The lab can pick another short code, for instance when the master's code is already taken by a
  // package. The check below therefore looks at the chosen code, not the offered one.
  const chosen = { ...content, shortCode: shortCode ?? content.shortCode };
  checkShortCode(lab.setup, chosen.shortCode);
  const source = firstSource(lab, defaultSource);
  const test: CatalogTest = {
    id: randomUUID(),
    masterCatalogTestId: master.id,
    masterVersion: version,
    pricePaise,
    active: true,
    content,
    overridden: [],
    defaultSourceId: source.id,
    suggestedPricePaise: offered.suggestedPricePaise,
  };
  // withContent puts the chosen content in place of the plain copy and works out the overridden
  // paths, so a short code of the lab's own is compared with the master's.
  return addTest(ask, 'catalog-test.enabled', withContent(lab, test, chosen), source);
}

/**
 * Replaces the content and the price together. The master link, the active flag and the default
 * source are carried over from the saved test.
 */
function updateTest(ask: Ask<'id'>, { content: sent, pricePaise }: z.infer<typeof changedTest>): CatalogTest {
  const { lab, param } = ask;
  const held = known(lab.setup.tests, param('id'));
  const content = judged(lab, sent, held);
  // The test's own id is passed so that its present short code doesn't count as taken.
  checkShortCode(lab.setup, content.shortCode, held.id);
  return saveTest(ask, held, withContent(lab, { ...held, pricePaise }, content));
}

/**
 * Changes the flag without saveTest, so the content isn't checked again, the overridden paths stay
 * as they are and the audit entry has an action of its own.
 */
function setActive({ lab, param, change }: Ask<'id'>, { active }: { active: boolean }): CatalogTest {
  const held = known(lab.setup.tests, param('id'));
  const test = { ...held, active };
  const note = { action: 'catalog-test.active-changed', targetId: held.id, before: { active: held.active }, after: { active } };
  change(note, { tests: replaceRow(lab.setup.tests, test) });
  return test;
}

function setDefaultSource(ask: Ask<'id'>, { defaultSourceId }: CatalogTestDefaultSourceRequest): CatalogTest {
  const { lab, param, change } = ask;
  const held = known(lab.setup.tests, param('id'));
  // The result isn't used: the call is here only to check the source before the test points to it.
  usableSource(lab.setup, { sourceId: defaultSourceId });
  const test = { ...held, defaultSourceId };
  // The audit entry holds the names of the old and new source instead of their ids. Both are
  // looked up in the same setup, so the old source must still be in the list.
  const [before, after] = [held, test].map(one => ({
    runsAt: labSource(lab.setup, known(lab.setup.sources, one.defaultSourceId)).name,
  }));
  change(
    { action: 'catalog-test.default-source-changed', targetId: held.id, before, after },
    { tests: replaceRow(lab.setup.tests, test) },
  );
  return test;
}

/** The tests of the master catalog that match a search and can still be added to this lab. */
function masterOffers({ setup, company }: Lab, q: string): MasterOffer[] {
  const wanted = q.trim().toLowerCase();
  // The lab's own tests add null to this set, which does no harm because it matches no master id.
  const turnedOn = new Set(setup.tests.map(({ masterCatalogTestId }) => masterCatalogTestId));
  return company.masterTests.flatMap(master => {
    const { id, code, retiredAt, versions } = master;
    const latest = versions.at(-1);
    // A test without versions has nothing to copy. The other two conditions match the refusals in
    // enable, so the list doesn't offer what enable would turn down.
    if (!latest || retiredAt || turnedOn.has(id)) return [];
    const { name, departmentCode, shortCode, suggestedPricePaise } = latest;
    // The search looks at the name and the short code of the latest version, but not at the
    // master's code. " GLU " becomes "glu" and finds "Glucose"; a search of spaces alone finds
    // everything.
    if (![name, shortCode].some(text => text.toLowerCase().includes(wanted))) return [];
    // Versions are numbered by their place in the list, starting at 1, so a test with three
    // versions has 3 as its latest.
    const latestVersion = versions.length;
    return [{ id, code, name, departmentCode, latestVersion, hasDraft: false, retiredAt, shortCode, suggestedPricePaise }];
  });
}
