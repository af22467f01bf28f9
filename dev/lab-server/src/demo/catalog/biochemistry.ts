/*
 * Describes the demo lab's chemistry tests as plain data: sample, price, parameters with ranges by
 * age and sex, and notes on striking values. Shared pieces stand first, and the list at the end
 * combines them by spreading, so a field written after a spread overrides it. Where a panel and a
 * single test report the same parameter, they hold the same object, and a changed range or note
 * reaches both. Calculated parameters name other parameters by code in their formulas, and those
 * codes must be present in the same test.
 */
import {
  any,
  calculated,
  type DemoNote,
  type DemoParameter,
  type DemoRule,
  type DemoTest,
  men,
  number,
  women,
} from './writing.ts';

/**
 * The sample type's text decides which tests share a tube, so tests in serum take it from here. A
 * different spelling in one test would ask for a second tube.
 */
const SERUM = { sampleType: 'Serum', container: 'Gold top, 3.5 mL' };
/**
 * Fasting and random glucose use both fields as they are. The test after food keeps the container
 * but replaces the sample type, which works only because its own `sampleType` comes after the
 * spread.
 */
const FLUORIDE = { sampleType: 'Fluoride plasma', container: 'Grey top, 2 mL' };
/**
 * `as const` keeps the type of `fasting` as the literal 'required'. Without it the type would
 * widen to string when the object is spread into a test. The lipid profile doesn't use this, since
 * its fasting is 'preferred' and its wording differs.
 */
const FASTING = { fasting: 'required', preparation: 'Nothing but water for 8 to 12 hours before the sample.' } as const;

/**
 * Both lists of glucose alerts below include this note, so its limit is changed here for them
 * together. The limit is inclusive: 450 meets it and 449 doesn't. The low alerts can't be shared
 * in the same way, because 45 mg/dL is within the range of a newborn but low after that.
 */
const HIGH_GLUCOSE: DemoNote = {
  condition: { op: '>=', value: 450 },
  text: 'Very high glucose: the treating doctor should be told at once.',
};
/** Notes for very low and very high glucose values. They apply to fasting tests and to tests after a meal. */
const GLUCOSE_ALERTS: DemoNote[] = [
  { condition: { op: '<', value: 54 }, text: 'Low glucose: the treating doctor should be told at once.' },
  HIGH_GLUCOSE,
];
/** The notes of glucose tests that also have a normal range for newborns, which begins at 40 mg/dL. */
const GLUCOSE_ALERTS_WITH_NEWBORNS: DemoNote[] = [
  { condition: { op: '<', value: 40 }, text: 'Low glucose: the treating doctor should be told at once.' },
  {
    condition: { op: 'between', low: 40, high: 53.9 },
    text: 'Low glucose, except in newborns: the treating doctor should be told at once.',
  },
  HIGH_GLUCOSE,
];

/**
 * Shared by the ordinary tolerance test and the one in pregnancy, which differ in names, aliases,
 * ranges and the fixed note. The sample type names three timed samples, so it doesn't match the
 * single fluoride tube of the fasting glucose. Both tests use the codes GTTF, GTT1 and GTT2, so a
 * code alone doesn't tell which ranges apply: a fasting value of 95 is within 70 to 99 in the
 * first test but above 91 in the second.
 */
const TOLERANCE_TEST = {
  sampleType: 'Fluoride plasma: fasting, 1 hour, 2 hours',
  container: 'Three grey tops, 2 mL each, marked with their times',
  ...FASTING,
  rupees: 260,
  hours: 6,
};

/** Makes the three values of a glucose tolerance test from their normal ranges. */
const toleranceValues = (fasting: DemoRule, after1Hour: DemoRule, after2Hours: DemoRule, fixedNote = ''): DemoParameter[] => [
  number('GTTF', 'Fasting', 'mg/dL', 0, [fasting], { notes: GLUCOSE_ALERTS }),
  number('GTT1', 'After 1 hour', 'mg/dL', 0, [after1Hour], { notes: GLUCOSE_ALERTS }),
  number('GTT2', 'After 2 hours', 'mg/dL', 0, [after2Hours], { notes: GLUCOSE_ALERTS, fixedNote }),
];

