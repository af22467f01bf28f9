// `afterAll` must be called in this file, because only this file runs again for each test file. Imported modules run only once.
import { afterAll } from 'vitest';
import { endApplications } from './application.ts';
import { closeLabs } from './at-work.ts';

afterAll(endApplications);
afterAll(closeLabs);
