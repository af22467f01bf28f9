/** What is known of something on one line: "Asha Pillai · 34 y · Female". What is missing leaves no gap. */
export const joined = (...parts: readonly (string | null | undefined | false)[]): string => parts.filter(Boolean).join(' · ');
