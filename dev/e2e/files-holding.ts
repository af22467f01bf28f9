import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** Finds files that contain `text`, also in subfolders. Searches for UTF-8 and UTF-16, because the browser writes both. */
export function filesHolding(folder: string, text: string): string[] {
  const written = [Buffer.from(text), Buffer.from(text, 'utf16le')];
  return readdirSync(folder, { withFileTypes: true }).flatMap(entry => {
    const path = join(folder, entry.name);
    try {
      if (entry.isDirectory()) return filesHolding(path, text);
      const content = entry.isFile() ? readFileSync(path) : null;
      return written.some(bytes => content?.includes(bytes)) ? [entry.name] : [];
    } catch (error) {
      // Skips files that were deleted during the search. After the application has ended, its key store (the program that keeps
      // its secrets) may still delete some files.
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return [];
      throw error;
    }
  });
}
