// Runs for `npm test`. It installs what is missing, and then runs every check.
import { runSetUp } from './setup.mjs';

await runSetUp('check.ts');
