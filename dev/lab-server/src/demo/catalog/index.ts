// Turns the demo lab's short test definitions into the records of its catalog.
import type { CatalogParameter, CatalogTest, CatalogTestContent, Department, Package } from '@orvane/contracts';
import { demoId } from '../ids.ts';
import { analyteOf } from './analytes.ts';
import { biochemistry } from './biochemistry.ts';
import { clinicalPathology } from './clinical-pathology.ts';
import { coagulation } from './coagulation.ts';
import { haematology } from './haematology.ts';
import { histopathology } from './histopathology.ts';
import { immunoassay } from './immunoassay.ts';
import { microbiology } from './microbiology.ts';
import { childrenNote, formatChildRanges, referenceText } from './printed-references.ts';
import { serology } from './serology.ts';
import type { DemoParameter, DemoTest } from './writing.ts';

/** The departments, in the order in which reports print them. */
const DEPARTMENTS: { code: string; name: string; tests: DemoTest[] }[] = [
  { code: 'HAEM', name: 'Haematology', tests: haematology },
  { code: 'COAG', name: 'Coagulation', tests: coagulation },
  { code: 'BIO', name: 'Biochemistry', tests: biochemistry },
  { code: 'IMM', name: 'Hormones and markers', tests: immunoassay },
  { code: 'SERO', name: 'Serology', tests: serology },
  { code: 'CLP', name: 'Clinical pathology', tests: clinicalPathology },
  { code: 'MICRO', name: 'Microbiology', tests: microbiology },
  { code: 'HIST', name: 'Histopathology and cytology', tests: histopathology },
];

/**
 * Packages name their tests by short code, and each code must be the `shortCode` of a test in
 * `DEPARTMENTS`, since the ids are made from the code without looking the test up. The price is
 * set by hand and isn't the sum of the tests. The children's fever profile differs from the
 * adults' one only in its blood count, CBCC instead of CBC, because each age group has its own.
 */
const PACKAGES: { shortCode: string; name: string; rupees: number; tests: string[] }[] = [
  { shortCode: 'BASIC', name: 'Basic health check', rupees: 649, tests: ['CBC', 'ESR', 'FBS', 'CREAT', 'URE'] },
  {
    shortCode: 'FULL',
    name: 'Full health check',
    rupees: 2499,
    tests: ['CBC', 'ESR', 'FBS', 'HBA1C', 'RFT', 'LFT', 'LIPID', 'TSH', 'URE'],
  },
  { shortCode: 'DIAB', name: 'Diabetes check', rupees: 1299, tests: ['FBS', 'PPBS', 'HBA1C', 'CREAT', 'LIPID', 'UACR'] },
  { shortCode: 'FEVER', name: 'Fever profile', rupees: 1399, tests: ['CBC', 'ESR', 'MP', 'DENGUE', 'WIDAL', 'URE'] },
  {
    shortCode: 'FEVERC',
    name: 'Fever profile, 1 to 11 years',
    rupees: 1399,
    tests: ['CBCC', 'ESR', 'MP', 'DENGUE', 'WIDAL', 'URE'],
  },
  {
    shortCode: 'ANC',
    name: 'Antenatal profile',
    rupees: 1499,
    tests: ['CBC', 'BGRH', 'FBS', 'TSHP', 'HIV', 'HBSAG', 'RPR', 'URE'],
  },
  {
    shortCode: 'PREOP',
    name: 'Before surgery',
    rupees: 1699,
    tests: ['CBC', 'BGRH', 'PT', 'APTT', 'CREAT', 'RBS', 'HIV', 'HBSAG', 'HCV'],
  },
];

/**
 * The id depends on the short code alone, not on the department, so a short code must be unique
 * across all departments. Packages and the clients' special rates find tests through this
 * function, so renaming a short code means changing it there too.
 */
export const testId = (shortCode: string): string => demoId('test', shortCode);

/**
 * Spread into every rule of every parameter, so all demo ranges count as verified by the same
 * staff member at the same moment. The master catalog removes these fields again.
 */
const VERIFIED = { verified: true, verifiedAt: '2026-01-05T04:30:00.000Z', verifiedBy: demoId('staff', 'rekha') };

