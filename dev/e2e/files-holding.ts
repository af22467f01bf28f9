import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** The files below a folder in which a text can be read; the browser writes texts in either of two ways. */
export function filesHolding(folder: string, text: string): string[] {
  const written = [Buffer.from(text), Buffer.from(text, 'utf16le')];
  return readdirSync(folder, { withFileTypes: true }).flatMap(entry => {
    const path = join(folder, entry.name);
    try {
      if (entry.isDirectory()) return filesHolding(path, text);
      const content = entry.isFile() ? readFileSync(path) : null;
      return written.some(bytes => content?.includes(bytes)) ? [entry.name] : [];
    } catch (error) {
      // The key store may still be clearing up after the application.
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return [];
      throw error;
    }
  });
}