/**
 * The ranges of BUN in the renal panel are these limits divided by 2.14, as in its formula: 15 /
 * 2.14 gives 7 and 43 / 2.14 gives 20.1. If a limit or an age group changes here, BUN's ranges
 * must change with it, or the same sample could be normal for one and high for the other.
 */
const UREA = number('UREA', 'Urea', 'mg/dL', 0, [any(8, 36, '-1y'), any(11, 39, '1y-18y'), any(15, 43, '18y-')], {
  method: 'Urease, GLDH',
});
/**
 * The upper limit starts at 1 in the first month, falls to 0.4, then rises with age, so the
 * youngest group can't be merged with the next. Men and women part at 18 years. The renal panel
 * also divides BUN by this value: urea 30 gives BUN 14.0, and with creatinine 1.0 the ratio is
 * 14.0. That ratio has a range from 18 years on, and none for children.
 */
const CREAT = number(
  'CREAT',
  'Creatinine',
  'mg/dL',
  2,
  [
    any(0.3, 1, '-1m'),
    any(0.2, 0.4, '1m-1y'),
    any(0.3, 0.7, '1y-12y'),
    any(0.5, 1, '12y-18y'),
    men(0.7, 1.3, '18y-'),
    women(0.6, 1.1, '18y-'),
  ],
  {
    method: 'Enzymatic',
    notes: [{ condition: { op: '>=', value: 5 }, text: 'Please repeat on a new sample and correlate clinically.' }],
  },
);
/**
 * Here the sexes part at 12 years, not at 18 as for creatinine. A value of 6.5 is normal for a man
 * (3.5 to 7.2) but high for a woman (2.6 to 6).
 */
const URIC = number('URIC', 'Uric acid', 'mg/dL', 1, [any(2, 5.5, '-12y'), men(3.5, 7.2, '12y-'), women(2.6, 6, '12y-')], {
  method: 'Uricase',
});
/**
 * The notes have wider limits than the ranges, and include the limits themselves: 120 and 160 meet
 * them. An adult's 130 is below the range of 136 to 145 but meets neither note.
 */
const SODIUM = number('NA', 'Sodium', 'mmol/L', 0, [any(133, 146, '-1m'), any(136, 145, '1m-')], {
  method: 'Ion-selective electrode',
  notes: [
    { condition: { op: '<=', value: 120 }, text: 'Low sodium: the treating doctor should be told at once.' },
    { condition: { op: '>=', value: 160 }, text: 'High sodium: the treating doctor should be told at once.' },
  ],
});
/**
 * Unlike those of sodium, these limits are exclusive: 2.8 and 6.0 meet no note, while 2.7 and 6.1
 * do. Notes don't look at the age, so the upper limit has to stay above the newborn range, which
 * ends at 5.9.
 */
const POTASSIUM = number('K', 'Potassium', 'mmol/L', 1, [any(3.7, 5.9, '-1m'), any(3.5, 5.1, '1m-')], {
  method: 'Ion-selective electrode',
  notes: [
    { condition: { op: '<', value: 2.8 }, text: 'Low potassium: the treating doctor should be told at once.' },
    {
      condition: { op: '>', value: 6 },
      text: 'High potassium: the treating doctor should be told at once, and haemolysis of the sample ruled out.',
    },
  ],
});
/**
 * The two age groups differ in their upper limit alone. The renal panel and the electrolytes both
 * use this object, as they do for sodium and potassium.
 */
const CHLORIDE = number('CL', 'Chloride', 'mmol/L', 0, [any(98, 113, '-1m'), any(98, 107, '1m-')], {
  method: 'Ion-selective electrode',
});
/**
 * A null lower limit leaves the range open downwards, so low enzyme values count as normal. From
 * 12 years the limit depends on the sex: 35 is normal for a man but high for a woman.
 */
const AST = number(
  'AST',
  'AST (SGOT)',
  'U/L',
  0,
  [any(null, 75, '-1y'), any(null, 50, '1y-12y'), men(null, 40, '12y-'), women(null, 32, '12y-')],
  { method: 'IFCC' },
);
/**
 * The age groups match those of AST, but the limits don't: 41 and 33 here against 40 and 32 there.
 * The two can't share one list of ranges.
 */
