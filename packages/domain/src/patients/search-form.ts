import { removeDirectionSigns } from './phone.ts';

// Some Malayalam letters can be stored as one character or as three. This table gives the single character for each group of
// three.
const CHILLU: Readonly<Record<string, string>> = {
  '\u0D23\u0D4D\u200D': '\u0D7A',
  '\u0D28\u0D4D\u200D': '\u0D7B',
  '\u0D30\u0D4D\u200D': '\u0D7C',
  '\u0D32\u0D4D\u200D': '\u0D7D',
  '\u0D33\u0D4D\u200D': '\u0D7E',
  '\u0D15\u0D4D\u200D': '\u0D7F',
};
const SPELLED_OUT = /[\u0D23\u0D28\u0D30\u0D32\u0D33\u0D15]\u0D4D\u200D/g;

/**
 * Converts a name to the form in which names are searched. Some Malayalam letters can be stored in two ways, which become the
 * same. Invisible characters that set the direction of writing are removed, and several spaces become one. The result is stored
 * beside each name, so any change here needs a migration that converts all stored names again.
 */
export const searchForm = (text: string) =>
  removeDirectionSigns(text)
    .normalize('NFC')
    .replace(SPELLED_OUT, spelled => CHILLU[spelled] ?? spelled)
    .replace(/\s+/g, ' ');

/** Splits a name into words for searching, without full stops and other signs. "K.P. Anu" has three words. */
export const nameWords = (text: string): string[] => searchForm(text).match(/[\p{L}\p{M}\p{N}\u200C\u200D]+/gu) ?? [];
