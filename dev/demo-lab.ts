import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { CONFIG_FILE_NAME, ENV_OVERRIDES } from '../src/main/config.ts';

/** True if no server is configured on this computer. */
export const needsDemoLab = (userData: string): boolean =>
  !process.env[ENV_OVERRIDES.serverUrl] && !existsSync(join(userData, CONFIG_FILE_NAME));

/**
 * Serves the demo lab from a thread of this process, so that the server ends with the application. Returns the server's address.
 */
export async function openDemoLab(userData: string): Promise<string> {
  const server = new Worker(join(import.meta.dirname, 'demo-lab/serve.ts'), {
    argv: [join(userData, 'demo-lab')],
    stdout: true,
  });
  server.unref();
  const { promise, resolve, reject } = Promise.withResolvers<string>();
  server.on('error', reject);
  // The first line is the server's address. The other lines tell the user how to log in, so they are printed.
  let isFirst = true;
  server.stdout.setEncoding('utf8').on('data', (text: string) => {
    const [address = '', ...others] = text.split('\n');
    process.stdout.write(isFirst ? others.join('\n') : text);
    isFirst = false;
    resolve(address);
  });
  return promise;
}
