// npm test: sets up what is missing, then runs every check there is.
import { runSetUp } from './setup.mjs';

await runSetUp('check.ts');
