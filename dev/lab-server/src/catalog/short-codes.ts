// Short codes: one for each test and each package, whatever their case.
import { conflict } from '../refusal.ts';
import type { Setup } from '../setup.ts';

export const sameCode = (a: string, b: string): boolean => a.trim().toLowerCase() === b.trim().toLowerCase();

/** The counter and price lists find tests and packages by one code, whatever its case. */
export function checkShortCode({ tests, packages }: Pick<Setup, 'tests' | 'packages'>, shortCode: string, ownId?: string): void {
  if (shortCode.trim() === '') throw conflict('SHORT_CODE_REQUIRED');
  const others = [...tests.map(({ id, content }) => ({ id, shortCode: content.shortCode })), ...packages];
  if (others.some(other => other.id !== ownId && sameCode(other.shortCode, shortCode))) throw conflict('SHORT_CODE_TAKEN');
}
