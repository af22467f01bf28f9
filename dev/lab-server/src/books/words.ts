/** Joins the texts of a line with " · ", as the lab's computers do. Empty texts are left out. */
export const joinWords = (...parts: (string | null | undefined)[]): string => parts.filter(Boolean).join(' · ');
