// Copies a catalog test into a lab order, so that later changes of the catalog don't affect tests already billed.
import type {
  AgeEdge,
  CatalogParameter,
  CatalogSnapshot,
  CatalogTest,
  CopiedParameter,
  CopiedRule,
  CopiedTest,
  LabRule,
  NoteCondition,
} from '@orvane/contracts';
import { isInForce } from '@orvane/domain';

/** Copies a catalogue test into an order, so that later catalogue changes don't affect the order. */
export function copyTest({ id, content }: CatalogTest, departments: CatalogSnapshot['departments'] = []): CopiedTest {
  // Fields are picked by name, so a new catalog field reaches orders only once it is added here.
  // Fasting, preparation and container are left out if empty, while a missing entry order becomes
  // null.
  const { name, shortCode, departmentCode, sampleType, sloMinutes, fasting, preparation, container, entryOrder } = content;
  // Gives -1 if the department isn't listed. The name then falls back to the code and the order to
  // 0, the same as the first department's. With HAE and BIO listed, BIO gets 1.
  const departmentOrder = departments.findIndex(({ code }) => code === departmentCode);
  return {
    testId: id,
    shortCode,
    name,
    departmentCode,
    departmentName: departments[departmentOrder]?.name ?? departmentCode,
    departmentOrder: Math.max(departmentOrder, 0),
    sampleType,
    sloMinutes,
    ...(fasting && { fasting }),
    ...(preparation && { preparation }),
    ...(container && { container }),
    entryOrder: entryOrder ? [...entryOrder] : null,
    parameters: content.parameters.filter(({ hidden }) => !hidden).map(copyParameter),
  };
}

/**
 * Rules that aren't in force are dropped here, so an order never holds them. Option lists are
 * copied into new arrays, and missing normal options become an empty list.
 */
export function copyParameter(parameter: CatalogParameter): CopiedParameter {
  const { code, name, order, resultType, options, normalOptions = [], unit, method, decimals } = parameter;
  const { referenceText, formula, fixedNote, conditionalNotes, rules, analyteCode } = parameter;
  return {
    code,
    name,
    order,
    resultType,
    options: [...options],
    normalOptions: [...normalOptions],
    unit,
    method,
    decimals,
    referenceText,
    formula,
    fixedNote,
    conditionalNotes: conditionalNotes.map(({ condition, text }) => ({ condition: copyCondition(condition), text })),
    rules: rules.filter(isInForce).map(copyRule),
    ...(analyteCode && { analyteCode }),
  };
}

/**
 * `verified` can be fixed to true because `copyParameter` passes on only the rules in force.
 */
const copyRule = ({ id, sex, ageFrom, ageTo, low, high, condition }: LabRule): CopiedRule => ({
  id,
  sex,
  ageFrom: copyAge(ageFrom),
  ageTo: copyAge(ageTo),
  low,
  high,
  verified: true,
  ...(condition && { condition }),
});

/**
 * An open edge has no value object and is returned as it is. An edge at age 0 is still an object,
 * so it is copied.
 */
export const copyAge = (edge: AgeEdge): AgeEdge => edge && { value: edge.value, unit: edge.unit };

/**
 * A range has two bounds and every other operator a single value, so the operator decides which
 * fields exist.
 */
export const copyCondition = (condition: NoteCondition): NoteCondition =>
  condition.op === 'between'
    ? { op: condition.op, low: condition.low, high: condition.high }
    : { op: condition.op, value: condition.value };