const ALT = number(
  'ALT',
  'ALT (SGPT)',
  'U/L',
  0,
  [any(null, 50, '-1y'), any(null, 40, '1y-12y'), men(null, 41, '12y-'), women(null, 33, '12y-')],
  { method: 'IFCC' },
);
/**
 * Girls reach the adult range at 16 years, boys at 18 after a step of their own. At 17, a value of
 * 200 is thus normal for a boy (60 to 330) but high for a girl (35 to 105). When editing, follow
 * the ages for each sex separately: together with the shared rows they must cover all ages without
 * a gap or overlap.
 */
const ALP = number(
  'ALP',
  'Alkaline phosphatase',
  'U/L',
  0,
  [
    any(80, 420, '-1y'),
    any(140, 380, '1y-10y'),
    men(130, 530, '10y-16y'),
    women(70, 410, '10y-16y'),
    men(60, 330, '16y-18y'),
    men(40, 130, '18y-'),
    women(35, 105, '16y-'),
  ],
  { method: 'IFCC, AMP buffer' },
);
/**
 * Kept as one list because the indirect value needs TBIL and DBIL beside it: total 1.0 and direct
 * 0.2 give 0.8. The upper limits of the indirect value are those of the total less the 0.3 allowed
 * for the direct one, so 6 becomes 5.7 and 1.2 becomes 0.9, and the two sets must be changed
 * together. The limits rise over the first days of life. The note at 15 can't check the age, so
 * its text has to say that it concerns newborns.
 */
const bilirubin: DemoParameter[] = [
  number(
    'TBIL',
    'Bilirubin, total',
    'mg/dL',
    2,
    [any(null, 6, '-1d'), any(null, 8, '1d-2d'), any(null, 12, '2d-14d'), any(0.2, 1.2, '14d-')],
    {
      method: 'Diazo',
      fixedNote: 'In newborns to be read against the age in hours.',
      notes: [
        {
          condition: { op: '>=', value: 15 },
          text: 'High bilirubin: in newborns, the treating doctor should be told at once.',
        },
      ],
    },
  ),
  number('DBIL', 'Bilirubin, direct', 'mg/dL', 2, [any(null, 0.3)], { method: 'Diazo' }),
  calculated('IBIL', 'Bilirubin, indirect', 'mg/dL', 2, 'TBIL - DBIL', [
    any(0, 5.7, '-1d'),
    any(0, 7.7, '1d-2d'),
    any(0, 11.7, '2d-14d'),
    any(0.1, 0.9, '14d-'),
  ]),
];

/**
 * Makes a serum test with one parameter. The `Omit` type leaves out the fields that are filled in
 * here, so a test in another tube has to be written in full. The parameter is put in by reference
 * and not copied; changing it through one test would change it in the panel too.
 */
const single = (test: Omit<DemoTest, 'parameters' | 'sampleType' | 'container'>, parameter: DemoParameter): DemoTest => ({
  ...SERUM,
  ...test,
  parameters: [parameter],
});

/**
 * Some ranges follow from a formula and must move with its inputs: HbA1c 4 to 5.6 gives 68 to 114
 * for the average glucose, as 28.7 * 5.6 - 46.7 is 114. In the lipid profile, total 200, HDL 50
 * and triglycerides 150 give VLDL 30 and LDL 120; total 150, HDL 60 and triglycerides 500 give
 * -10, which the note on negative LDL catches. The factor 100 in the urine ratio converts mg/dL to
 * g/L below the line: 30 mg/L over 100 mg/dL is 30 mg/g, where the first note begins.
 */
