/** Joins texts with " · ", as the application's screens do. Empty texts are left out. */
export const joinWords = (...parts: (string | null | undefined)[]): string => parts.filter(Boolean).join(' · ');
