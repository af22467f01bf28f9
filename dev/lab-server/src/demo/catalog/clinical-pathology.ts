import { any, choice, type DemoTest, men, number, words } from './writing.ts';

const URINE = { sampleType: 'Urine', container: 'Sterile urine container' };
const GRADES = ['Nil', 'Trace', '1+', '2+', '3+', '4+'];
const SIGNAL = ['Negative', 'Positive'];
const strip = (code: string, name: string) => choice(code, name, GRADES, ['Nil'], { method: 'Reagent strip' });

export const clinicalPathology: DemoTest[] = [
  {
    shortCode: 'URE',
    name: 'Urine routine examination',
    ...URINE,
    rupees: 130,
    hours: 3,
    aliases: ['Urinalysis', 'Urine R/E'],
    preparation: 'Midstream urine, brought within an hour.',
    parameters: [
      choice('UCOLOUR', 'Colour', ['Pale yellow', 'Yellow', 'Dark yellow', 'Amber', 'Red', 'Brown'], ['Pale yellow', 'Yellow']),
      choice('UCLARITY', 'Appearance', ['Clear', 'Slightly turbid', 'Turbid'], ['Clear']),
      number('UPH', 'pH', '', 1, [any(4.6, 8)], { method: 'Reagent strip' }),
      number('USG', 'Specific gravity', '', 3, [any(1.005, 1.03)], { method: 'Reagent strip' }),
      strip('UPROT', 'Protein'),
      strip('UGLU', 'Glucose'),
      strip('UKET', 'Ketones'),
      strip('UBIL', 'Bilirubin'),
      strip('UBLOOD', 'Blood'),
      choice('UNIT', 'Nitrite', SIGNAL, ['Negative'], { method: 'Reagent strip' }),
      number('UPUS', 'Pus cells', '/HPF', 0, [any(0, 5)], { method: 'Microscopy' }),
      number('URBC', 'Red cells', '/HPF', 0, [any(0, 2)], { method: 'Microscopy' }),
      number('UEPI', 'Epithelial cells', '/HPF', 0, [any(0, 5)], { method: 'Microscopy' }),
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
      number('SPUS', 'Pus cells', '/HPF', 0, [any(0, 5)]),
      number('SRBC', 'Red cells', '/HPF', 0, [any(0, 0)]),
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