export const biochemistry: DemoTest[] = [
  {
    shortCode: 'FBS',
    name: 'Glucose, fasting',
    ...FLUORIDE,
    ...FASTING,
    rupees: 70,
    hours: 3,
    aliases: ['Fasting blood sugar', 'FBG'],
    parameters: [
      number('GLUF', 'Glucose, fasting', 'mg/dL', 0, [any(40, 90, '-1m'), any(70, 99, '1m-')], {
        method: 'Hexokinase',
        notes: [
          { condition: { op: 'between', low: 100, high: 125.9 }, text: 'Impaired fasting glucose.' },
          { condition: { op: '>=', value: 126 }, text: 'In the range of diabetes when confirmed on another day.' },
          ...GLUCOSE_ALERTS_WITH_NEWBORNS,
        ],
      }),
    ],
  },
  {
    shortCode: 'PPBS',
    name: 'Glucose, 2 hours after food',
    ...FLUORIDE,
    // This test needs its own sample type. Tests that share a sample type are collected together, in one tube.
    sampleType: 'Fluoride plasma, 2 hours after food',
    rupees: 70,
    hours: 3,
    aliases: ['Post-prandial blood sugar'],
    preparation: 'The sample is taken 2 hours after the first bite of the meal.',
    parameters: [
      number('GLUPP', 'Glucose, 2 hours after food', 'mg/dL', 0, [any(70, 139)], {
        method: 'Hexokinase',
        notes: GLUCOSE_ALERTS,
      }),
    ],
  },
  {
    shortCode: 'RBS',
    name: 'Glucose, random',
    ...FLUORIDE,
    rupees: 70,
    hours: 2,
    aliases: ['Random blood sugar'],
    parameters: [
      number('GLUR', 'Glucose, random', 'mg/dL', 0, [any(40, 125, '-1m'), any(70, 139, '1m-')], {
        method: 'Hexokinase',
        notes: GLUCOSE_ALERTS_WITH_NEWBORNS,
      }),
    ],
  },
  {
    shortCode: 'GTT',
    name: 'Glucose tolerance test, 75 g',
    ...TOLERANCE_TEST,
    aliases: ['OGTT'],
    parameters: toleranceValues(any(70, 99), any(null, 179), any(null, 139)),
  },
  {
    shortCode: 'GTTP',
    name: 'Glucose tolerance test in pregnancy, 75 g',
    ...TOLERANCE_TEST,
    aliases: ['Antenatal OGTT'],
    parameters: toleranceValues(
      any(null, 91),
      any(null, 179),
      any(null, 152),
      'One value above its limit is enough to diagnose gestational diabetes.',
    ),
  },
  {
    shortCode: 'HBA1C',
    name: 'Glycated haemoglobin (HbA1c)',
    sampleType: 'EDTA whole blood',
    container: 'Lavender top, 2 mL',
    rupees: 420,
    hours: 6,
    aliases: ['A1c', 'Glycosylated haemoglobin'],
    parameters: [
      number('A1C', 'HbA1c', '%', 1, [any(4, 5.6)], {
        method: 'Immunoturbidimetry',
        notes: [
          { condition: { op: 'between', low: 5.7, high: 6.49 }, text: 'In the range of prediabetes.' },
          { condition: { op: '>=', value: 6.5 }, text: 'In the range of diabetes when confirmed.' },
        ],
      }),
      calculated('EAG', 'Estimated average glucose', 'mg/dL', 0, '28.7 * A1C - 46.7', [any(68, 114)]),
    ],
  },
  {
    shortCode: 'RFT',
    name: 'Renal function tests',
    ...SERUM,
    rupees: 550,
    hours: 5,
    aliases: ['Kidney function tests', 'KFT'],
    parameters: [
      UREA,
      calculated('BUN', 'Urea nitrogen', 'mg/dL', 1, 'UREA / 2.14', [
        any(3.7, 16.8, '-1y'),
        any(5.1, 18.2, '1y-18y'),
        any(7, 20.1, '18y-'),
      ]),
      CREAT,
      calculated('BUNCREAT', 'Urea nitrogen to creatinine ratio', '', 1, 'BUN / CREAT', [any(10, 20, '18y-')]),
      URIC,
      SODIUM,
      POTASSIUM,
      CHLORIDE,
    ],
  },
  single({ shortCode: 'CREAT', name: 'Creatinine', rupees: 130, hours: 4 }, CREAT),
  single({ shortCode: 'UREA', name: 'Urea', rupees: 120, hours: 4 }, UREA),
  single({ shortCode: 'URIC', name: 'Uric acid', rupees: 130, hours: 4 }, URIC),
  {
    shortCode: 'ELEC',
    name: 'Electrolytes',
    ...SERUM,
    rupees: 330,
    hours: 2,
    aliases: ['Sodium potassium chloride', 'Na', 'K', 'Lytes'],
    parameters: [SODIUM, POTASSIUM, CHLORIDE],
  },
  {
    shortCode: 'LFT',
    name: 'Liver function tests',
    ...SERUM,
    rupees: 600,
    hours: 5,
    parameters: [
      ...bilirubin,
      AST,
      ALT,
      ALP,
      number(
        'GGT',
        'Gamma-GT',
        'U/L',
        0,
        [any(null, 204, '-6m'), any(null, 34, '6m-12y'), men(10, 71, '12y-'), women(6, 42, '12y-')],
        { method: 'IFCC' },
      ),
      number('TP', 'Protein, total', 'g/dL', 1, [any(4.6, 7, '-1y'), any(6, 8, '1y-18y'), any(6.4, 8.3, '18y-')], {
        method: 'Biuret',
      }),
      number('ALB', 'Albumin', 'g/dL', 1, [any(2.8, 4.4, '-1m'), any(3.8, 5.4, '1m-18y'), any(3.5, 5.2, '18y-')], {
        method: 'Bromocresol green',
      }),
      calculated('GLOB', 'Globulin', 'g/dL', 1, 'TP - ALB', [any(0.4, 3.7, '-1y'), any(2, 3.5, '1y-')]),
      calculated('AGRATIO', 'Albumin to globulin ratio', '', 2, 'ALB / (TP - ALB)', [any(1.1, 2.2, '1y-')]),
    ],
  },
  { shortCode: 'BILI', name: 'Bilirubin, total and direct', ...SERUM, rupees: 180, hours: 3, parameters: bilirubin },
  single({ shortCode: 'AST', name: 'AST (SGOT)', rupees: 120, hours: 4 }, AST),
  single({ shortCode: 'ALT', name: 'ALT (SGPT)', rupees: 120, hours: 4 }, ALT),
  single({ shortCode: 'ALP', name: 'Alkaline phosphatase', rupees: 140, hours: 4 }, ALP),
  {
    shortCode: 'LIPID',
    name: 'Lipid profile',
    ...SERUM,
    fasting: 'preferred',
    preparation: 'Best after 10 to 12 hours without food.',
    rupees: 500,
    hours: 5,
    parameters: [
      number('TC', 'Cholesterol, total', 'mg/dL', 0, [any(null, 169, '-18y'), any(null, 199, '18y-')], {
        method: 'CHOD-PAP',
        referenceText: 'Desirable: < 200\nBorderline: 200 - 239\nHigh: ≥ 240',
      }),
      number('TG', 'Triglycerides', 'mg/dL', 0, [any(null, 74, '-10y'), any(null, 89, '10y-18y'), any(null, 149, '18y-')], {
        method: 'GPO-PAP',
        referenceText: 'Normal: < 150\nBorderline: 150 - 199\nHigh: 200 - 499\nVery high: ≥ 500',
        notes: [
          {
            condition: { op: '>', value: 400 },
            text: 'Above 400 mg/dL, LDL and VLDL cannot be calculated reliably.',
          },
        ],
      }),
      number('HDL', 'HDL cholesterol', 'mg/dL', 0, [any(45, null, '-18y'), men(40, null, '18y-'), women(50, null, '18y-')], {
        method: 'Direct, enzymatic',
      }),
      calculated('VLDL', 'VLDL cholesterol', 'mg/dL', 0, 'TG / 5', [any(null, 30)]),
      calculated('LDL', 'LDL cholesterol', 'mg/dL', 0, 'TC - HDL - TG / 5', [any(0, 109, '-18y'), any(0, 99, '18y-')], {
        referenceText: 'Optimal: < 100\nNear optimal: 100 - 129\nBorderline: 130 - 159\nHigh: ≥ 160',
        // A note can only check the value to which it belongs. So this note can't check the triglycerides, or whether the LDL was
        // measured, and is always printed. Result entry doesn't show notes that are always printed, but a note of the triglycerides
        // warns the user there.
        fixedNote: 'If calculated, not valid with triglycerides above 400 mg/dL: please ask for a direct LDL.',
        notes: [{ condition: { op: '<', value: 0 }, text: 'A negative LDL is not valid.' }],
      }),
      calculated('NONHDL', 'Non-HDL cholesterol', 'mg/dL', 0, 'TC - HDL', [any(0, 119, '-18y'), any(0, 129, '18y-')]),
      calculated('TCHDL', 'Total to HDL cholesterol ratio', '', 1, 'TC / HDL', [any(null, 4.9)]),
    ],
  },
  single(
    { shortCode: 'CA', name: 'Calcium, total', rupees: 180, hours: 5 },
    number(
      'CA',
      'Calcium, total',
      'mg/dL',
      1,
      [any(7.6, 10.4, '-10d'), any(9, 11, '10d-2y'), any(8.8, 10.8, '2y-12y'), any(8.6, 10.2, '12y-')],
      {
        method: 'Arsenazo III',
        notes: [
          { condition: { op: '<', value: 7 }, text: 'Low calcium: the treating doctor should be told at once.' },
          { condition: { op: '>', value: 13 }, text: 'High calcium: the treating doctor should be told at once.' },
        ],
      },
    ),
  ),
  single(
    { shortCode: 'PHOS', name: 'Phosphorus', rupees: 180, hours: 5 },
    number(
      'PHOS',
      'Phosphorus',
      'mg/dL',
      1,
      [any(4.5, 9, '-1m'), any(4, 7, '1m-12y'), any(2.9, 5.4, '12y-18y'), any(2.5, 4.5, '18y-')],
      {
        method: 'Phosphomolybdate',
      },
    ),
  ),
  single(
    { shortCode: 'MG', name: 'Magnesium', rupees: 280, hours: 6 },
    number('MG', 'Magnesium', 'mg/dL', 1, [any(1.5, 2.2, '-1m'), any(1.6, 2.6, '1m-')]),
  ),
  {
    shortCode: 'IRON',
    name: 'Iron studies',
    ...SERUM,
    rupees: 700,
    hours: 8,
    aliases: ['Iron and TIBC'],
    preparation: 'A morning sample; no iron tablets on the day before.',
    parameters: [
      number('IRON', 'Iron', 'µg/dL', 0, [any(50, 120, '-12y'), men(65, 175, '12y-'), women(50, 170, '12y-')], {
        method: 'Ferrozine',
      }),
      number('TIBC', 'Total iron-binding capacity', 'µg/dL', 0, [any(250, 450)]),
      calculated('UIBC', 'Unsaturated iron-binding capacity', 'µg/dL', 0, 'TIBC - IRON', [any(110, 370)]),
      calculated('TSAT', 'Transferrin saturation', '%', 0, 'IRON * 100 / TIBC', [any(20, 50)]),
    ],
  },
  single(
    { shortCode: 'AMY', name: 'Amylase', rupees: 380, hours: 4 },
    number('AMY', 'Amylase', 'U/L', 0, [any(null, 80, '-1y'), any(28, 100, '1y-')]),
  ),
  single(
    { shortCode: 'LIP', name: 'Lipase', rupees: 450, hours: 4 },
    number('LIPASE', 'Lipase', 'U/L', 0, [any(null, 40, '-18y'), any(13, 60, '18y-')]),
  ),
  single(
    { shortCode: 'CRP', name: 'C-reactive protein', rupees: 350, hours: 4 },
    number('CRP', 'C-reactive protein', 'mg/L', 1, [any(null, 5)], { method: 'Immunoturbidimetry' }),
  ),
  {
    shortCode: 'UACR',
    name: 'Urine albumin to creatinine ratio',
    sampleType: 'Urine, spot',
    container: 'Sterile urine container',
    rupees: 420,
    hours: 6,
    aliases: ['Microalbumin', 'ACR'],
    preparation: 'The first urine of the morning is best.',
    parameters: [
      number('UALB', 'Albumin, urine', 'mg/L', 1, [any(null, 20)]),
      number('UCREAT', 'Creatinine, urine', 'mg/dL', 1, [], { referenceText: '' }),
      calculated('ACR', 'Albumin to creatinine ratio', 'mg/g', 1, 'UALB * 100 / UCREAT', [any(null, 29.9)], {
        notes: [
          { condition: { op: 'between', low: 30, high: 300 }, text: 'Moderately increased albumin in the urine.' },
          { condition: { op: '>', value: 300 }, text: 'Severely increased albumin in the urine.' },
        ],
      }),
    ],
  },
];
