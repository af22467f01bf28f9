// Decides whether a result triggers a conditional note of its parameter.
import type { NoteCondition } from '@orvane/contracts';

export const PLAIN_DECIMAL = /^-?\d+(\.\d+)?$/;

/** Returns the number in an entered result, or null for texts such as "<5", "1,200" or "Positive". */
export function numericValue(entered: string): number | null {
  const text = entered.trim();
  return PLAIN_DECIMAL.test(text) ? Number(text) : null;
}

export function noteApplies(condition: NoteCondition, entered: string): boolean {
  const value = numericValue(entered);
  if (value === null) return false;
  switch (condition.op) {
    case '>':
      return value > condition.value;
    case '>=':
      return value >= condition.value;
    case '<':
      return value < condition.value;
    case '<=':
      return value <= condition.value;
    case 'between':
      return value >= condition.low && value <= condition.high;
  }
}
