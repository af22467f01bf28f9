/*
 * Drives the catalog of a running lab server through the requests of two administrators, and
 * checks both the answers and what the server keeps behind them. Before each test a new server
 * starts with the demo setup and the administrators are connected to it, so no test sees the
 * changes of another. Requests go through the administrators, while master catalog versions are
 * published by changing the lab directly. Audit entries, the revision and the content sold at
 * counters are likewise read straight from the lab.
 */
import type { CatalogTestContent } from '@orvane/contracts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Administrator, openDesk } from '../../test/administrator.ts';
import { masterTest, toMasterContent } from '../demo/catalog/master.ts';
import { demoId, demoSetup } from '../demo/index.ts';
import { type LabServer, startLabServer } from '../index.ts';
import { catalogContent } from '../snapshots.ts';
import { type MasterContent, publishNextVersion } from './master.ts';

let server: LabServer;
/** Anjali is an administrator of the company and has every permission. */
let anjali: Administrator;
/**
 * Rekha is the second person, so that a test can tell who verified a rule and can read back what
 * Anjali changed.
 */
let rekha: Administrator;
beforeEach(async () => {
  server = await startLabServer({ file: null, setup: demoSetup });
  const desk = await openDesk(server);
  [anjali, rekha] = [await desk.as('anjali'), await desk.as('rekha')];
});
// The result of closing is returned, so that Vitest can wait for it before the next server starts.
afterEach(() => server.close());

/**
 * Ids are derived from the short code, so a test can name a demo record without searching for it.
 */
const testId = (shortCode: string) => demoId('test', shortCode);
const masterId = (shortCode: string) => demoId('master-test', shortCode);

/** The content of a saved test as an editor would send it back. */
const typed = ({ parameters, ...content }: CatalogTestContent) => ({
  ...content,
  parameters: parameters.map(parameter => ({
    ...parameter,
    rules: parameter.rules.map(({ verifiedAt: _, verifiedBy: __, ...rule }) => rule),
  })),
});

/** The same content with changes in its first parameter. */
const first = (content: CatalogTestContent, change: Partial<CatalogTestContent['parameters'][number]>): CatalogTestContent => ({
  ...content,
  parameters: content.parameters.map((parameter, place) => (place === 0 ? { ...parameter, ...change } : parameter)),
});

test('a master test is found, turned on with unverified rules, and verified', async () => {
  expect((await anjali.searchMaster('kinase')).map(({ shortCode }) => shortCode)).toEqual(['CK']);
  // The short code differs from the master's CK on purpose, and that makes it the one overridden
  // field below. The price differs from the suggested 32,000 too, but a price isn't among the
  // fields compared with the master.
  const offer = { masterCatalogTestId: masterId('CK'), pricePaise: 35_000, shortCode: 'CPK' };
  const enabled = await anjali.enable(offer);
  expect(enabled).toMatchObject({ masterVersion: 1, active: true, overridden: ['shortCode'], suggestedPricePaise: 32_000 });
  expect(enabled.defaultSourceId).toBe(server.lab.setup.sources[0]?.id);
  expect(await anjali.searchMaster('')).toHaveLength(5);
  // The same master test can't be turned on a second time.
  await expect(anjali.enable(offer)).rejects.toMatchObject({ code: 'ALREADY_TURNED_ON' });

  const [forMen, forWomen] = enabled.content.parameters[0]?.rules ?? [];
  expect([forMen?.verified, forWomen?.verified]).toEqual([false, false]);
  // Only the rule for men is verified, so the rule for women must still have no verifier
  // afterwards.
  const verified = await rekha.verifyRule(forMen?.id ?? '', false);
  const rules = verified.content.parameters[0]?.rules;
  expect(rules?.map(({ verifiedBy }) => verifiedBy)).toEqual([demoId('staff', 'rekha'), null]);
  // The master's content is returned beside the lab's own, so it still says CK although the lab
  // calls the test CPK.
  expect((await rekha.getCatalogTest(enabled.id)).masterContent?.shortCode).toBe('CK');
});

