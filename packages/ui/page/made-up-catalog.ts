// The made-up lab's catalog of tests. It stores changes, so that they show when the scene reloads its data.
import type {
  Analyte,
  CatalogParameter,
  CatalogTest,
  CatalogTestUpdateReview,
  Department,
  LabRule,
  MasterOffer,
  Package,
  PriceListAnswer,
  PriceListRequest,
} from '@orvane/contracts';
import type { OpenedCatalogTest } from '@orvane/requests';
import { blankParameter } from '../src/catalog/tests/parameter-list.ts';
import type { Answers } from './made-up-bridge.ts';
import { idOf } from './made-up-lab.ts';
import { refuse } from './refuse.ts';

/**
 * The rule is verified by default, with a time and a person. A change that makes it unverified
 * should clear those two as well, which is what `suggestion` is for.
 */
export const rule = (number: number, change: Partial<LabRule> = {}): LabRule => ({
  id: idOf(number),
  sex: null,
  ageFrom: null,
  ageTo: null,
  low: 4,
  high: 11,
  assumed: false,
  verified: true,
  verifiedAt: '2026-01-05T04:30:00.000Z',
  verifiedBy: idOf(1),
  ...change,
});

export const suggestion = (number: number, change: Partial<LabRule> = {}): LabRule =>
  rule(number, { verified: false, verifiedAt: null, verifiedBy: null, ...change });

/**
 * It starts from the blank parameter that the catalog screens use, so fields not named here have
 * the same values as there.
 */
export const parameter = (code: string, name: string, change: Partial<CatalogParameter> = {}): CatalogParameter => ({
  ...blankParameter(1),
  code,
  name,
  unit: 'g/dL',
  decimals: 1,
  ...change,
});

/**
 * By default the test is the lab's own, with no link to a master test. `content` is replaced whole
 * if `change` contains it, so single fields inside it can't be set that way.
 */
export const catalogTest = (
  number: number,
  shortCode: string,
  name: string,
  parameters: CatalogParameter[],
  change: Partial<OpenedCatalogTest> = {},
): OpenedCatalogTest => ({
  id: idOf(number),
  masterCatalogTestId: null,
  masterVersion: null,
  pricePaise: 42_000,
  active: true,
  content: {
    name,
    departmentCode: 'HAEM',
    shortCode,
    sampleType: 'Whole blood',
    sloMinutes: 150,
    aliases: [],
    container: 'EDTA tube',
    parameters,
  },
  overridden: [],
  defaultSourceId: idOf(901),
  outsourced: false,
  defaultSourceName: 'Cell counter',
  ...change,
});

/**
 * Adults have a range for each sex, and children up to 12 share one. No rule covers an age between
 * 12 and 18. `enable` also gives these rules to each test that it adds.
 */
const HB = parameter('HB', 'Haemoglobin', {
  analyteCode: 'haemoglobin',
  rules: [
    rule(601, { sex: 'male', ageFrom: { value: 18, unit: 'years' }, low: 13, high: 17 }),
    rule(602, { sex: 'female', ageFrom: { value: 18, unit: 'years' }, low: 12, high: 15 }),
    rule(603, { ageTo: { value: 12, unit: 'years' }, low: 11.5, high: 15.5 }),
  ],
  conditionalNotes: [{ condition: { op: '<', value: 7 }, text: 'Severe anaemia. Please repeat the sample.' }],
});

/**
 * Enough parameters for a long list, with one long name in fifth place. The rules take the numbers
 * 700 to 729, so other rules should stay out of that range.
 */
const MANY = Array.from({ length: 30 }, (_, index) =>
  parameter(
    `CELL_${index + 1}`,
    index === 4 ? 'Mean corpuscular haemoglobin concentration of red cells' : `Cell count ${index + 1}`,
    {
      order: index + 1,
      unit: '10³/µL',
      rules: [rule(700 + index)],
    },
  ),
);

/**
 * The paths in `overridden` name what the lab changed: its own spelling of the name, and three
 * rules in place of the master's single range of 12 to 17. The version has to match `fromVersion`
 * in `UPDATE`.
 */
export const HAEMOGLOBIN = catalogTest(501, 'HB', 'Haemoglobin', [HB], {
  masterCatalogTestId: idOf(801),
  masterVersion: 2,
  overridden: ['name', 'param:HB.rules'],
  masterContent: {
    name: 'Hemoglobin',
    departmentCode: 'HAEM',
    shortCode: 'HB',
    sampleType: 'Whole blood',
    sloMinutes: 120,
    parameters: [
      {
        ...parameter('HB', 'Haemoglobin'),
        sources: { unit: 'Tietz, 6th edition' },
        rules: [{ sex: null, ageFrom: null, ageTo: null, low: 12, high: 17, assumed: false }],
      },
    ],
    suggestedPricePaise: 15_000,
    cghsCode: null,
  },
});
export const BLOOD_COUNT = catalogTest(502, 'CBC', 'Complete blood count', MANY);
/**
 * Its source id is also the one by which `setCatalogTestDefaultSource` recognises outside work.
 */
