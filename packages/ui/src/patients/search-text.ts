import { removeDirectionSigns } from '@orvane/domain';

/** What is looked for: a phone typed in groups of digits is searched as the digits alone, any other text as typed. */
export function searchText(typed: string): string {
  const text = removeDirectionSigns(typed).trim();
  return /^[\d\s-]+$/.test(text) ? text.replace(/[\s-]/g, '') : text;
}
