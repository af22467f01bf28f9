// The substances and cells that the demo lab's tests measure, such as glucose. Their names and codes are the same in all labs.
import type { Analyte } from '@orvane/contracts';

/**
 * The first two columns are easily confused: `parameterCode` is the code of a test's parameter,
 * and `code` identifies the analyte. Everything after the unit is an alias, so a row may end at
 * the unit, as platelets do, and then gets an empty list.
 */
const MEASURED: [
  parameterCode: string,
  code: string,
  name: string,
  loincCode: string,
  defaultUnit: string,
  ...aliases: string[],
][] = [
  ['HB', 'haemoglobin', 'Haemoglobin', '718-7', 'g/dL', 'Hb'],
  ['TLC', 'leucocytes', 'Leucocytes', '6690-2', '10³/µL', 'WBC'],
  ['PLT', 'platelets', 'Platelets', '777-3', '10³/µL'],
  ['GLUF', 'glucose-fasting', 'Glucose, fasting', '1558-6', 'mg/dL', 'FBS'],
  ['A1C', 'hba1c', 'HbA1c', '4548-4', '%', 'Glycated haemoglobin'],
  ['UREA', 'urea', 'Urea', '22664-7', 'mg/dL'],
  ['CREAT', 'creatinine', 'Creatinine', '2160-0', 'mg/dL'],
  ['URIC', 'urate', 'Uric acid', '3084-1', 'mg/dL'],
  ['NA', 'sodium', 'Sodium', '2951-2', 'mmol/L'],
  ['K', 'potassium', 'Potassium', '2823-3', 'mmol/L'],
  ['CL', 'chloride', 'Chloride', '2075-0', 'mmol/L'],
  ['TBIL', 'bilirubin-total', 'Bilirubin, total', '1975-2', 'mg/dL'],
  ['AST', 'ast', 'Aspartate transaminase', '1920-8', 'U/L', 'SGOT'],
  ['ALT', 'alt', 'Alanine transaminase', '1742-6', 'U/L', 'SGPT'],
  ['ALP', 'alp', 'Alkaline phosphatase', '6768-6', 'U/L'],
  ['TC', 'cholesterol', 'Cholesterol, total', '2093-3', 'mg/dL'],
  ['TG', 'triglycerides', 'Triglycerides', '2571-8', 'mg/dL'],
  ['HDL', 'cholesterol-hdl', 'HDL cholesterol', '2085-9', 'mg/dL'],
  ['TSH', 'tsh', 'Thyroid stimulating hormone', '3016-3', 'µIU/mL'],
  ['FERR', 'ferritin', 'Ferritin', '2276-4', 'ng/mL'],
];

/**
 * The parameter code is dropped here, as analytes don't carry it. Bleeding time is added by hand
 * because it has no parameter or LOINC code, and it is the one retired entry.
 */
export const demoAnalytes: Analyte[] = [
  ...MEASURED.map(([, code, name, loincCode, defaultUnit, ...aliases]) => ({
    code,
    name,
    loincCode,
    defaultUnit,
    aliases,
    retired: false,
  })),
  { code: 'bleeding-time', name: 'Bleeding time', loincCode: null, defaultUnit: 'min', aliases: [], retired: true },
];

/**
 * Exact, case-sensitive lookup: 'HB' gives 'haemoglobin'. Parameters without a row, such as 'RBC',
 * give undefined, so callers must allow for that.
 */
export const analyteOf = (parameterCode: string): string | undefined => MEASURED.find(([code]) => code === parameterCode)?.[1];
