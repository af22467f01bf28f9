import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { CONFIG_FILE_NAME, ENV_OVERRIDES } from '../src/main/config.ts';

/** A lab to try the application with, unless this computer has been given a server. */
export const needsDemoLab = (userData: string): boolean =>
  !process.env[ENV_OVERRIDES.serverUrl] && !existsSync(join(userData, CONFIG_FILE_NAME));

/** Serves the demo lab from a thread of this process, so that it ends with the application; answers its address. */
export async function openDemoLab(userData: string): Promise<string> {
  const server = new Worker(join(import.meta.dirname, 'demo-lab/serve.ts'), {
    argv: [join(userData, 'demo-lab')],
    stdout: true,
  });
  server.unref();
  const { promise, resolve, reject } = Promise.withResolvers<string>();
  server.on('error', reject);
  // The first line is the address; the others tell the person how to get in.
  let isFirst = true;
  server.stdout.setEncoding('utf8').on('data', (text: string) => {
    const [address = '', ...others] = text.split('\n');
    process.stdout.write(isFirst ? others.join('\n') : text);
    isFirst = false;
    resolve(address);
  });
  return promise;
}
