// Prepares a released test for printing. Calculated values and the marks for abnormal results are computed again. The marks
// depend on the sex and age that the patient had when the invoice was made.
import type { CopiedRule, Mark } from '@orvane/contracts';
import { agesText, evaluateEntry, formatWithoutExponent, isConditional, type ReleasedVersion } from '@orvane/domain';
import { formatDateTime } from '../page/index.ts';
import type { ReportPatient, ReportTestInput } from './model.ts';

export type MarkLetter = 'H' | 'L' | 'A';

export interface ReportParameter {
  name: string;
  /** The value as printed; empty if there is none. */
  value: string;
  mark: MarkLetter | null;
  unit: string;
  referenceText: string;
  /**
   * The verified normal ranges for conditions such as pregnancy. All are printed, because the application doesn't know which
   * conditions apply.
   */
  conditionalReferences: string[];
  method: string;
  notes: string[];
}

export interface ReportTest {
  name: string;
  collectedAt: string | null;
  /** The time when the sample was collected, as it is printed. */
  collectedOn: string | null;
  /** The date on which corrected results were released, as it is printed; null for the first release. */
  revisedOn: string | null;
  remark: string;
  parameters: ReportParameter[];
}

/** The letters printed beside results that are high, low or abnormal. Other results have no letter. */
export const MARK: Readonly<Partial<Record<Mark, MarkLetter>>> = { high: 'H', low: 'L', abnormal: 'A' };

export const SEX_WORDS = { male: 'male', female: 'female', other: 'other' } as const;

export function reportTest(
  { content, collectedAt }: ReportTestInput,
  version: ReleasedVersion,
  patient: ReportPatient,
  timeZone: string,
): ReportTest {
  const evaluated = evaluateEntry(content, version.results, patient);
  return {
    name: content.name,
    collectedAt,
    collectedOn: collectedAt && formatDateTime(collectedAt, timeZone),
    revisedOn: version.version > 1 ? formatDateTime(version.releasedAt, timeZone) : null,
    remark: version.remark,
    parameters: content.parameters
      .toSorted((a, b) => a.order - b.order)
      .map(({ code, name, unit, referenceText, method, fixedNote, rules }) => {
        const { value = '', mark = 'no-check', notes = [] } = evaluated.get(code) ?? {};
        return {
          name,
          // A result typed in several lines may end with empty lines, which aren't printed.
          value: value.trimEnd(),
          mark: (value.trim() !== '' && MARK[mark]) || null,
          unit,
          referenceText,
          conditionalReferences: rules.filter(rule => rule.verified && isConditional(rule)).map(conditionalReference),
          method,
          notes: [fixedNote, ...notes].filter(note => note.trim() !== ''),
        };
      }),
  };
}

/** Formats a reference rule with a condition, as in "Pregnancy (female): 11 - 14". */
export function conditionalReference({ condition, sex, ageFrom, ageTo, low, high }: CopiedRule): string {
  const who = [sex && SEX_WORDS[sex], (ageFrom || ageTo) && agesText(ageFrom, ageTo)].filter(Boolean).join(', ');
  return `${condition}${who && ` (${who})`}: ${limitsText(low, high)}`;
}

function limitsText(low: number | null, high: number | null): string {
  if (low === null) return high === null ? '' : `below ${formatWithoutExponent(high)}`;
  return high === null ? `above ${formatWithoutExponent(low)}` : `${formatWithoutExponent(low)} - ${formatWithoutExponent(high)}`;
}
