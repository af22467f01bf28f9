// Closes all applications and labs after each test file. Imported modules can't do this, because they load only once for all
// files.
import { afterAll } from 'vitest';
import { endApplications } from './application.ts';
import { closeLabs } from './at-work.ts';

afterAll(endApplications);
afterAll(closeLabs);
