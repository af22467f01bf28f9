/** Joins texts into one line: "Asha Pillai · 34 y · Female". Missing texts are left out. */
export const joinWithDots = (...parts: readonly (string | null | undefined | false)[]): string =>
  parts.filter(Boolean).join(' · ');
