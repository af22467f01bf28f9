import { removeDirectionSigns } from '@orvane/domain';

/** Returns the text to search for. A phone number is searched by its digits only, any other text as typed. */
export function searchText(typed: string): string {
  const text = removeDirectionSigns(typed).trim();
  return /^[\d\s-]+$/.test(text) ? text.replace(/[\s-]/g, '') : text;
}
