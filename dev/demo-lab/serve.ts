// Serves the demo lab for trying the application: `npx node dev/demo-lab/serve.ts FILE PORT`. FILE stores the lab's data, and is
// created if it doesn't exist. The first line of the output is the server's address.
import { randomBytes } from 'node:crypto';
import { existsSync, renameSync, rmSync } from 'node:fs';
import { DAY_MS } from '@orvane/domain';
import { activationCode, DEMO_PASSWORD, demoLogins, demoSetup } from '../lab-server/src/demo/index.ts';
import { startLabServer } from '../lab-server/src/index.ts';
import { addDemoHistory } from './past.ts';

const COUNTER_CODES = ['A', 'B', 'C', 'D', 'E', 'F'];

const [file, port = '0'] = process.argv.slice(2);
if (!file) throw new Error('Say which file keeps the lab');
if (!existsSync(file)) await makeLab(file);
const { url, lab, close } = await startLabServer({ file, setup: demoSetup, port: Number(port) });

const taken = new Set(lab.setup.computers.map(computer => computer.invoiceCode));
const code = randomBytes(5).toString('hex').toUpperCase();
const invoiceCode = COUNTER_CODES.find(one => !taken.has(one)) ?? null;
lab.set('activationCodes', [activationCode(code, invoiceCode, new Date(Date.now() + DAY_MS).toISOString())]);

console.log(url);
console.log(`\nThe demo lab "${lab.setup.lab.name}" is open at ${url}.`);
console.log(`If the window asks for an activation code, enter ${code}. The code works for one computer, for a day.`);
console.log(`Everyone logs in with the password "${DEMO_PASSWORD}":`);
for (const { username, name, title } of demoLogins) console.log(`  ${username.padEnd(8)} ${name}, ${title.toLowerCase()}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void close().then(() => process.exit(0)));

/** Creates the demo lab in a temporary file first, so that `file` never contains an incomplete lab. */
async function makeLab(file: string): Promise<void> {
  const unfinished = `${file}.unfinished`;
  rmSync(unfinished, { force: true });
  const server = await startLabServer({ file: unfinished, setup: demoSetup });
  await addDemoHistory(server);
  await server.close();
  renameSync(unfinished, file);
}
