// Closes all applications and labs after each test file. This file runs again for each test file. Imported modules run only once,
// so `afterAll` would work there only for the first test file.
import { afterAll } from 'vitest';
import { endApplications } from './application.ts';
import { closeLabs } from './at-work.ts';

afterAll(endApplications);
afterAll(closeLabs);
