// The process begins here: compiled code is kept for the next start, which then takes half the time, and the application runs.
import { enableCompileCache } from 'node:module';
import { join } from 'node:path';
import { isPackagedAt, openFolders } from '../shell/folders.ts';

const { userData } = openFolders(isPackagedAt(join(import.meta.dirname, '../..')), process.env);
enableCompileCache(join(userData, 'compiled'));
await import('./application.ts');
