/*
 * Describes the tests of urine, stool and semen, whose results are mostly picked from lists and
 * not typed as numbers. Small helpers wrap `choice` for test strips and for cell counts under the
 * microscope, giving it the options and those of them that are normal. The order of the cell
 * counts matters twice: for completing what the user types, and for cutting off the normal part of
 * the list.
 */
import { any, choice, type DemoParameter, type DemoTest, men, number, words } from './writing.ts';

/**
 * Shared by the routine examination and the pregnancy test, so that both ask for the same sample.
 * The albumin ratio in the chemistry list has a sample type of its own, 'Urine, spot'.
 */
const URINE = { sampleType: 'Urine', container: 'Sterile urine container' };
/**
 * Runs from nothing to the strongest reaction. 'Nil' has to keep this spelling, because `strip`
 * names it again as the normal choice.
 */
const GRADES = ['Nil', 'Trace', '1+', '2+', '3+', '4+'];
/**
 * The pregnancy test uses this list with no normal choices, since neither answer is abnormal in
 * itself. Nitrite and occult blood name 'Negative' as normal.
 */
const SIGNAL = ['Negative', 'Positive'];
/**
 * A strip result has one normal grade, so even 'Trace' is outside it. Nitrite is read from a strip
 * too, but calls `choice` itself because it has two answers and no grades.
 */
const strip = (code: string, name: string) => choice(code, name, GRADES, ['Nil'], { method: 'Reagent strip' });

/**
 * The choices for a cell count. Typing "3" selects the first choice that begins with 3. So the list has a low count for every
 * digit; otherwise "3" would select "30-40".
 */
const CELLS = [
  ...['Nil', '0-1', '1', '0-2', '1-2', '2', '1-3', '2-3', '3', '2-4', '3-4', '4', '3-5', '4-5', '5', '4-6', '5-6', '5-7'],
  ...['6-8', '7-8', '8-10', '9-10', '10-12', '10-15', '12-15', '15-20', '20-25', '20-30', '25-30', '30-40', '40-50', 'Plenty'],
];

/** Makes a parameter for a cell count, which is chosen from `CELLS`. Every choice up to and including `lastNormal` is normal. */
const cells = (code: string, name: string, lastNormal: string, referenceText: string): DemoParameter => ({
  ...choice(code, name, CELLS, CELLS.slice(0, CELLS.indexOf(lastNormal) + 1), { method: 'Microscopy', referenceText }),
  unit: '/HPF',
});

/**
 * Low counts are sorted by their upper end, which lets `cells` cut the normal part off the front.
 * For red cells in urine, '2' is at index 5, so the six choices from 'Nil' to '2' are normal, and
 * '1-3' is not. A last normal count missing from `CELLS` would give index -1 and so no normal
 * choices at all. In the stool test, `options` must come after the spread to replace the full
 * list.
 */
export const clinicalPathology: DemoTest[] = [
  {
    shortCode: 'URE',
    name: 'Urine routine examination',
    ...URINE,
    rupees: 130,
    hours: 3,
    aliases: ['Urinalysis', 'Urine', 'Urine R/E'],
    preparation: 'Midstream urine, brought within an hour.',
    parameters: [
      choice(
        'UCOLOUR',
        'Colour',
        ['Colourless', 'Pale yellow', 'Yellow', 'Dark yellow', 'Amber', 'Orange', 'Red', 'Brown', 'Green', 'Milky'],
        ['Colourless', 'Pale yellow', 'Yellow'],
      ),
      choice('UCLARITY', 'Appearance', ['Clear', 'Slightly turbid', 'Turbid'], ['Clear']),
      number('UPH', 'pH', '', 1, [any(4.6, 8)], { method: 'Reagent strip' }),
      number('USG', 'Specific gravity', '', 3, [any(1.005, 1.03)], { method: 'Reagent strip' }),
      strip('UPROT', 'Protein'),
      strip('UGLU', 'Glucose'),
      strip('UKET', 'Ketones'),
      strip('UBIL', 'Bilirubin'),
      strip('UBLOOD', 'Blood'),
      choice('UNIT', 'Nitrite', SIGNAL, ['Negative'], { method: 'Reagent strip' }),
      cells('UPUS', 'Pus cells', '5', '0 - 5'),
      cells('URBC', 'Red cells', '2', '0 - 2'),
      cells('UEPI', 'Epithelial cells', '5', '0 - 5'),
      words('UCAST', 'Casts', { referenceText: 'Nil' }),
      words('UCRYST', 'Crystals', { referenceText: 'Nil' }),
      words('UOTHER', 'Others'),
    ],
  },
  {
    shortCode: 'UPT',
    name: 'Urine pregnancy test',
    ...URINE,
    rupees: 100,
    hours: 1,
    parameters: [
      choice('UPT', 'hCG in urine', SIGNAL, [], {
        method: 'Immunochromatography',
        fixedNote: 'A weak result is best repeated after two days.',
      }),
    ],
  },
  {
    shortCode: 'STOOL',
    name: 'Stool routine examination',
    sampleType: 'Stool',
    container: 'Stool container',
    rupees: 130,
    hours: 4,
    parameters: [
      words('SCOLOUR', 'Colour and consistency'),
      choice('SMUCUS', 'Mucus', ['Absent', 'Present'], ['Absent']),
      cells('SPUS', 'Pus cells', '5', '0 - 5'),
      // Without this filter, a typed "0" would be completed to "0-1", which is abnormal here.
      { ...cells('SRBC', 'Red cells', 'Nil', 'Nil'), options: CELLS.filter(one => !one.startsWith('0')) },
      words('SOVA', 'Ova and cysts', { referenceText: 'Not seen' }),
    ],
  },
  {
    shortCode: 'FOB',
    name: 'Stool occult blood',
    sampleType: 'Stool',
    container: 'Stool container',
    rupees: 150,
    hours: 3,
    parameters: [choice('FOB', 'Occult blood', SIGNAL, ['Negative'], { method: 'Immunochromatography' })],
  },
  {
    shortCode: 'SEMEN',
    name: 'Semen analysis',
    sampleType: 'Semen',
    container: 'Sterile wide-mouth container',
    rupees: 400,
    hours: 4,
    preparation: '2 to 7 days without ejaculation; the sample reaches the lab within 30 minutes.',
    parameters: [
      number('SVOL', 'Volume', 'mL', 1, [men(1.4, null)]),
      number('SCONC', 'Sperm concentration', 'million/mL', 1, [men(16, null)]),
      number('SMOT', 'Total motility', '%', 0, [men(42, null)]),
      number('SPROG', 'Progressive motility', '%', 0, [men(30, null)]),
      number('SMORPH', 'Normal forms', '%', 0, [men(4, null)]),
    ],
  },
];
