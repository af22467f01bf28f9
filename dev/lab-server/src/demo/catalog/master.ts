// The master catalog of the demo server: ready-made tests that the demo lab doesn't have yet, but can add.
import type { CatalogTestContent } from '@orvane/contracts';
import type { MasterContent } from '../../catalog/master.ts';
import type { MasterTest } from '../../setup.ts';
import { demoId } from '../ids.ts';
import { contentOf } from './index.ts';
import { any, type DemoTest, men, number, women } from './writing.ts';

/**
 * Includes the turnaround too, so each test that spreads it is promised within 6 hours, stored as
 * 360 minutes.
 */
const SERUM = { sampleType: 'Serum', container: 'Gold top, 3.5 mL', hours: 6 };

/**
 * The keys are department codes and must match those of the lab's catalog, because they are copied
 * into the content unchanged. The ranges here start at 18 years and no test has one for children,
 * so the printed text names the age: "All from 18 years: 140 - 280" for LDH, "Men from 18 years:
 * 39 - 308" for CK.
 */
const OFFERED: Record<string, DemoTest[]> = {
  BIO: [
    {
      shortCode: 'LDH',
      name: 'Lactate dehydrogenase',
      ...SERUM,
      rupees: 260,
      parameters: [number('LDH', 'Lactate dehydrogenase', 'U/L', 0, [any(140, 280, '18y-')])],
    },
    {
      shortCode: 'CK',
      name: 'Creatine kinase, total',
      ...SERUM,
      rupees: 320,
      aliases: ['CPK'],
      parameters: [number('CK', 'Creatine kinase', 'U/L', 0, [men(39, 308, '18y-'), women(26, 192, '18y-')])],
    },
    {
      shortCode: 'HCY',
      name: 'Homocysteine',
      ...SERUM,
      rupees: 850,
      fasting: 'required',
      parameters: [number('HCY', 'Homocysteine', 'µmol/L', 1, [any(5, 15, '18y-')])],
    },
  ],
  IMM: [
    {
      shortCode: 'CA125',
      name: 'CA 125',
      ...SERUM,
      rupees: 900,
      parameters: [number('CA125', 'CA 125', 'U/mL', 1, [women(null, 35, '18y-')])],
    },
    {
      shortCode: 'AFP',
      name: 'Alpha-fetoprotein',
      ...SERUM,
      rupees: 750,
      parameters: [number('AFP', 'Alpha-fetoprotein', 'ng/mL', 1, [any(null, 10, '18y-')])],
    },
    {
      shortCode: 'IGE',
      name: 'Immunoglobulin E, total',
      ...SERUM,
      rupees: 600,
      aliases: ['Total IgE'],
      parameters: [number('IGE', 'Immunoglobulin E', 'IU/mL', 1, [any(null, 100, '18y-')])],
    },
  ],
};

/**
 * Turns a lab's test into a test of the master catalog, from which labs copy tests. Leaves out what each lab sets itself, such as
 * the order in which results are entered.
 */
export function toMasterContent(content: CatalogTestContent, suggestedPricePaise: number | null): MasterContent {
  // Fields to be left out are taken out by name and the rest is copied, so a field added to the
  // lab's content later also reaches the master catalog unless it is named here.
  const { entryOrder: _, parameters, ...shared } = content;
  // Builds new objects and leaves the given content unchanged. Rules lose their id and their
  // verification but keep sex, ages, limits, `condition` and `assumed`.
  return {
    ...shared,
    parameters: parameters.map(({ hidden: _hidden, rules, ...parameter }) => ({
      ...parameter,
      rules: rules.map(({ id: _id, verified: _verified, verifiedAt: _at, verifiedBy: _by, ...rule }) => rule),
    })),
    loincCode: null,
    suggestedPricePaise,
    cghsCode: null,
  };
}

/**
 * Versions are stored in the order in which they are passed. The code is in lower case, "ca125"
 * for CA125, while the id is made from the short code as written.
 */
export const masterTest = (shortCode: string, ...versions: MasterContent[]): MasterTest => ({
  id: demoId('master-test', shortCode),
  code: shortCode.toLowerCase(),
  retiredAt: null,
  versions,
});

/**
 * Each offered test starts with a single version. Its suggested price is converted from rupees to
 * paise here, because `contentOf` leaves the price out: 260 becomes 26000.
 */
export const demoMasterTests: MasterTest[] = Object.entries(OFFERED).flatMap(([department, tests]) =>
  tests.map(written => masterTest(written.shortCode, toMasterContent(contentOf(department, written), written.rupees * 100))),
);
