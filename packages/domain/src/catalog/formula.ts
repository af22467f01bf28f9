// The formula language of calculated results: numbers, parameter codes, + - * /, a leading minus and brackets.
// Formulas are read by this parser and never run as code.
import { DomainError } from '../error.ts';
import { roundHalfAwayFromZero } from './decimal-rounding.ts';

export const PARAMETER_CODE = /^[A-Z][A-Z0-9_]{0,15}$/;
export const MAX_LENGTH = 200;
/** How deep brackets and leading minus signs may be nested. For example, `-(-(A))` has 4 levels. */
export const MAX_DEPTH = 32;

const SYMBOLS = ['+', '-', '*', '/', '(', ')'] as const;
type FormulaSymbol = (typeof SYMBOLS)[number];
type Operator = Exclude<FormulaSymbol, '(' | ')'>;

export type FormulaToken =
  { kind: 'num'; value: number } | { kind: 'ref'; code: string } | { kind: 'sym'; symbol: FormulaSymbol };

export type FormulaNode =
  | { kind: 'num'; value: number }
  | { kind: 'ref'; code: string }
  | { kind: 'neg'; operand: FormulaNode }
  | { kind: 'op'; op: Operator; left: FormulaNode; right: FormulaNode };

export interface Formula {
  /** The formula as it was passed in, not trimmed. */
  text: string;
  ast: FormulaNode;
}

export type FormulaValues = Readonly<Record<string, number | null | undefined>>;

function refuse(message: string): never {
  throw new DomainError('INVALID_FORMULA', message);
}

/** Trims a code and converts it to upper case, so that codes can be compared. It doesn't check that the code is valid. */
export function normaliseCode(text: string): string {
  return text.trim().toUpperCase();
}

// Only the space character may separate tokens. A tab or line break is refused like any other unknown character.
const TOKEN = / +|(\d+(?:\.\d+)?)|([A-Za-z][A-Za-z0-9_]*)|([-+*/()])/y;

export function tokenise(text: string): FormulaToken[] {
  const tokens: FormulaToken[] = [];
  let at = 0;
  while (at < text.length) {
    TOKEN.lastIndex = at;
    const match = TOKEN.exec(text);
    if (!match) return refuse(`Unexpected character "${String.fromCodePoint(text.codePointAt(at) ?? 0)}"`);
    const [{ length }, digits, word, sign] = match;
    const symbol = SYMBOLS.find(known => known === sign);
    if (digits !== undefined) tokens.push({ kind: 'num', value: Number(digits) });
    if (word !== undefined) tokens.push({ kind: 'ref', code: parameterCode(word) });
    if (symbol) tokens.push({ kind: 'sym', symbol });
    at += length;
  }
  return tokens;
}

function parameterCode(word: string): string {
  const code = word.toUpperCase();
  return PARAMETER_CODE.test(code) ? code : refuse(`"${word}" is not a valid parameter code`);
}

export function parseFormula(text: unknown): Formula {
  if (typeof text !== 'string' || text.trim() === '') return refuse('The formula is empty');
  if (text.length > MAX_LENGTH) return refuse(`The formula is longer than ${MAX_LENGTH} characters`);
  const parser = new Parser(tokenise(text));
  return { text, ast: parser.whole() };
}

/** Parses a formula by recursive descent. Brackets and leading minus signs may be nested up to `MAX_DEPTH` levels deep. */
class Parser {
  readonly #tokens: readonly FormulaToken[];
  #next = 0;

  constructor(tokens: readonly FormulaToken[]) {
    this.#tokens = tokens;
  }

  whole(): FormulaNode {
    const node = this.#expression(0);
    if (this.#next < this.#tokens.length) refuse('The formula has something left over after it should have ended');
    return node;
  }

  #expression(depth: number): FormulaNode {
    let left = this.#term(depth);
    for (let op = this.#take('+', '-'); op; op = this.#take('+', '-')) {
      left = { kind: 'op', op, left, right: this.#term(depth) };
    }
    return left;
  }

  #term(depth: number): FormulaNode {
    let left = this.#unary(depth);
    for (let op = this.#take('*', '/'); op; op = this.#take('*', '/')) {
      left = { kind: 'op', op, left, right: this.#unary(depth) };
    }
    return left;
  }

  #unary(depth: number): FormulaNode {
    if (depth > MAX_DEPTH) refuse(`The formula is nested deeper than ${MAX_DEPTH} levels`);
    return this.#take('-') ? { kind: 'neg', operand: this.#unary(depth + 1) } : this.#primary(depth);
  }

  #primary(depth: number): FormulaNode {
    const token = this.#tokens[this.#next++];
    if (!token) return refuse('The formula ends too soon');
    if (token.kind !== 'sym') return token;
    if (token.symbol !== '(') return refuse(`Unexpected "${token.symbol}"`);
    const inner = this.#expression(depth + 1);
    if (!this.#take(')')) refuse('A bracket is not closed');
    return inner;
  }

  /** Returns the next token and moves past it, if it is one of the given symbols. */
  #take<S extends FormulaSymbol>(...symbols: S[]): S | undefined {
    const token = this.#tokens[this.#next];
    const taken = token?.kind === 'sym' ? symbols.find(symbol => symbol === token.symbol) : undefined;
    if (taken) this.#next++;
    return taken;
  }
}

/** The parameter codes that a formula uses, once each, in the order of first use. */
export function formulaRefs(formula: Formula): string[] {
  const codes = new Set<string>();
  const visit = (node: FormulaNode): void => {
    if (node.kind === 'ref') codes.add(node.code);
    if (node.kind === 'neg') visit(node.operand);
    if (node.kind === 'op') {
      visit(node.left);
      visit(node.right);
    }
  };
  visit(formula.ast);
  return [...codes];
}

/** Calculates a formula. Returns null if an input is missing or a divisor is zero; a missing input never counts as 0. */
export function evaluateNode(node: FormulaNode, values: FormulaValues): number | null {
  switch (node.kind) {
    case 'num':
      return node.value;
    case 'ref': {
      const value = values[node.code];
      return typeof value === 'number' && Number.isFinite(value) ? value : null;
    }
    case 'neg': {
      const value = evaluateNode(node.operand, values);
      return value === null ? null : -value;
    }
    case 'op': {
      const left = evaluateNode(node.left, values);
      const right = evaluateNode(node.right, values);
      return left === null || right === null ? null : calculate(node.op, left, right);
    }
  }
}

function calculate(op: Operator, left: number, right: number): number | null {
  switch (op) {
    case '+':
      return left + right;
    case '-':
      return left - right;
    case '*':
      return left * right;
    case '/':
      return right === 0 ? null : left / right;
  }
}

export function evaluateFormula(formula: Formula, values: FormulaValues, decimals: number): number | null {
  const value = evaluateNode(formula.ast, values);
  return value === null || !Number.isFinite(value) ? null : roundHalfAwayFromZero(value, decimals);
}
