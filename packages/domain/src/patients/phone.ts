/**
 * What is searched for among phones: the text without India's code in front. Most phones are stored without it, and the others
 * are found by their other digits all the same.
 */
export const withoutCountryCode = (typed: string): string => typed.replace(/^\s*\+91(?=[\s-]*\d)/, '');
