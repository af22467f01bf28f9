// Finds what may still be written for the old unit after a parameter's unit has changed.
import type { CatalogParameter, CatalogTestSaveRequest } from '@orvane/contracts';
import { isInForce } from '@orvane/domain';
import { equalIgnoringEmptyFields } from '../../records/equal-ignoring-empty-fields.ts';
import { takesRules } from '../rules/coverage.ts';

type WithUnit = Pick<CatalogParameter, 'unit'>;

/**
 * The user's answers for each change of a unit, such as "mg/dL → mmol/L". An answer is true if both are the same unit, only
 * spelled differently.
 */
export type UnitAnswers = ReadonlyMap<string, boolean>;

const changeText = (before: WithUnit, now: WithUnit) => `${before.unit} → ${now.unit || 'none'}`;

/** Removes differences in spelling, so that "µg / dL" and "ug/dl" are the same unit. */
const simplify = (unit: string) => unit.normalize('NFKC').toLowerCase().replace(/[\s^]/g, '').replaceAll('μ', 'u');

/** Whether a parameter has another unit than before. If it had none, the unit was only missing. */
const hasNewUnit = (before: WithUnit | undefined, now: WithUnit, answers: UnitAnswers): boolean =>
  before !== undefined &&
  simplify(before.unit) !== '' &&
  simplify(before.unit) !== simplify(now.unit) &&
  answers.get(changeText(before, now)) !== true;

type ParameterToFind = { code: string; rules: readonly { id: string }[] };

/** Finds the saved version of a parameter. If its code was changed too, it is found by its rules. */
const findSaved = (saved: readonly CatalogParameter[], { code, rules }: ParameterToFind): CatalogParameter | undefined =>
  saved.find(one => one.code === code) ?? saved.find(one => one.rules.some(({ id }) => rules.some(rule => rule.id === id)));

/** A change of a unit, such as "mg/dL → mmol/L", and the codes of the parameters whose active rules may not fit the new unit. */
export type UnitQuestion = { change: string; codes: string[] };

/** Returns the next change of a unit about which the user has to be asked, or null. */
export function findUnitQuestion(
  before: readonly CatalogParameter[],
  now: readonly CatalogParameter[],
  answers: UnitAnswers,
): UnitQuestion | null {
  const changes = now.flatMap(parameter => {
    const was = findSaved(before, parameter);
    const isAffected = takesRules(parameter) && parameter.rules.some(isInForce) && hasNewUnit(was, parameter, answers);
    return was && isAffected ? [{ change: changeText(was, parameter), code: parameter.code }] : [];
  });
  const next = changes.find(({ change }) => !answers.has(change));
  return next ? { change: next.change, codes: changes.filter(one => one.change === next.change).map(({ code }) => code) } : null;
}

/** Returns the paths of the texts, notes and formulas that weren't edited although their unit has changed. */
export function findTextsForOldUnits(
  before: readonly CatalogParameter[],
  now: readonly CatalogParameter[],
  answers: UnitAnswers,
): string[] {
  const changed = now.filter(parameter => hasNewUnit(findSaved(before, parameter), parameter, answers)).map(({ code }) => code);
  return now.flatMap(parameter => {
    const { code, conditionalNotes, formula } = parameter;
    const was = findSaved(before, parameter);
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

/**
 * Turns the rules of each parameter with a new unit into suggestions, by sending them without their ids. They flag no results
 * until someone has checked and saved them.
 */
export const suggestRulesForOldUnits = (
  content: SentContent,
  before: readonly CatalogParameter[],
  answers: UnitAnswers,
): SentContent => ({
  ...content,
  parameters: content.parameters.map(parameter => {
    if (!hasNewUnit(findSaved(before, parameter), parameter, answers)) return parameter;
    return { ...parameter, rules: parameter.rules.map(rule => ({ ...rule, id: '', assumed: true })) };
  }),
});