test('the lab creates its own test, changes it and deactivates it', async () => {
  const esr = server.lab.setup.tests.find(({ id }) => id === testId('ESR'))?.content as CatalogTestContent;
  // The copied rules belong to a saved test, but they count as new here, so none of them may
  // arrive verified.
  const own = await anjali.createCatalogTest({ ...typed(esr), shortCode: 'ESR2', name: 'ESR, second hour' }, 9_000, {
    vendorId: server.lab.setup.invoicing.vendors?.[0]?.id ?? '',
  });
  // Without a master test there is nothing to differ from, so the list of overridden fields is
  // empty.
  expect(own).toMatchObject({ masterCatalogTestId: null, pricePaise: 9_000, overridden: [] });
  expect(own.content.parameters[0]?.rules.some(({ verified }) => verified)).toBe(false);
  await anjali.setCatalogTestDefaultSource(own.id, { defaultSourceId: server.lab.setup.sources[0]?.id ?? '' });
  expect((await anjali.setTestActive(own.id, false)).active).toBe(false);

  // The test was deactivated just before. Saving its content and price must not turn it on again.
  const changed = await anjali.updateCatalogTest(own.id, typed(first(own.content, { unit: 'mm' })), 9_500);
  expect(changed).toMatchObject({ active: false, pricePaise: 9_500, content: { parameters: [{ unit: 'mm' }] } });
  expect((await rekha.listCatalogTests()).filter(({ id }) => id === own.id)).toEqual([changed]);
  const { audit, log } = server.lab;
  // One entry is expected for each of the four changes, in the order in which they were made.
  expect(audit.filter(({ targetId }) => targetId === own.id).map(({ action }) => action)).toEqual([
    'catalog-test.created',
    'catalog-test.default-source-changed',
    'catalog-test.active-changed',
    'catalog-test.saved',
  ]);
  // The entry tells the names of the vendor and the equipment, not their ids, so that it can be
  // read without a lookup.
  expect(audit.findLast(({ action }) => action.endsWith('source-changed'))).toMatchObject({
    before: { runsAt: server.lab.setup.invoicing.vendors?.[0]?.name },
    after: { runsAt: server.lab.setup.equipment[0]?.name },
  });
  // The revision is compared exactly, so an additional or a missing catalog change in this test
  // would show here.
  expect(log.revisionOf('catalog')).toBe(5);
});

test('a saved rule stays verified until its content changes, or until it is sent without its id', async () => {
  const { content, pricePaise } = await anjali.getCatalogTest(testId('HB'));
  const [rule, ...others] = content.parameters[0]?.rules ?? [];
  if (!rule) throw new Error('HB has no rule');
  // The rule keeps its id and only its upper limit changes, so this rule alone should lose its
  // verification.
  const changed = first(content, { rules: [{ ...rule, high: 99 }, ...others] });
  const saved = await anjali.updateCatalogTest(testId('HB'), typed(changed), pricePaise);
  expect(saved.content.parameters[0]?.rules.map(({ verified }) => verified)).toEqual([false, ...others.map(() => true)]);
  // This starts again from the content as first read, with the ids emptied. The rules can't be
  // matched to saved ones, so even those with the same values come back unverified.
  const withoutIds = first(content, { rules: [rule, ...others].map(one => ({ ...one, id: '' })) });
  const renewed = await anjali.updateCatalogTest(testId('HB'), typed(withoutIds), pricePaise);
  expect(renewed.content.parameters[0]?.rules.some(({ verified }) => verified)).toBe(false);

  const range = { id: '', sex: null, ageFrom: null, ageTo: null, low: 11, high: 17 };
  // Unlike a save of the whole test, saving only the rules marks them as verified by the person
  // who sends them. The empty id is replaced by a generated one.
  const ruled = await rekha.saveRules(testId('HB'), 'HB', { rules: [range] });
  expect(ruled.content.parameters[0]?.rules).toMatchObject([
    { ...range, id: expect.stringMatching(/-/), verified: true, verifiedBy: demoId('staff', 'rekha') },
  ]);
  // Both copies cover every age and both sexes, so a result would match two rules.
  const twice = rekha.saveRules(testId('HB'), 'HB', { rules: [range, range] });
  await expect(twice).rejects.toMatchObject({ code: 'RULES_OVERLAP' });
});

