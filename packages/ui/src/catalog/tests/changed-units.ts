// Finds what may still be written for the old unit after a parameter's unit has changed.
import type { CatalogParameter, CatalogTestSaveRequest } from '@orvane/contracts';
import { equalIgnoringEmptyFields } from '../../records/equal-ignoring-empty-fields.ts';

type WithUnit = Pick<CatalogParameter, 'code' | 'unit'>;

/** Removes differences in spelling, so that "µg / dL" and "ug/dl" are the same unit. */
const simplify = (unit: string) => unit.normalize('NFKC').toLowerCase().replace(/[\s^]/g, '').replaceAll('μ', 'u');

/** Whether a parameter has another unit than before. If it had none, the unit was only missing. */
const hasNewUnit = (before: WithUnit | undefined, now: WithUnit): boolean =>
  before !== undefined && simplify(before.unit) !== '' && simplify(before.unit) !== simplify(now.unit);

/**
 * Returns the paths of the texts, notes and formulas that weren't edited although their unit has changed. Rules are left out,
 * because they can only be edited after the new unit is saved.
 */
export function findTextsForOldUnits(before: readonly CatalogParameter[], now: readonly CatalogParameter[]): string[] {
  const find = (code: string) => before.find(one => one.code === code);
  const changed = now.filter(parameter => hasNewUnit(find(parameter.code), parameter)).map(({ code }) => code);
  return now.flatMap(parameter => {
    const { code, conditionalNotes, formula } = parameter;
    const was = find(code);
    if (!was || parameter.hidden) return [];
    const isChanged = changed.includes(code);
    const isTextUnedited = (field: 'referenceText' | 'fixedNote') =>
      isChanged && /\d/.test(parameter[field]) && parameter[field] === was[field];
    const isNoteUnedited = ({ condition }: (typeof conditionalNotes)[number]) =>
      was.conditionalNotes.some(note => equalIgnoringEmptyFields(note.condition, condition));
    const used = formula?.toUpperCase().match(/[A-Z][A-Z0-9_]*/g) ?? [];
    const unedited = {
      referenceText: isTextUnedited('referenceText'),
      fixedNote: isTextUnedited('fixedNote'),
      conditionalNotes: isChanged && conditionalNotes.some(isNoteUnedited),
      formula: used.length > 0 && formula === was.formula && [code, ...used].some(one => changed.includes(one)),
    };
    return Object.entries(unedited).flatMap(([field, isUnedited]) => (isUnedited ? [`param:${code}.${field}`] : []));
  });
}

type SentContent = CatalogTestSaveRequest['content'];

/** Marks the rules of each parameter with a new unit as assumed. The mark stays until someone has checked and saved the rules. */
export const markRulesForOldUnits = (content: SentContent, before: readonly WithUnit[]): SentContent => ({
  ...content,
  parameters: content.parameters.map(parameter => {
    const isUnitNew = hasNewUnit(
      before.find(({ code }) => code === parameter.code),
      parameter,
    );
    return isUnitNew ? { ...parameter, rules: parameter.rules.map(rule => ({ ...rule, assumed: true })) } : parameter;
  }),
});
