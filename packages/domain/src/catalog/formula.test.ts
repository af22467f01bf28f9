import * as fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import { roundHalfAwayFromZero } from './decimal-rounding.ts';
import { evaluateFormula, type FormulaNode, formulaRefs, parseFormula } from './formula.ts';

const value = (text: string, values = {}) => evaluateFormula(parseFormula(text), values, 6);

describe('formulas', () => {
  test.each([
    ['2 + 3 * 4', 14],
    ['(2 + 3) * 4', 20],
    ['2 - 3 - 4', -5],
    ['8 / 4 / 2', 1],
    ['-2 * 3', -6],
    ['--2', 2],
    ['2--3', 5],
    ['007 + 1.50', 8.5],
    ['hb / 2', 7],
    ['A / B', null],
    ['HB / (B - B)', null],
    ['NONE * 0', null],
    ['NAN + 1', null],
  ])('%s is %s', (text, expected) => {
    expect(value(text, { HB: 14, A: 3, B: 0, NAN: Number.NaN })).toBe(expected);
  });

  test('a formula whose result is too large for a number has no result', () => {
    expect(value('A * A', { A: 1e200 })).toBeNull();
  });

  test.each([
    [null, 'The formula is empty'],
    ['  ', 'The formula is empty'],
    [`1${' '.repeat(200)}`, 'The formula is longer than 200 characters'],
    ['.5', 'Unexpected character "."'],
    ['1.', 'Unexpected character "."'],
    ['A\tB', 'Unexpected character "\t"'],
    ['2 × 3', 'Unexpected character "×"'],
    ['_A', 'Unexpected character "_"'],
    [`a${'b'.repeat(16)}`, `"a${'b'.repeat(16)}" is not a valid parameter code`],
    ['(', 'The formula ends too soon'],
    ['1 +', 'The formula ends too soon'],
    ['(1', 'A bracket is not closed'],
    ['()', 'Unexpected ")"'],
    ['+5', 'Unexpected "+"'],
    ['1 2', 'The formula has something left over after it should have ended'],
    ['2HB', 'The formula has something left over after it should have ended'],
    ['A)', 'The formula has something left over after it should have ended'],
    ['(1 ^', 'Unexpected character "^"'],
  ])('%j is refused', (text, message) => {
    expect(() => parseFormula(text)).toThrow(expect.objectContaining({ code: 'INVALID_FORMULA', message }));
  });

  test('brackets and minus signs may be nested 32 levels deep in total', () => {
    const nested = (levels: number) => `${'-('.repeat(levels / 2)}${'('.repeat(levels % 2)}1${')'.repeat(Math.ceil(levels / 2))}`;
    expect(value(nested(32))).toBe(1);
    expect(() => parseFormula(nested(33))).toThrow('The formula is nested deeper than 32 levels');
  });

  test('lists each parameter code of a formula once, in the order of first use', () => {
    expect(formulaRefs(parseFormula('-(HB + hb) * MCV / (A - HB)'))).toEqual(['HB', 'MCV', 'A']);
  });

  test('a formula written with all its brackets parses to the same tree', async () => {
    const write = (node: FormulaNode): string => {
      if (node.kind === 'num') return String(node.value);
      if (node.kind === 'ref') return node.code;
      if (node.kind === 'neg') return `-(${write(node.operand)})`;
      return `(${write(node.left)})${node.op}(${write(node.right)})`;
    };
    const { tree } = fc.letrec<{ tree: FormulaNode }>(tie => ({
      tree: fc.oneof(
        { maxDepth: 4 },
        fc.record({ kind: fc.constant('num' as const), value: fc.nat(99) }),
        fc.record({ kind: fc.constant('ref' as const), code: fc.constantFrom('HB', 'MCV') }),
        fc.record({ kind: fc.constant('neg' as const), operand: tie('tree') }),
        fc.record({
          kind: fc.constant('op' as const),
          op: fc.constantFrom('+', '-', '*', '/'),
          left: tie('tree'),
          right: tie('tree'),
        }),
      ),
    }));
    await fc.assert(
      fc.property(
        tree.filter(node => write(node).length <= 200),
        node => {
          expect(parseFormula(write(node)).ast).toEqual(node);
        },
      ),
    );
  });
});

describe('rounding', () => {
  test.each([
    [1.005, 2, 1.01],
    [-1.005, 2, -1.01],
    [2.5, 0, 3],
    [-2.5, 0, -3],
    [-0.004, 2, 0],
    [0.1 + 0.2, 2, 0.3],
    [123.456, 1, 123.5],
    [0.15 * 3, 1, 0.5],
    [9.995, 2, 10],
    [0.0000005, 6, 0],
    [0.0000006, 6, 0.000001],
    [1e21, 2, 1e21],
    [Number.POSITIVE_INFINITY, 2, Number.POSITIVE_INFINITY],
  ])('%d rounded to %i places is %d', (given, decimals, rounded) => {
    expect(roundHalfAwayFromZero(given, decimals)).toBe(rounded);
  });

  test('numbers that already have that many places stay the same, and halves are rounded away from zero', async () => {
    await fc.assert(
      fc.property(fc.integer({ min: 0, max: 99_999_999 }), fc.integer({ min: 0, max: 5 }), (digits, decimals) => {
        const exact = Number(`${digits}e-${decimals}`);
        const half = Number(`${digits}5e-${decimals + 1}`);
        expect(roundHalfAwayFromZero(exact, decimals)).toBe(exact);
        expect(roundHalfAwayFromZero(half, decimals)).toBe(Number(`${digits + 1}e-${decimals}`));
        expect(roundHalfAwayFromZero(-half, decimals)).toBe(-Number(`${digits + 1}e-${decimals}`));
      }),
    );
  });
});
