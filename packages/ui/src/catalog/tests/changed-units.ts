// After a parameter's unit has changed, its reference rules, texts and notes may still be written for the old unit.
import type { CatalogParameter, CatalogTestSaveRequest } from '@orvane/contracts';
import { isSameUnit } from '@orvane/domain';

type ParameterToFind = { code: string; unit: string; rules: readonly { id: string }[] };

/**
 * Returns a parameter's saved unit if the parameter now has another one. Null if no unit was saved, because it was only missing. If
 * the parameter's code was changed too, its saved version is found by its rules.
 */
function findOldUnit(saved: readonly CatalogParameter[], { code, unit, rules }: ParameterToFind): string | null {
  const before =
    saved.find(one => one.code === code) ?? saved.find(one => one.rules.some(({ id }) => rules.some(rule => rule.id === id)));
  return before && before.unit.trim() !== '' && !isSameUnit(before.unit, unit) ? before.unit : null;
}

/**
 * Returns the warning to show before new units are saved. Null if no parameter has one, or if nothing in the test depends on it.
 */
export function warnAboutNewUnits(saved: readonly CatalogParameter[], typed: readonly CatalogParameter[]): string | null {
  const hasFormula = typed.some(({ formula }) => formula);
  const changes = typed.flatMap(parameter => {
    const { code, unit, rules, referenceText, fixedNote, conditionalNotes } = parameter;
    const before = findOldUnit(saved, parameter);
    const isUsed = hasFormula || rules.length > 0 || referenceText || fixedNote || conditionalNotes.length > 0;
    return before !== null && isUsed ? [`${code} (${before} → ${unit.trim() || 'none'})`] : [];
  });
  if (changes.length === 0) return null;
  return `New unit: ${changes.join(', ')}. Saving turns reference rules for the old unit into suggestions, which flag no results until someone has checked and saved them. Also check texts, notes and formulas, then save again.`;
}

type SentContent = CatalogTestSaveRequest['content'];

/**
 * Turns the rules of each parameter with a new unit into suggestions, by sending them without their ids. They flag no results
 * until someone has checked and saved them.
 */
export const suggestRulesForOldUnits = (content: SentContent, saved: readonly CatalogParameter[]): SentContent => ({
  ...content,
  parameters: content.parameters.map(parameter => {
    if (findOldUnit(saved, parameter) === null) return parameter;
    return { ...parameter, rules: parameter.rules.map(rule => ({ ...rule, id: '', assumed: true })) };
  }),
});