export const FSH = catalogTest(
  503,
  'FSH',
  'Follicle stimulating hormone',
  [
    parameter('FSH', 'FSH', {
      unit: 'mIU/mL',
      rules: [
        rule(611, { sex: 'male', low: 1.5, high: 12.4 }),
        rule(612, { sex: 'female', low: 25.8, high: 134.8, condition: 'after menopause' }),
      ],
    }),
  ],
  { outsourced: true, defaultSourceId: idOf(905), defaultSourceName: 'Periyar Reference Lab' },
);
/**
 * A retired test whose one range nobody has verified.
 */
export const OLD_TEST = catalogTest(
  504,
  'BT',
  'Bleeding time',
  [parameter('BT', 'Bleeding time', { rules: [suggestion(621)] })],
  {
    active: false,
  },
);

/**
 * The three items show the three cases. The sample type still equals the old master value, so the
 * new one is taken by default. The rules were changed by the lab, so its own are kept, with a
 * reason. The added parameter has no earlier value on either side.
 */
export const UPDATE: CatalogTestUpdateReview = {
  catalogTestId: HAEMOGLOBIN.id,
  testName: 'Haemoglobin',
  fromVersion: 2,
  toVersion: 3,
  kind: 'update',
  items: [
    {
      path: 'sampleType',
      kind: 'changed',
      masterBefore: 'Whole blood',
      masterAfter: 'EDTA blood',
      labValue: 'Whole blood',
      defaultChoice: 'take',
    },
    {
      path: 'param:HB.rules',
      kind: 'changed',
      masterBefore: [rule(0, { low: 12, high: 17 })],
      masterAfter: [rule(0, { low: 12.5, high: 17 })],
      labValue: HB.rules,
      defaultChoice: 'keep',
      reason: 'OVERRIDDEN',
    },
    { path: 'param:HCT', kind: 'added', masterAfter: parameter('HCT', 'Haematocrit', { unit: '%' }), defaultChoice: 'take' },
  ],
};

export const DEPARTMENTS: Department[] = [
  { code: 'HAEM', name: 'Haematology', sortOrder: 0, retiredAt: null },
  { code: 'CHEM', name: 'Biochemistry', sortOrder: 1, retiredAt: null },
];

const ANALYTES: Analyte[] = [
  { code: 'haemoglobin', name: 'Haemoglobin', loincCode: null, defaultUnit: 'g/dL', aliases: ['Hb'], retired: false },
  { code: 'haematocrit', name: 'Haematocrit', loincCode: null, defaultUnit: '%', aliases: ['PCV'], retired: false },
];

/**
 * The fields that both offers share are added at the end. The second offer has no suggested price,
 * so null has to be handled wherever the offers are shown.
 */
export const OFFERS: MasterOffer[] = [
  { id: idOf(811), code: 'M-HBA1C', name: 'HbA1c', suggestedPricePaise: 45_000, shortCode: 'HBA1C' },
  { id: idOf(812), code: 'M-RETIC', name: 'Reticulocyte count', suggestedPricePaise: null, shortCode: 'RETIC' },
].map(offer => ({ ...offer, departmentCode: 'HAEM', latestVersion: 1, hasDraft: false, retiredAt: null }));

export const PACKAGE: Package = {
  id: idOf(851),
  shortCode: 'BASIC',
  name: 'Basic health check',
  pricePaise: 64_900,
  testIds: [BLOOD_COUNT.id],
  active: true,
};

/**
 * It mixes active tests with one done by an outside lab and one that is retired.
 */
export const WOMEN: Package = {
  id: idOf(852),
  shortCode: 'WOMEN',
  name: 'Women’s health check with thyroid and fertility hormones',
  pricePaise: 150_000,
  testIds: [BLOOD_COUNT.id, HAEMOGLOBIN.id, FSH.id, OLD_TEST.id],
  active: true,
};

/**
 * This works out what a price list would do and changes nothing, so the preview and the real
 * change give the same answer. With a current price of 42,000, a row with 45,000 is changed and
 * one with 42,000 is unchanged. An unknown short code is refused, with a null test id.
 */
function priceAnswer(tests: readonly CatalogTest[], rows: PriceListRequest['rows']): PriceListAnswer {
  const lines = rows.map(({ shortCode, pricePaise }): PriceListAnswer['lines'][number] => {
    // The short code must match exactly, including its case.
    const test = tests.find(({ content }) => content.shortCode === shortCode);
    const line = { shortCode, testId: test?.id ?? null, name: test?.content.name ?? null, afterPaise: pricePaise };
    if (!test) return { ...line, beforePaise: null, state: 'refused', problem: 'NOT_FOUND' };
    const state = test.pricePaise === pricePaise ? 'unchanged' : 'changed';
    return { ...line, beforePaise: test.pricePaise, state, problem: null };
  });
  // Unchanged rows are in neither count, so the two needn't add up to the number of rows.
  const numberOf = (state: string) => lines.filter(line => line.state === state).length;
  return { lines, changed: numberOf('changed'), refused: numberOf('refused') };
}

