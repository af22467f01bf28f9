// Checks short codes, which must be unique among tests and packages, whatever their letter case.
import { conflict } from '../refusal.ts';
import type { Setup } from '../setup.ts';

export const sameCode = (a: string, b: string): boolean => a.trim().toLowerCase() === b.trim().toLowerCase();

export function checkShortCode({ tests, packages }: Pick<Setup, 'tests' | 'packages'>, shortCode: string, ownId?: string): void {
  if (shortCode.trim() === '') throw conflict('SHORT_CODE_REQUIRED');
  const others = [...tests.map(({ id, content }) => ({ id, shortCode: content.shortCode })), ...packages];
  if (others.some(other => other.id !== ownId && sameCode(other.shortCode, shortCode))) throw conflict('SHORT_CODE_TAKEN');
}
