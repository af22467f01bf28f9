/*
 * Defines the serology tests, most of which are answered by picking from a fixed list instead of
 * typing a number. `choice` takes the possible answers and those that count as normal, and prints
 * the normal ones as the reference unless the test gives its own text. The lists and the screening
 * note are shared constants, so tests of the same kind offer the same answers. Only the rheumatoid
 * factor and antistreptolysin O are numbers with ranges.
 */
import { any, choice, type DemoTest, number } from './writing.ts';

const SERUM = { sampleType: 'Serum', container: 'Gold top, 3.5 mL' };
/**
 * Used by the screening tests. The normal answer is repeated as a literal in each test, so it must
 * be changed there too if the wording changes here.
 */
const REACTIVE = ['Non-reactive', 'Reactive'];
const SIGNAL = ['Negative', 'Positive'];
/**
 * Printed as the fixed note of the HIV, hepatitis B, hepatitis C and RPR results, whatever the
 * result is.
 */
const CONFIRM = 'This is a screening test: a reactive result needs a confirming test.';
/**
 * Ordered from the weakest titre to the strongest. The Widal parameters all share this list.
 */
const TITRES = ['Below 1:20', '1:20', '1:40', '1:80', '1:160', '1:320', 'Above 1:320'];
/**
 * The first three entries of `TITRES`, spelled the same so that they match. Joined, they would
 * print as "Below 1:20 / 1:20 / 1:40", so the Widal parameters print "Below 1:80" instead. A
 * change here needs the same change in that text.
 */
const USUAL_TITRES = ['Below 1:20', '1:20', '1:40'];
/**
 * The only normal answer for the RPR titre, for samples that aren't reactive. Its reference text
 * is set to empty, as otherwise "Not applicable" would be printed as the reference.
 */
const NO_TITRE = 'Not applicable';

/**
 * A fixed note belongs to one parameter, so a remark about a whole panel, as for dengue and Widal,
 * is put on the last one. Antistreptolysin O shows how the ranges split: "≤ 200" is printed beside
 * the result, and "Children under 6 years: ≤ 150; under 18 years: ≤ 250" below it.
 */
export const serology: DemoTest[] = [
  {
    shortCode: 'HIV',
    name: 'HIV 1 and 2 screening',
    ...SERUM,
    rupees: 400,
    hours: 4,
    preparation: 'Written consent and a talk before and after the test.',
    parameters: [
      choice('HIV', 'HIV 1 and 2 antibodies, p24 antigen', REACTIVE, ['Non-reactive'], {
        method: '4th generation',
        fixedNote: CONFIRM,
      }),
    ],
  },
  {
    shortCode: 'HBSAG',
    name: 'Hepatitis B surface antigen',
    ...SERUM,
    rupees: 300,
    hours: 4,
    aliases: ['HBsAg', 'Australia antigen'],
    parameters: [choice('HBSAG', 'HBsAg', REACTIVE, ['Non-reactive'], { method: 'Chemiluminescence', fixedNote: CONFIRM })],
  },
  {
    shortCode: 'HCV',
    name: 'Hepatitis C antibodies',
    ...SERUM,
    rupees: 450,
    hours: 4,
    aliases: ['Anti-HCV'],
    parameters: [choice('HCV', 'Anti-HCV', REACTIVE, ['Non-reactive'], { method: 'Chemiluminescence', fixedNote: CONFIRM })],
  },
  {
    shortCode: 'RPR',
    name: 'Syphilis screening (RPR)',
    ...SERUM,
    rupees: 150,
    hours: 4,
    aliases: ['VDRL'],
    parameters: [
      choice('RPR', 'RPR', REACTIVE, ['Non-reactive'], { method: 'Flocculation', fixedNote: CONFIRM }),
      choice(
        'RPRTITRE',
        'Titre, if reactive',
        [NO_TITRE, '1:1', '1:2', '1:4', '1:8', '1:16', '1:32', '1:64', 'Above 1:64'],
        [NO_TITRE],
        {
          referenceText: '',
        },
      ),
    ],
  },
  {
    shortCode: 'DENGUE',
    name: 'Dengue NS1 antigen, IgM and IgG',
    ...SERUM,
    rupees: 900,
    hours: 3,
    parameters: [
      choice('NS1', 'NS1 antigen', SIGNAL, ['Negative']),
      choice('DENM', 'Dengue IgM', SIGNAL, ['Negative']),
      choice('DENG', 'Dengue IgG', SIGNAL, ['Negative'], {
        fixedNote: 'NS1 is found in the first days of fever; IgM appears from about day 5.',
      }),
    ],
  },
  {
    shortCode: 'WIDAL',
    name: 'Widal test',
    ...SERUM,
    rupees: 150,
    hours: 6,
    aliases: ['Typhoid'],
    parameters: [
      choice('STO', 'S. Typhi O', TITRES, USUAL_TITRES, { referenceText: 'Below 1:80' }),
      choice('STH', 'S. Typhi H', TITRES, USUAL_TITRES, { referenceText: 'Below 1:80' }),
      choice('SPAH', 'S. Paratyphi AH', TITRES, USUAL_TITRES, { referenceText: 'Below 1:80' }),
      choice('SPBH', 'S. Paratyphi BH', TITRES, USUAL_TITRES, {
        referenceText: 'Below 1:80',
        fixedNote: 'A rise over a week says more than one titre. Blood culture is the better test in the first week.',
      }),
    ],
  },
  {
    shortCode: 'RA',
    name: 'Rheumatoid factor',
    ...SERUM,
    rupees: 350,
    hours: 5,
    aliases: ['RF'],
    parameters: [number('RF', 'Rheumatoid factor', 'IU/mL', 1, [any(null, 14)], { method: 'Immunoturbidimetry' })],
  },
  {
    shortCode: 'ASO',
    name: 'Antistreptolysin O',
    ...SERUM,
    rupees: 350,
    hours: 5,
    parameters: [
      number('ASO', 'Antistreptolysin O', 'IU/mL', 0, [any(null, 150, '-6y'), any(null, 250, '6y-18y'), any(null, 200, '18y-')], {
        method: 'Immunoturbidimetry',
      }),
    ],
  },
];
