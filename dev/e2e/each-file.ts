// Cleans up after each test file. The modules imported here are loaded only once for all files.
import { afterAll } from 'vitest';
import { endApplications } from './application.ts';
import { closeLabs } from './at-work.ts';

afterAll(endApplications);
afterAll(closeLabs);