test('a price list is checked first, and then applied to the lines without problems', async () => {
  // The codes differ in case on purpose: cbc must find CBC, and ESR and esr must count as the same
  // code given twice.
  const rows = [
    { shortCode: 'cbc', pricePaise: 36_000 },
    { shortCode: 'ESR', pricePaise: 1 },
    { shortCode: 'esr', pricePaise: 2 },
    { shortCode: 'NONE', pricePaise: 3 },
  ];
  const preview = await anjali.previewPrices({ rows });
  expect(preview.lines.map(({ state, problem }) => problem ?? state)).toEqual(['changed', 'REPEATED', 'REPEATED', 'NOT_FOUND']);
  // Equal answers also show that the preview saved nothing. Had it written the new price, CBC
  // would now be reported as unchanged.
  expect(await anjali.applyPrices({ rows })).toEqual(preview);
  const { pricePaise } = await anjali.getCatalogTest(testId('CBC'));
  expect(pricePaise).toBe(36_000);
  // The refused lines leave no trace, so CBC has the only entry, from 35,000 to 36,000.
  const history = server.lab.audit.filter(({ action }) => action === 'catalog-test.saved');
  expect(history).toMatchObject([{ targetId: testId('CBC'), before: { pricePaise: 35_000 }, after: { pricePaise: 36_000 } }]);
});

test('a package keeps the order of its tests, and no test may have the same short code', async () => {
  const sent = { shortCode: 'HEART', name: 'Heart check', pricePaise: 90_000, testIds: [testId('LIPID'), testId('CBC')] };
  const made = await anjali.createPackage(sent);
  // The next update leaves out the active field, and its answer must still be inactive: a missing
  // value keeps the saved one.
  const changed = await anjali.updatePackage(made.id, { ...sent, active: false });
  expect(await anjali.updatePackage(made.id, { ...sent, name: 'Heart' })).toEqual({ ...changed, name: 'Heart' });
  // LIPID was sent before CBC and must stay first. A new package is added at the end of the list.
  expect((await anjali.listPackages()).at(-1)?.testIds).toEqual(sent.testIds);
  // Packages and tests share their short codes, and case doesn't count, so Cbc collides with the
  // test CBC.
  await expect(anjali.createPackage({ ...sent, shortCode: 'Cbc' })).rejects.toMatchObject({ code: 'SHORT_CODE_TAKEN' });
  await expect(anjali.createPackage({ ...sent, shortCode: ' ' })).rejects.toMatchObject({ code: 'SHORT_CODE_REQUIRED' });
  expect(await anjali.listDepartments()).toHaveLength(8);
  expect(await anjali.listAnalytes()).toContainEqual(expect.objectContaining({ code: 'sodium', loincCode: '2951-2' }));
});

test('counters sell a package without its deactivated tests, and not at all if no test is left', async () => {
  const sent = { shortCode: 'HEART', name: 'Heart check', pricePaise: 90_000, testIds: [testId('LIPID'), testId('CBC')] };
  const { id } = await anjali.createPackage(sent);
  // This is a function because the content for counters must be built anew after each change.
  const sold = () => catalogContent(server.lab).packages.find(one => one.id === id);
  await anjali.setTestActive(testId('CBC'), false);
  // The price of the package stays the same although one of its two tests is no longer sold.
  expect(sold()).toMatchObject({ testIds: [testId('LIPID')], pricePaise: 90_000, active: true });
  await anjali.setTestActive(testId('LIPID'), false);
  expect(sold()).toMatchObject({ testIds: [], active: false });
  // The saved package still has both tests and is active. Only the content for counters leaves the
  // deactivated tests out.
  expect((await anjali.listPackages()).at(-1)).toMatchObject({ testIds: sent.testIds, active: true });
});

