// If the master catalog changes a test, the user chooses for each changed field: keep the lab's value, or take the master's. This
// file finds the choices that are selected at first, and the fields that must share one choice. For example, limits and their
// unit share one choice, because the limits are wrong in any other unit.
import type { CatalogTest, CatalogTestDetail, ReviewChoice, ReviewItem } from '@orvane/contracts';
import { formulaRefs, isSameUnit, parseFormula } from '@orvane/domain';
import { UNIT_DEPENDENT_FIELDS } from './merge-typed-changes.ts';
import { isMissing, isRecord, pathLabel } from './review-words.ts';

export type BoundItem = {
  item: ReviewItem;
  /**
   * The path of the field whose choice also applies to this one. For example, limits are accepted or refused together with their
   * unit. If no other field decides, this is the field's own path.
   */
  decidedBy: string;
  start: ReviewChoice;
  /** Notes for the user, for example that other fields are accepted or refused together with this one. */
  notes: readonly string[];
};

type Field = Pick<ReviewItem, 'path' | 'labValue' | 'masterAfter'>;

/**
 * The codes of the parameters whose units a field depends on. For example, the field "Formula" depends on the units of all
 * parameters in the formula.
 */
type Read = { codes: readonly string[] };

const unitPath = (code: string) => `param:${code}.unit`;

const isStated = (value: unknown) => !isMissing(value) && !(Array.isArray(value) && value.length === 0);

/**
 * Lists the fields of an update from the master catalog. `start` is the choice that is selected at first: keep the lab's value or
 * take the master's. If the update changes a unit of measurement, all fields that depend on this unit share one choice.
 */
export function listFieldsWithInitialChoices(
  items: readonly ReviewItem[],
  { content, overridden, masterContent }: Pick<CatalogTestDetail, 'content' | 'overridden' | 'masterContent'>,
): BoundItem[] {
  const offered = items.map(item => ({ item, codes: readIn(item) }));
  const held = fieldsInUnits(content);
  const isOffered = (path: string) => items.some(item => item.path === path);
  const isOwn = (path: string) => overridden.some(own => path === own || path.startsWith(`${own}.`));
  /** Whether the lab has replaced the master catalog's unit by another one, and not only spelled it differently. */
  const hasOwnUnit = (code: string) => {
    const master = masterContent?.parameters.find(one => one.code === code);
    const isRespelled = master && content.parameters.some(one => one.code === code && isSameUnit(one.unit, master.unit));
    return overridden.includes(unitPath(code)) && !isRespelled;
  };
  const isForOtherUnit = ({ codes }: Read) => codes.some(code => hasOwnUnit(code) && !isOffered(unitPath(code)));

  /** The codes of the parameters whose unit would change if the lab accepted the master catalog's unit. */
  const changing = offered
    .filter(({ item }) => item.path.endsWith('.unit') && !isSameUnit(String(item.masterAfter ?? ''), String(item.labValue ?? '')))
    .flatMap(({ codes }) => codes);
  const changingOf = ({ codes }: Read) => codes.filter(code => changing.includes(code));
  const readTogether = [...offered, ...held].map(changingOf);

  return offered.map(field => {
    const { item } = field;
    const units = linked(changingOf(field), readTogether);
    const [decider] = units;
    const isBound = ({ codes }: Read) => codes.some(code => units.includes(code));
    const bound = decider === undefined ? [field] : offered.filter(isBound);
    // The lab's own values that aren't part of this update. If the user takes the master catalog's new unit, these values will be
    // wrong.
    const left = held.filter(own => isOwn(own.path) && !isOffered(own.path) && isBound(own));
    const isTaken = left.length === 0 && bound.every(one => one.item.defaultChoice === 'take' && !isForOtherUnit(one));
    const notes = [
      bound.length > 1 && sharedChoiceNote(units),
      isForOtherUnit(field) && 'This is for the master’s unit, not for yours. Choose Keep mine.',
      left.length > 0 &&
        item.path.endsWith('.unit') &&
        `If you take the master’s unit, change these yourself: ${left.map(({ path }) => pathLabel(path)).join(', ')}.`,
    ];
    return {
      item,
      decidedBy: decider === undefined ? item.path : unitPath(decider),
      start: isTaken ? 'take' : 'keep',
      notes: notes.filter(note => note !== false),
    };
  });
}

const sharedChoiceNote = (units: readonly string[]) =>
  `One choice for all of these: the ${units.length > 1 ? 'units' : 'unit'} of ${units.join(', ')} and everything that uses ${
    units.length > 1 ? 'them' : 'it'
  }.`;

/**
 * Finds the fields that would become wrong if a parameter's unit changed, such as its reference ranges. The unit itself is
 * included.
 */
const fieldsInUnits = ({ parameters }: CatalogTest['content']) =>
  parameters.flatMap(parameter =>
    UNIT_DEPENDENT_FIELDS.filter(field => isStated(parameter[field])).map(field => {
      const path = `param:${parameter.code}.${field}`;
      return { path, codes: readIn({ path, labValue: parameter[field] }) };
    }),
  );

/**
 * Returns the codes of the parameters whose units of measurement affect a field: the field's own parameter, and those in its
 * formula.
 */
function readIn({ path, labValue, masterAfter }: Field): string[] {
  const [parameter = '', field] = path.split('.');
  const code = parameter.slice('param:'.length);
  // A path such as "param:HB" means a whole parameter. A new parameter brings its own unit, so it depends only on the units of
  // the parameters in its formula. Fields of the test itself depend on no unit.
  if (field === undefined) return isRecord(masterAfter) ? codesIn(masterAfter.formula) : [];
  if (field === 'formula') return [code, ...codesIn(masterAfter), ...codesIn(labValue)];
  return UNIT_DEPENDENT_FIELDS.some(one => one === field) ? [code] : [];
}

function codesIn(formula: unknown): string[] {
  try {
    return formulaRefs(parseFormula(formula));
  } catch {
    // An invalid formula is treated as if it used no parameters.
    return [];
  }
}

/**
 * Two codes are linked if the same list of `readTogether` contains both. Returns the given codes and all codes linked to them,
 * directly or through other codes.
 */
function linked(codes: readonly string[], readTogether: readonly string[][]): string[] {
  const found = new Set(codes);
  // This loop also visits the codes that are added to the set while it runs.
  for (const code of found) for (const next of readTogether.filter(one => one.includes(code)).flat()) found.add(next);
  return [...found].sort();
}
