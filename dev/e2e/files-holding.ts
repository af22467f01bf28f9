import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** The files below a folder in which a text can be read; the browser writes texts in either of two ways. */
export function filesHolding(folder: string, text: string): string[] {
  const written = [Buffer.from(text), Buffer.from(text, 'utf16le')];
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .filter(({ parentPath, name }) => {
      const content = readFileSync(join(parentPath, name));
      return written.some(bytes => content.includes(bytes));
    })
    .map(({ name }) => name);
}
