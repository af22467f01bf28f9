// Runs for `npm start`. It installs what is missing, and starts the application from its sources.
import { runSetUp } from './setup.mjs';

await runSetUp('open.ts');
