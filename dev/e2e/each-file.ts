// Closes all applications and labs after each test file. This can't be done in the imported modules, because they are loaded only
// once for all files.
import { afterAll } from 'vitest';
import { endApplications } from './application.ts';
import { closeLabs } from './at-work.ts';

afterAll(endApplications);
afterAll(closeLabs);
