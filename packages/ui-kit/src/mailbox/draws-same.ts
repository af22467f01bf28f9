import { isValidElement } from 'react';

/**
 * Compares by content, so that React doesn't render unchanged rows again after each reload of a list. Functions and class
 * instances are compared by identity.
 */
export function drawsSame(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (!isHolder(one) || !isHolder(other)) return false;
  if (isValidElement(one)) {
    return isValidElement(other) && one.type === other.type && one.key === other.key && drawsSame(one.props, other.props);
  }
  const [keys, others] = [Object.keys(one), Object.keys(other)];
  return (
    Array.isArray(one) === Array.isArray(other) &&
    keys.length === others.length &&
    keys.every(key => Object.hasOwn(other, key) && drawsSame(one[key], other[key]))
  );
}

function isHolder(value: unknown): value is Record<string, unknown> {
  if (typeof value !== 'object' || value === null) return false;
  return Array.isArray(value) || Object.getPrototypeOf(value) === Object.prototype;
}
