/*
 * Describes the tests on EDTA blood, from the full count to blood groups and malaria. The three
 * blood counts are one shared object with different names and intended ages, so an edit to a
 * parameter reaches them all. Their red cell indices and the neutrophil count are calculated from
 * measured values in the same count, which therefore has to keep the codes HB, RBC, PCV, TLC and
 * NEUT. Smears and groups use words or fixed choices instead of numbers.
 */
import { any, calculated, choice, type DemoTest, men, number, women, words } from './writing.ts';

/**
 * HbA1c in the chemistry list repeats these two texts. Tests with the same sample type are
 * collected in one tube, so a change to the sample type here has to be made there as well.
 */
const EDTA = { sampleType: 'EDTA whole blood', container: 'Lavender top, 2 mL' };
/**
 * The smear names 'Not seen' again as its normal choice, so the spelling must stay the same in
 * both places.
 */
const NOT_SEEN = ['Not seen', 'Seen'];

/**
 * One object for the single test and the blood counts, where MCH and MCHC refer to it by the code
 * HB. The range falls after birth to its lowest at 2 to 3 months, then rises again, which is why
 * the first year needs four rows. From 12 years a value of 12.5 is low for a man but normal for a
 * woman. The note on severe anaemia applies below 7 at every age; 7.0 itself doesn't meet it.
 */
const HAEMOGLOBIN = number(
  'HB',
  'Haemoglobin',
  'g/dL',
  1,
  [
    any(14, 22, '-14d'),
    any(11.5, 16.5, '14d-2m'),
    any(9.4, 13, '2m-3m'),
    any(11.1, 14.1, '3m-1y'),
    any(11, 14, '1y-6y'),
    any(11.5, 15.5, '6y-12y'),
    men(13, 17, '12y-'),
    women(12, 15, '12y-'),
  ],
  {
    method: 'Cyanide-free photometry',
    notes: [{ condition: { op: '<', value: 7 }, text: 'Severe anaemia: please correlate clinically at once.' }],
  },
);

/**
 * What all blood counts have in common. They differ only in the reference ranges that reports print. All of them mark results as
 * high or low for the patient's real age, even if the test for another age was ordered.
 */
const BLOOD_COUNT = {
  ...EDTA,
  rupees: 350,
  hours: 4,
  parameters: [
    HAEMOGLOBIN,
    number(
      'RBC',
      'Red cell count',
      'million/µL',
      2,
      [
        any(4, 6.6, '-14d'),
        any(3, 5.4, '14d-2m'),
        any(3.1, 4.3, '2m-3m'),
        any(4, 5.3, '3m-12y'),
        men(4.5, 5.5, '12y-'),
        women(3.8, 4.8, '12y-'),
      ],
      { method: 'Impedance' },
    ),
    number('PCV', 'Packed cell volume', '%', 1, [
      any(42, 67, '-14d'),
      any(33, 53, '14d-2m'),
      any(28, 42, '2m-3m'),
      any(30, 40, '3m-6y'),
      any(35, 45, '6y-12y'),
      men(40, 50, '12y-'),
      women(36, 46, '12y-'),
    ]),
    calculated('MCV', 'Mean cell volume', 'fL', 1, 'PCV * 10 / RBC', [
      any(92, 118, '-1m'),
      any(87, 116, '1m-3m'),
      any(68, 87, '3m-6y'),
      any(77, 95, '6y-12y'),
      any(83, 101, '12y-'),
    ]),
    calculated('MCH', 'Mean cell haemoglobin', 'pg', 1, 'HB * 10 / RBC', [
      any(31, 37, '-1m'),
      any(27, 36, '1m-3m'),
      any(24, 30, '3m-6y'),
      any(25, 33, '6y-12y'),
      any(27, 32, '12y-'),
    ]),
    calculated('MCHC', 'Mean cell haemoglobin concentration', 'g/dL', 1, 'HB * 100 / PCV', [
      any(29, 37, '-12y'),
      any(31.5, 34.5, '12y-'),
    ]),
    number('RDW', 'Red cell distribution width', '%', 1, [any(11.6, 18, '-1m'), any(11.6, 14, '1m-')]),
    number(
      'TLC',
      'Total leucocyte count',
      '10³/µL',
      2,
      [
        any(9, 30, '-2d'),
        any(7, 23, '2d-1m'),
        any(5, 19, '1m-3m'),
        any(6, 18, '3m-1y'),
        any(5, 16, '1y-6y'),
        any(5, 13, '6y-12y'),
        any(4, 10, '12y-'),
      ],
      { method: 'Impedance' },
    ),
    number('NEUT', 'Neutrophils', '%', 0, [any(40, 75, '-1m'), any(20, 55, '1m-6y'), any(35, 65, '6y-12y'), any(40, 80, '12y-')]),
    number('LYMPH', 'Lymphocytes', '%', 0, [
      any(20, 45, '-1m'),
      any(35, 70, '1m-6y'),
      any(25, 50, '6y-12y'),
      any(20, 40, '12y-'),
    ]),
    number('MONO', 'Monocytes', '%', 0, [any(2, 10)]),
    number('EOS', 'Eosinophils', '%', 0, [any(1, 6)]),
    number('BASO', 'Basophils', '%', 0, [any(0, 2)]),
    calculated(
      'ANC',
      'Absolute neutrophil count',
      '10³/µL',
      2,
      'TLC * NEUT / 100',
      [any(5, 26, '-2d'), any(1.8, 14.4, '2d-1m'), any(1, 8.5, '1m-12y'), any(2, 7, '12y-')],
      {
        notes: [
          {
            condition: { op: '<', value: 0.5 },
            text: 'Fewer than 500 neutrophils/µL, high risk of infection: the treating doctor should be told at once.',
          },
        ],
      },
    ),
    number(
      'PLT',
      'Platelet count',
      '10³/µL',
      0,
      [any(150, 450, '-1m'), any(200, 550, '1m-6y'), any(170, 450, '6y-12y'), any(150, 410, '12y-')],
      {
        method: 'Impedance',
        notes: [
          { condition: { op: '<', value: 50 }, text: 'Very low: to be confirmed on a peripheral smear.' },
          { condition: { op: '<', value: 20 }, text: 'High risk of bleeding: the treating doctor should be told at once.' },
        ],
      },
    ),
  ],
};

