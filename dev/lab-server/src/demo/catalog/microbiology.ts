import { choice, type DemoTest, words } from './writing.ts';

/**
 * A culture's result is one text, because its parts depend on what has grown. Separate fields for them would be printed empty if
 * nothing has grown.
 */
const culture = [words('FINDINGS', 'Findings')];

export const microbiology: DemoTest[] = [
  {
    shortCode: 'UCS',
    name: 'Urine culture and sensitivity',
    sampleType: 'Urine, midstream',
    container: 'Sterile urine container',
    rupees: 500,
    hours: 48,
    preparation: 'Before any antibiotic, if possible.',
    parameters: culture,
  },
  {
    shortCode: 'BCS',
    name: 'Blood culture and sensitivity',
    sampleType: 'Blood culture',
    container: 'Two blood culture bottles',
    rupees: 900,
    hours: 120,
    parameters: culture,
  },
  {
    shortCode: 'AFB',
    name: 'Sputum for acid-fast bacilli',
    sampleType: 'Sputum',
    container: 'Wide-mouth sterile container',
    rupees: 200,
    hours: 24,
    aliases: ['Ziehl-Neelsen'],
    preparation: 'Deep cough, first thing in the morning.',
    parameters: [
      choice('AFB', 'Acid-fast bacilli', ['Not seen', 'Scanty', '1+', '2+', '3+'], ['Not seen'], { method: 'Ziehl-Neelsen' }),
    ],
  },
  {
    shortCode: 'GRAM',
    name: 'Gram stain',
    sampleType: 'Swab',
    container: 'Sterile swab',
    rupees: 150,
    hours: 6,
    parameters: [words('GRAMCELLS', 'Cells'), words('GRAMBACT', 'Bacteria')],
  },
];