test('a newer master version waits for a review of each field', async () => {
  const { id, content } = await anjali.enable({ masterCatalogTestId: masterId('CK'), pricePaise: 35_000 });
  await anjali.updateCatalogTest(id, { ...typed(content), name: 'CPK, total' }, 35_000);
  // The master tests are read from the lab at each call, so that a second call adds version 3
  // after version 2.
  const publish = (change: (latest: MasterContent) => MasterContent) =>
    server.lab.change({ masterTests: publishNextVersion(server.lab.company.masterTests, masterId('CK'), change) });
  // Version 2 changes the name, the time and the method, and adds a second parameter made from a
  // copy of the first.
  publish(latest => ({
    ...latest,
    name: 'Creatine kinase',
    sloMinutes: 60,
    parameters: latest.parameters.flatMap(parameter => [
      { ...parameter, method: 'Kinetic' },
      { ...parameter, code: 'CKMB', name: 'CK-MB', order: 1 },
    ]),
  }));

  const [review] = await anjali.listCatalogTestUpdateReviews();
  expect(review).toMatchObject({ catalogTestId: id, kind: 'update', fromVersion: 1, toVersion: 2 });
  // The lab renamed its test, so its own name is kept by default. Fields that the lab never
  // touched take the master's value by default.
  expect(review?.items.map(({ path, kind, defaultChoice, reason }) => [path, kind, defaultChoice, reason])).toEqual([
    ['name', 'changed', 'keep', 'OVERRIDDEN'],
    ['sloMinutes', 'changed', 'take', undefined],
    ['param:CK.method', 'changed', 'take', undefined],
    ['param:CKMB', 'added', 'take', undefined],
  ]);
  await anjali.dismissCatalogTestUpdateReview(id, 2);
  expect(await anjali.listCatalogTestUpdateReviews()).toEqual([]);
  // Version 3 has the same content as version 2, but its number is enough to make an answer about
  // version 2 out of date.
  publish(latest => latest);
  await expect(anjali.confirmCatalogTestUpdateReview(id, { toVersion: 2, choices: {} })).rejects.toMatchObject({
    code: 'STALE_REVIEW',
  });
  // Only one choice is sent, and the other fields follow their defaults: the name is kept, and the
  // time and the method are taken.
  const taken = await anjali.confirmCatalogTestUpdateReview(id, { toVersion: 3, choices: { 'param:CKMB': 'keep' } });
  // The parameter that was turned down is listed as overridden, because the lab's test now differs
  // from version 3 by lacking it.
  expect(taken).toMatchObject({
    masterVersion: 3,
    overridden: ['name', 'param:CKMB'],
    content: { name: 'CPK, total', sloMinutes: 60 },
  });
  expect(taken.content.parameters.map(({ code, method }) => [code, method])).toEqual([['CK', 'Kinetic']]);
});

test('a test made by the lab can be linked to a master test, and only chosen fields change', async () => {
  const { content } = await anjali.getCatalogTest(testId('ESR'));
  const master = masterTest('ESR', toMasterContent({ ...content, name: 'Sedimentation rate', container: 'Black top' }, 12_000));
  // No request links the two. A master test with the lab's short code is enough for a review of
  // kind link to be offered, starting from version 0.
  server.lab.change({ masterTests: [...server.lab.company.masterTests, master] });
  const [review] = await anjali.listCatalogTestUpdateReviews();
  expect(review).toMatchObject({ kind: 'link', fromVersion: 0, toVersion: 1 });
  // In a link, the lab's values are kept by default, so nothing changes unless it is chosen.
  expect(review?.items.map(({ path, defaultChoice }) => [path, defaultChoice])).toEqual([
    ['name', 'keep'],
    ['container', 'keep'],
  ]);
  // No choice is sent for the name, so it stays as the lab had it and counts as overridden from
  // now on.
  const linked = await anjali.confirmCatalogTestUpdateReview(testId('ESR'), { toVersion: 1, choices: { container: 'take' } });
  expect(linked).toMatchObject({
    masterCatalogTestId: master.id,
    masterVersion: 1,
    overridden: ['name'],
    content: { container: 'Black top' },
  });
});