/**
 * In the counts, haemoglobin 15, packed volume 45 and red cells 5 give MCV 90, MCH 30 and MCHC
 * 33.3; the factors 10 and 100 fit the units. Leucocytes of 6 with 60 % neutrophils give 3.6, and
 * the note's limit of 0.5 means 500 per µL, as the unit is thousands. Platelets of 15 meet both of
 * their notes, since 15 is below 50 and below 20. The separate eosinophil count is in single cells
 * per µL, so its 500 corresponds to 0.5 in the units of the leucocyte count. Blood groups list no
 * normal choice, because no group is abnormal.
 */
export const haematology: DemoTest[] = [
  {
    ...BLOOD_COUNT,
    shortCode: 'CBC',
    name: 'Complete blood count',
    aliases: ['Haemogram', 'Full blood count', 'FBC'],
    isFor: 'adults',
  },
  { ...BLOOD_COUNT, shortCode: 'CBCC', name: 'Complete blood count, 1 to 11 years', aliases: ['Child'], isFor: 'children' },
  { ...BLOOD_COUNT, shortCode: 'CBCI', name: 'Complete blood count, under 1 year', aliases: ['Infant'], isFor: 'infants' },
  {
    shortCode: 'HB',
    name: 'Haemoglobin',
    ...EDTA,
    rupees: 80,
    hours: 2,
    aliases: ['Hb', 'Hgb'],
    parameters: [HAEMOGLOBIN],
  },
  {
    shortCode: 'ESR',
    name: 'Erythrocyte sedimentation rate',
    ...EDTA,
    rupees: 90,
    hours: 3,
    aliases: ['Sed rate'],
    parameters: [
      number(
        'ESR',
        'ESR, first hour',
        'mm/h',
        0,
        [any(0, 10, '-18y'), men(0, 15, '18y-50y'), men(0, 20, '50y-'), women(0, 20, '18y-50y'), women(0, 30, '50y-')],
        { method: 'Westergren' },
      ),
    ],
  },
  {
    shortCode: 'RETIC',
    name: 'Reticulocyte count',
    ...EDTA,
    rupees: 180,
    hours: 6,
    parameters: [
      number('RETIC', 'Reticulocytes', '%', 1, [any(2, 6, '-7d'), any(0.2, 2, '7d-1y'), any(0.5, 2.5, '1y-')], {
        method: 'Supravital stain',
      }),
    ],
  },
  {
    shortCode: 'AEC',
    name: 'Absolute eosinophil count',
    ...EDTA,
    rupees: 120,
    hours: 4,
    parameters: [number('AEC', 'Absolute eosinophil count', 'cells/µL', 0, [any(20, 500)])],
  },
  {
    shortCode: 'BGRH',
    name: 'Blood group and Rh type',
    ...EDTA,
    rupees: 120,
    hours: 2,
    aliases: ['Blood grouping', 'ABO'],
    parameters: [
      choice('ABO', 'ABO group', ['A', 'B', 'AB', 'O'], [], { method: 'Tube agglutination' }),
      choice('RH', 'Rh (D) type', ['Positive', 'Negative'], [], {
        fixedNote: 'Please confirm the group by a second sample before any transfusion.',
      }),
    ],
  },
  {
    shortCode: 'SMEAR',
    name: 'Peripheral blood smear',
    ...EDTA,
    rupees: 250,
    hours: 24,
    aliases: ['PS'],
    parameters: [
      words('RBCMORPH', 'Red cells'),
      words('WBCMORPH', 'White cells'),
      words('PLTMORPH', 'Platelets'),
      choice('PARASITE', 'Haemoparasites', NOT_SEEN, ['Not seen']),
      words('IMPRESSION', 'Impression'),
    ],
  },
  {
    shortCode: 'MP',
    name: 'Malaria parasite, smear and antigen',
    ...EDTA,
    rupees: 220,
    hours: 3,
    aliases: ['Malaria'],
    parameters: [
      choice(
        'MPSMEAR',
        'Parasites on thick and thin smear',
        ['Not seen', 'P. vivax', 'P. falciparum', 'P. malariae', 'P. ovale', 'Mixed infection'],
        ['Not seen'],
      ),
      choice('MPPF', 'P. falciparum antigen (HRP-2)', ['Negative', 'Positive'], ['Negative'], { method: 'Immunochromatography' }),
      choice('MPPV', 'P. vivax antigen (pLDH)', ['Negative', 'Positive'], ['Negative'], { method: 'Immunochromatography' }),
    ],
  },
];
