// Checks whether the audit log can store a value. Not every database accepts NUL characters or invalid Unicode.
import { hasNoNul, isWellFormed } from '../shared/index.ts';

/** How deeply objects and arrays may be nested in a value of the audit log. The outermost one counts as 1. */
export const MAX_VALUE_DEPTH = 32;

export const isStorable = (text: string): boolean => hasNoNul(text) && isWellFormed(text);

/** Uses a list instead of recursion, because a deeply nested value could overflow the call stack. */
export function isStorableJson(root: unknown): boolean {
  const pending = [{ value: root, depth: 0 }];
  for (let next = pending.pop(); next; next = pending.pop()) {
    const { value, depth } = next;
    if (typeof value === 'string' && !isStorable(value)) return false;
    if (typeof value !== 'object' || value === null) continue;
    if (depth >= MAX_VALUE_DEPTH) return false;
    for (const [key, member] of Object.entries(value)) {
      if (!isStorable(key)) return false;
      pending.push({ value: member, depth: depth + 1 });
    }
  }
  return true;
}

export function jsonByteLength(value: unknown): number {
  const text: string | undefined = JSON.stringify(value);
  if (text === undefined) throw new TypeError('The value cannot be written as JSON');
  return new TextEncoder().encode(text).length;
}
