// What the audit log can store: texts that survive as UTF-8 in any database, and values of bounded depth and size.
import { hasNoNul, isWellFormed } from '../shared/index.ts';

/** How many objects and lists may nest in one another, the value itself counted. */
export const MAX_VALUE_DEPTH = 32;

export const isStorable = (text: string): boolean => hasNoNul(text) && isWellFormed(text);

/** Walks with a list of what is pending, never by recursion: a deep value must not exhaust the call stack. */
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

/** The bytes of the value written as JSON in UTF-8. Fails for a value that JSON cannot write. */
export function jsonByteLength(value: unknown): number {
  const text: string | undefined = JSON.stringify(value);
  if (text === undefined) throw new TypeError('The value cannot be written as JSON');
  return new TextEncoder().encode(text).length;
}
