/*
 * Lists the tests whose results are written by a person rather than measured. Each parameter comes
 * from `words`, which makes a text field with no unit, no rules and an empty reference text. The
 * catalog therefore prints no normal range beside these findings.
 */
import { type DemoTest, words } from './writing.ts';

/**
 * Turnaround is written in hours and stored in minutes, so the 120 hours of the small biopsy
 * become 7200.
 */
export const histopathology: DemoTest[] = [
  {
    shortCode: 'PAP',
    name: 'Cervical smear (Pap)',
    sampleType: 'Cervical smear',
    container: 'Fixed slide',
    rupees: 600,
    hours: 72,
    parameters: [words('ADEQUACY', 'Adequacy'), words('CYTOLOGY', 'Findings'), words('IMPRESSION', 'Impression')],
  },
  {
    shortCode: 'FNAC',
    name: 'Fine needle aspiration cytology',
    sampleType: 'Aspirate',
    container: 'Slides, air-dried and fixed',
    rupees: 1200,
    hours: 48,
    parameters: [words('SITE', 'Site'), words('CYTOLOGY', 'Findings'), words('IMPRESSION', 'Impression')],
  },
  {
    shortCode: 'HPE',
    name: 'Biopsy, small specimen',
    sampleType: 'Tissue in formalin',
    container: 'Formalin, ten times the volume',
    rupees: 1500,
    hours: 120,
    parameters: [words('GROSS', 'Gross appearance'), words('MICROSCOPY', 'Microscopy'), words('IMPRESSION', 'Diagnosis')],
  },
];
