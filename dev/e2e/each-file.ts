// Runs for each test file, while the modules that it shares with the others load once.
import { afterAll } from 'vitest';
import { endApplications } from './application.ts';
import { closeLabs } from './at-work.ts';

afterAll(endApplications);
afterAll(closeLabs);