/**
 * Builds one parameter of a test. The adults' ranges go into `referenceText` and the children's
 * into `fixedNote`, unless the test is meant for one age group. It needs the whole test, because
 * the short code goes into the rule ids and `isFor` decides which ranges are printed.
 */
function parameter({ shortCode, isFor }: DemoTest, written: DemoParameter, order: number): CatalogParameter {
  const { code, name, resultType, unit, decimals, formula, options, normalOptions, rules } = written;
  // Only infants and children get their own group's ranges here. Tests for adults and tests
  // without `isFor` both print the adults' ranges; they differ in the children's note below.
  const printed = isFor === 'infants' || isFor === 'children' ? formatChildRanges(isFor, rules) : referenceText(rules);
  // An empty `referenceText` is kept, because `??` replaces only a missing one; that is how text
  // results print no range. `filter(Boolean)` drops an empty children's note, so no blank line is
  // left. Ferritin has both parts: "Children under 1 month: 25 - 400; under 18 years: 7 - 140",
  // then its own note on the next line. A rule's id ends in its position, such as "FERR.FERR.2",
  // so a rule inserted before others changes their ids.
  return {
    code,
    name,
    order,
    resultType,
    options,
    normalOptions,
    unit,
    unitAssumed: false,
    method: written.method ?? '',
    methodAssumed: false,
    decimals,
    referenceText: written.referenceText ?? printed,
    referenceTextAssumed: false,
    formula,
    fixedNote: [isFor ? '' : childrenNote(rules), written.fixedNote].filter(Boolean).join('\n'),
    conditionalNotes: written.notes ?? [],
    analyteCode: analyteOf(code),
    hidden: false,
    rules: rules.map((rule, place) => ({
      id: demoId('rule', `${shortCode}.${code}.${place}`),
      ...rule,
      condition: null,
      assumed: false,
      ...VERIFIED,
    })),
  };
}

/**
 * Makes the part of a test that the lab's catalog and the master catalog have in common. Price,
 * source and the link to a master test are added by the callers.
 */
export function contentOf(departmentCode: string, written: DemoTest): CatalogTestContent {
  const { shortCode, name, sampleType, container, hours, aliases, fasting, preparation, parameters } = written;
  // A parameter's order is its position in the written list, counted from 0. A test that says
  // nothing about fasting gets "none".
  return {
    name,
    departmentCode,
    shortCode,
    sampleType,
    sloMinutes: hours * 60,
    aliases,
    fasting: fasting ?? 'none',
    preparation,
    container,
    entryOrder: null,
    parameters: parameters.map((one, order) => parameter(written, one, order)),
  };
}

/**
 * Wraps the content in the lab's own record. Prices are written in rupees and stored in paise, so
 * 480 becomes 48000. The master fields are null and `overridden` is empty, because these tests
 * weren't copied from the master catalog.
 */
const test = (departmentCode: string, defaultSourceId: string, written: DemoTest): CatalogTest => ({
  id: testId(written.shortCode),
  masterCatalogTestId: null,
  masterVersion: null,
  pricePaise: written.rupees * 100,
  active: true,
  content: contentOf(departmentCode, written),
  overridden: [],
  defaultSourceId,
});

/**
 * A function rather than a constant, because the caller decides each test's default source.
 * `sourceOf` is called once for each test, in the order of the departments and then of their
 * lists.
 */
export const demoTests = (sourceOf: (departmentCode: string, shortCode: string) => string): CatalogTest[] =>
  DEPARTMENTS.flatMap(({ code, tests }) => tests.map(one => test(code, sourceOf(code, one.shortCode), one)));

/**
 * The test ids keep the order in which the package lists its short codes.
 */
export const demoPackages: Package[] = PACKAGES.map(({ shortCode, name, rupees, tests }) => ({
  id: demoId('package', shortCode),
  shortCode,
  name,
  pricePaise: rupees * 100,
  testIds: tests.map(testId),
  active: true,
}));

/**
 * The position in `DEPARTMENTS` becomes the sort order, from 0 for haematology to 7 for
 * histopathology, so moving an entry there changes the order on reports.
 */
export const demoDepartments: Department[] = DEPARTMENTS.map(({ code, name }, sortOrder) => ({
  code,
  name,
  sortOrder,
  retiredAt: null,
}));
