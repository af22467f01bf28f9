/*
 * Defines the hormone, vitamin and marker tests, each a plain record that the catalog later turns
 * into its own format. Reference ranges are written as rules by sex and age, and the printed text
 * is normally generated from them. Where a range depends on something a rule can't hold, such as
 * the trimester or the phase of the cycle, the test brings its own `referenceText`, which replaces
 * the generated one. Sample details, the method and the TSH parameter are shared constants.
 */
import { any, type DemoTest, men, number, women } from './writing.ts';

/**
 * Spread into each test of this list. A field written after the spread would override it for that
 * test alone.
 */
const SERUM = { sampleType: 'Serum', container: 'Gold top, 3.5 mL' };
/**
 * Passed as the last argument of `number`. Parameters that need more, such as a note or their own
 * reference text, spread it into a larger object, because `number` takes only one such object.
 */
const CLIA = { method: 'Chemiluminescence' };

/**
 * Shared by the thyroid panel and the single TSH test, so a changed range applies to both. Rule
 * ids contain the test's short code as well as the parameter's code, so the two uses still get
 * different ids. The rules run from the youngest age to the oldest without a gap, and an upper age
 * is exclusive: a child of exactly 5 days falls under the second rule. Adults get "0.4 - 4.2"
 * beside the result. The other four rules become the children's note, which names only upper ages
 * and so reads correctly only in this order: "under 5 days: 1.0 - 39.0; under 1 month: 1.7 - 9.1"
 * and so on.
 */
const TSH = number(
  'TSH',
  'Thyroid stimulating hormone (TSH)',
  'µIU/mL',
  2,
  [any(1, 39, '-5d'), any(1.7, 9.1, '5d-1m'), any(0.8, 8.2, '1m-1y'), any(0.7, 5.7, '1y-18y'), any(0.4, 4.2, '18y-')],
  CLIA,
);

/**
 * Rules and printed text can differ on purpose. The pregnancy TSH has one rule, 0.1 to 3, and its
 * notes cover the values that are wrong for some trimesters only: 2.50 gets no note, 2.51 is too
 * high for the 1st, 0.15 is too low for the 2nd and 3rd, and 0.25 for the 3rd. FSH, LH and
 * beta-hCG have rules for men only, so women's ranges appear just in the text. When such a range
 * changes, change both the rule and the text. PSA needs no text of its own: its four age bands
 * print as "Men 18 - 49 years: ≤ 2.5" up to "Men from 70 years: ≤ 6.5".
 */