export function catalogAnswers(tests: readonly OpenedCatalogTest[] = [HAEMOGLOBIN, BLOOD_COUNT, FSH, OLD_TEST]) {
  // The list is copied, so the caller's array stays as it is. The tests in it are shared, which is
  // why each change below makes a new object instead of editing one.
  let held = [...tests];
  let reviews = [UPDATE];
  const get = (id: string) => held.find(test => test.id === id) ?? refuse('NOT_FOUND');
  // The response to a change leaves out these three fields, though they stay stored and
  // `getCatalogTest` still returns them.
  const answered = ({ masterContent: _, outsourced: __, defaultSourceName: ___, ...test }: OpenedCatalogTest): CatalogTest =>
    test;
  // Adds a new test or replaces the one with the same id. Either way the test ends up last in the
  // list.
  function keep(test: OpenedCatalogTest): CatalogTest {
    held = [...held.filter(({ id }) => id !== test.id), test];
    return answered(test);
  }
  // A rule that was just typed in has an empty id and gets one from its position: the third rule
  // gets `idOf(992)`. Existing ids are kept, so a rule can be followed across saves.
  const withIds = (rules: readonly { id: string }[]) => rules.map((one, index) => one.id || idOf(990 + index));
  // Confirming and dismissing both end here: the review disappears and the test comes back
  // unchanged. An unknown id is refused.
  const decide = (id: string) => {
    reviews = reviews.filter(({ catalogTestId }) => catalogTestId !== id);
    return answered(get(id));
  };
  return {
    // A function, because `held` is reassigned by each change; a plain value would stay at the
    // first list.
    listCatalogTests: () => held.map(({ masterContent: _, ...test }) => test),
    getCatalogTest: get,
    listDepartments: DEPARTMENTS,
    listPackages: [PACKAGE],
    listCatalogTestUpdateReviews: () => reviews,
    listAnalytes: ANALYTES,
    searchMaster: words => OFFERS.filter(({ name }) => name.toLowerCase().includes(words.toLowerCase())),
    // The offer's short code is used when none is sent; an empty one counts as sent. The id is
    // fixed, so enabling another offer replaces the test enabled before it.
    enable: (masterCatalogTestId, pricePaise, shortCode) => {
      const offer = OFFERS.find(({ id }) => id === masterCatalogTestId) ?? refuse('NOT_FOUND');
      const made = catalogTest(550, shortCode ?? offer.shortCode, offer.name, [HB], { pricePaise, masterCatalogTestId });
      return keep({ ...made, masterVersion: 1 });
    },
    saveCatalogTest: (id, { parameters, ...content }, pricePaise) => {
      // A null id means a new test, which starts empty and is then filled from what was sent. For
      // a known test, fields outside the content, such as its source, are kept.
      const before = id === null ? catalogTest(560, '', '', []) : get(id);
      // The order of the spreads matters: defaults first, then what was sent, then the id, and
      // last the check. A rule stays verified only if it was sent as verified and already had an
      // id. A new rule sent as verified is therefore stored unverified, without a time or a
      // person.
      const known = parameters.map(({ rules, ...one }) => ({
        ...one,
        rules: rules.map((sent, index) => ({
          ...rule(0),
          ...sent,
          id: withIds(rules)[index] ?? '',
          ...(!(sent.verified && sent.id) && { verified: false, verifiedAt: null, verifiedBy: null }),
        })),
      }));
      return { saved: true, test: keep({ ...before, pricePaise, content: { ...content, parameters: known } }) };
    },
    setTestActive: (id, active) => keep({ ...get(id), active }),
    previewPrices: rows => priceAnswer(held, rows),
    applyPrices: rows => {
      const answer = priceAnswer(held, rows);
      // Refused rows land under the key null, which no test has, so they change no price. If a
      // short code appears twice, the last row wins.
      const priceOf = new Map(answer.lines.map(({ testId, afterPaise }) => [testId, afterPaise]));
      // Tests that the list doesn't mention keep their price. The answer was worked out before
      // this step, so it still shows the old prices as `beforePaise`.
      held = held.map(test => ({ ...test, pricePaise: priceOf.get(test.id) ?? test.pricePaise }));
      return answer;
    },
    setCatalogTestDefaultSource: (id, defaultSourceId) =>
      keep({ ...get(id), defaultSourceId, outsourced: defaultSourceId === FSH.defaultSourceId }),
    // Unlike `saveCatalogTest`, this keeps a rule verified as sent, and one that doesn't say is
    // verified by default. A code that the test doesn't have changes no rules, yet the test is
    // still returned.
    saveRules: (id, code, rules) => {
      const test = get(id);
      const checked = rules.map((sent, index) => ({ ...rule(0), ...sent, id: withIds(rules)[index] ?? '' }));
      const parameters = test.content.parameters.map(one => (one.code === code ? { ...one, rules: checked } : one));
      return keep({ ...test, content: { ...test.content, parameters } });
    },
    confirmCatalogTestUpdateReview: decide,
    dismissCatalogTestUpdateReview: decide,
    listAudit: { entries: [], nextCursor: null },
  } satisfies Answers;
}
