// What a review's choices start at, and which of them go together: limits, notes and formulas are right for one unit alone, so they
// are taken with it or kept with it.
import type { CatalogTest, ReviewChoice, ReviewItem } from '@orvane/contracts';
import { formulaRefs, parseFormula } from '@orvane/domain';
import { sameContent } from '../../records/same-content.ts';
import { IN_UNIT } from './merge-typing.ts';
import { isMissing, isRecord, pathLabel } from './review-words.ts';

export type BoundItem = {
  item: ReviewItem;
  /** The path whose choice is this item's too. */
  decidedBy: string;
  start: ReviewChoice;
  /** What binds the choice, in words. */
  notes: readonly string[];
};

type Field = Pick<ReviewItem, 'path' | 'labValue' | 'masterAfter'>;

/** A field with the codes of the parameters in whose units it is read. */
type Read = { codes: readonly string[] };

const unitPath = (code: string) => `param:${code}.unit`;

const isStated = (value: unknown) => !isMissing(value) && !(Array.isArray(value) && value.length === 0);

/** The items with what binds them, for the lab's test as it is. */
export function boundItems(
  items: readonly ReviewItem[],
  { content, overridden }: Pick<CatalogTest, 'content' | 'overridden'>,
): BoundItem[] {
  const offered = items.map(item => ({ item, codes: readIn(item) }));
  const held = fieldsInUnits(content);
  const isOffered = (path: string) => items.some(item => item.path === path);
  const isOwn = (path: string) => overridden.some(own => path === own || path.startsWith(`${own}.`));
  const isForOtherUnit = ({ codes }: Read) =>
    codes.some(code => overridden.includes(unitPath(code)) && !isOffered(unitPath(code)));

  /** The codes of the parameters whose unit would be another once it is taken. */
  const changing = offered
    .filter(({ item }) => item.path.endsWith('.unit') && !sameContent(item.masterAfter ?? '', item.labValue ?? ''))
    .flatMap(({ codes }) => codes);
  const changingOf = ({ codes }: Read) => codes.filter(code => changing.includes(code));
  const readTogether = [...offered, ...held].map(changingOf);

  return offered.map(field => {
    const { item } = field;
    const units = linked(changingOf(field), readTogether);
    const [decider] = units;
    const isBound = ({ codes }: Read) => codes.some(code => units.includes(code));
    const bound = decider === undefined ? [field] : offered.filter(isBound);
    // The lab's own, for which the master has nothing in its new unit.
    const left = held.filter(own => isOwn(own.path) && !isOffered(own.path) && isBound(own));
    const isTaken = left.length === 0 && bound.every(one => one.item.defaultChoice === 'take' && !isForOtherUnit(one));
    const notes = [
      bound.length > 1 && `Decided together: the unit of ${units.join(', ')} and all that is read in it.`,
      isForOtherUnit(field) && 'Written for the master’s unit, not for yours.',
      left.length > 0 &&
        item.path.endsWith('.unit') &&
        `If you take the unit, change these too, which stay yours: ${left.map(({ path }) => pathLabel(path)).join(', ')}.`,
    ];
    return {
      item,
      decidedBy: decider === undefined ? item.path : unitPath(decider),
      start: isTaken ? 'take' : 'keep',
      notes: notes.filter(note => note !== false),
    };
  });
}

/** What a test says in the units of its parameters, the units among it. */
const fieldsInUnits = ({ parameters }: CatalogTest['content']) =>
  parameters.flatMap(parameter =>
    IN_UNIT.filter(field => isStated(parameter[field])).map(field => {
      const path = `param:${parameter.code}.${field}`;
      return { path, codes: readIn({ path, labValue: parameter[field] }) };
    }),
  );

/** The codes of the parameters in whose units a field is read: its own, and those that its formula takes in. */
function readIn({ path, labValue, masterAfter }: Field): string[] {
  const [parameter = '', field] = path.split('.');
  const code = parameter.slice('param:'.length);
  // A parameter that the master adds brings its own unit.
  if (field === undefined) return isRecord(masterAfter) ? codesIn(masterAfter.formula) : [];
  if (field === 'formula') return [code, ...codesIn(masterAfter), ...codesIn(labValue)];
  return IN_UNIT.some(one => one === field) ? [code] : [];
}

function codesIn(formula: unknown): string[] {
  try {
    return formulaRefs(parseFormula(formula));
  } catch {
    // One that can't be read gives no value.
    return [];
  }
}

/** With each of `codes` all that is read together with it, and so on. */
function linked(codes: readonly string[], readTogether: readonly string[][]): string[] {
  const found = new Set(codes);
  // What is added on the way is gone through as well.
  for (const code of found) for (const next of readTogether.filter(one => one.includes(code)).flat()) found.add(next);
  return [...found].sort();
}