export const immunoassay: DemoTest[] = [
  {
    shortCode: 'TFT',
    name: 'Thyroid function tests',
    ...SERUM,
    rupees: 480,
    hours: 6,
    aliases: ['T3 T4 TSH', 'Thyroid profile'],
    parameters: [
      number(
        'T3',
        'Triiodothyronine (T3)',
        'ng/mL',
        2,
        [any(0.7, 2.8, '-1y'), any(0.9, 2.4, '1y-18y'), any(0.8, 2, '18y-')],
        CLIA,
      ),
      number(
        'T4',
        'Thyroxine (T4)',
        'µg/dL',
        1,
        [any(6, 21.5, '-1m'), any(5.9, 16, '1m-1y'), any(5.5, 13, '1y-18y'), any(5.1, 14.1, '18y-')],
        CLIA,
      ),
      TSH,
    ],
  },
  { shortCode: 'TSH', name: 'Thyroid stimulating hormone', ...SERUM, rupees: 250, hours: 5, parameters: [TSH] },
  {
    shortCode: 'TSHP',
    name: 'Thyroid stimulating hormone in pregnancy',
    ...SERUM,
    rupees: 250,
    hours: 5,
    aliases: ['Antenatal TSH'],
    parameters: [
      // The program doesn't know the trimester. So it marks only the values that are too high or too low in every trimester.
      number('TSH', 'Thyroid stimulating hormone (TSH)', 'µIU/mL', 2, [any(0.1, 3)], {
        ...CLIA,
        referenceText: '1st trimester: 0.1 - 2.5\n2nd trimester: 0.2 - 3.0\n3rd trimester: 0.3 - 3.0',
        notes: [
          { condition: { op: 'between', low: 2.501, high: 3 }, text: 'Too high for the 1st trimester.' },
          { condition: { op: 'between', low: 0.1, high: 0.199 }, text: 'Too low for the 2nd and 3rd trimesters.' },
          { condition: { op: 'between', low: 0.2, high: 0.299 }, text: 'Too low for the 3rd trimester.' },
        ],
      }),
    ],
  },
  {
    shortCode: 'FT4',
    name: 'Free T3 and free T4',
    ...SERUM,
    rupees: 520,
    hours: 6,
    parameters: [
      number('FT3', 'Free T3', 'pg/mL', 2, [any(2.4, 5.6, '-18y'), any(2, 4.4, '18y-')], CLIA),
      number('FT4', 'Free T4', 'ng/dL', 2, [any(0.9, 2.5, '-1m'), any(0.9, 1.7, '1m-')], CLIA),
    ],
  },
  {
    shortCode: 'VITD',
    name: 'Vitamin D, 25-hydroxy',
    ...SERUM,
    rupees: 1200,
    hours: 24,
    aliases: ['25-OH vitamin D', 'Vit D'],
    parameters: [
      number('VITD', '25-hydroxy vitamin D', 'ng/mL', 1, [any(30, 100)], {
        ...CLIA,
        referenceText: 'Deficient: < 20\nInsufficient: 20 - 29.9\nSufficient: 30 - 100\nToxic: > 150',
      }),
    ],
  },
  {
    shortCode: 'B12',
    name: 'Vitamin B12',
    ...SERUM,
    rupees: 900,
    hours: 24,
    aliases: ['Cyanocobalamin'],
    parameters: [number('B12', 'Vitamin B12', 'pg/mL', 0, [any(211, 911)], CLIA)],
  },
  {
    shortCode: 'FERR',
    name: 'Ferritin',
    ...SERUM,
    rupees: 650,
    hours: 8,
    parameters: [
      number(
        'FERR',
        'Ferritin',
        'ng/mL',
        1,
        [any(25, 400, '-1m'), any(7, 140, '1m-18y'), men(30, 400, '18y-'), women(13, 150, '18y-')],
        {
          ...CLIA,
          fixedNote: 'Ferritin also rises with inflammation and liver disease.',
        },
      ),
    ],
  },
  {
    shortCode: 'PSA',
    name: 'Prostate specific antigen, total',
    ...SERUM,
    rupees: 650,
    hours: 8,
    parameters: [
      number(
        'PSA',
        'PSA, total',
        'ng/mL',
        2,
        [men(null, 2.5, '18y-50y'), men(null, 3.5, '50y-60y'), men(null, 4.5, '60y-70y'), men(null, 6.5, '70y-')],
        CLIA,
      ),
    ],
  },
  {
    shortCode: 'BHCG',
    name: 'Beta-hCG, quantitative',
    ...SERUM,
    rupees: 700,
    hours: 4,
    parameters: [
      number('BHCG', 'β-hCG', 'mIU/mL', 1, [men(null, 2)], {
        ...CLIA,
        referenceText: 'Men: ≤ 2.0\nWomen:\nNot pregnant: ≤ 5.0\nMenopause: ≤ 10.0',
        notes: [
          {
            condition: { op: '>', value: 5 },
            text: 'In early pregnancy the value about doubles every two days; one value alone does not date a pregnancy.',
          },
        ],
      }),
    ],
  },
  {
    shortCode: 'PRL',
    name: 'Prolactin',
    ...SERUM,
    rupees: 480,
    hours: 8,
    preparation: 'Best 3 to 4 hours after waking, at rest.',
    parameters: [
      number(
        'PRL',
        'Prolactin',
        'ng/mL',
        1,
        [any(5, 300, '-1y'), any(3, 20, '1y-12y'), men(4, 15.2, '12y-'), women(4.8, 23.3, '12y-')],
        CLIA,
      ),
    ],
  },
  {
    shortCode: 'FSHLH',
    name: 'FSH and LH',
    ...SERUM,
    rupees: 850,
    hours: 8,
    preparation: 'In women, usually taken on day 2 to 4 of the cycle.',
    parameters: [
      number('FSH', 'Follicle stimulating hormone (FSH)', 'mIU/mL', 1, [men(1.5, 12.4, '18y-')], {
        ...CLIA,
        referenceText:
          'Men: 1.5 - 12.4\nWomen:\nFollicular: 3.5 - 12.5\nMid-cycle: 4.7 - 21.5\nLuteal: 1.7 - 7.7\nMenopause: 25.8 - 134.8',
      }),
      number('LH', 'Luteinising hormone (LH)', 'mIU/mL', 1, [men(1.7, 8.6, '18y-')], {
        ...CLIA,
        referenceText:
          'Men: 1.7 - 8.6\nWomen:\nFollicular: 2.4 - 12.6\nMid-cycle: 14.0 - 95.6\nLuteal: 1.0 - 11.4\nMenopause: 7.7 - 58.5',
      }),
    ],
  },
  {
    shortCode: 'CORT',
    name: 'Cortisol, morning',
    ...SERUM,
    rupees: 600,
    hours: 8,
    preparation: 'Taken between 7 and 10 in the morning.',
    parameters: [number('CORT', 'Cortisol, morning', 'µg/dL', 1, [any(6.2, 19.4)], CLIA)],
  },
];
