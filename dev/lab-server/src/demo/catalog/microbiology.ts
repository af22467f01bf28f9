import { choice, type DemoTest, words } from './writing.ts';

const GROWTH = ['No growth', 'Growth', 'Mixed growth, likely contamination'];
const culture = [
  choice('GROWTH', 'Growth', GROWTH, ['No growth']),
  words('ORGANISM', 'Organism'),
  words('COUNT', 'Colony count'),
  words('SENSITIVE', 'Sensitive to'),
  words('RESISTANT', 'Resistant to'),
];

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
