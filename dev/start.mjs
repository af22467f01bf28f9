// npm start: sets up what is missing and opens the application from its sources.
import { runSetUp } from './setup.mjs';

await runSetUp('open.ts');
