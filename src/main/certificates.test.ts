/*
 * Checks which of the system's certificates are trusted, and that connections then work. The table
 * passes made certificates straight to `selectCertificatesWithTrustedRoot`. The other tests run a
 * script in a new Node process through `runTrusting`, because the system's certificates are set by
 * an environment variable when the process starts. What the script prints is the result that they
 * compare.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, it, onTestFinished, vi } from 'vitest';
import { selectCertificatesWithTrustedRoot } from './certificates.ts';
import { anIssuer, aServer, certificate } from './made-certificate.fixture.ts';

const root = anIssuer('Root');
const issuer = anIssuer('Issuer');
const below = anIssuer('Below');
const stranger = anIssuer('Stranger');
const nameless = anIssuer('');
const server = aServer();

/**
 * The first argument is whom the certificate is for, the second who signs it. Without a second
 * one, it signs itself, as a root does. So `BELOW` leads to `ISSUER`, and that to `ROOT`.
 */
const ROOT = certificate(root);
const ISSUER = certificate(issuer, root);
const BELOW = certificate(below, issuer);
const SERVER = certificate(server);
const NAMELESS = certificate(nameless);
const ISSUED = certificate(nameless, root);
/**
 * Signed with the root's key, but the issuer's name is written `ROOT` instead of `Root`.
 */
const IN_CAPITALS = certificate(issuer, { ...root, name: 'ROOT' });

it.each<[string, { system: string[]; known?: string[]; sound: string[] }]>([
  ['a root, and those that lead to it', { system: [BELOW, ISSUER, ROOT], sound: [ROOT, ISSUER, BELOW] }],
  ['an issuer below a root that Node knows', { system: [ISSUER, ROOT], known: [ROOT], sound: [ISSUER] }],
  ['a server’s own, which may issue none', { system: [SERVER], sound: [SERVER] }],
  ['none that has expired, nor what only it issued', { system: [ROOT, certificate(issuer, root, 2025), BELOW], sound: [ROOT] }],
  ['none below a root that has expired', { system: [certificate(root, root, 2025), ISSUER], sound: [] }],
  ['none whose issuer isn’t there', { system: [ROOT, certificate(issuer, stranger), BELOW], sound: [ROOT] }],
  [
    'of two for the same issuer, the one that leads to a root',
    { system: [certificate(issuer, stranger), ISSUER, ROOT], sound: [ROOT, ISSUER] },
  ],
  ['none with a weak signature', { system: [ROOT, certificate(issuer, root, 2124, 'sha1')], sound: [ROOT] }],
  ['one that writes its issuer in capitals', { system: [ROOT, IN_CAPITALS], sound: [ROOT, IN_CAPITALS] }],
  ['none by another issuer of the same name', { system: [ROOT, certificate(issuer, anIssuer('Root'))], sound: [ROOT] }],
  ['none of two that only sign each other', { system: [BELOW, certificate(issuer, below)], sound: [] }],
  ['those without a name, and all others too', { system: [NAMELESS, ROOT, ISSUED], sound: [NAMELESS, ROOT, ISSUED] }],
  ['none that can’t be read, but all others', { system: ['unreadable', ROOT], sound: [ROOT] }],
])('trusts these certificates of the system: %s', (_, { system, known = [], sound }) => {
  // The date is fixed, so a certificate made with 2025 has expired whenever the test runs. The
  // order of the result counts too: a root comes before what it issued, so `BELOW, ISSUER, ROOT`
  // becomes `ROOT, ISSUER, BELOW`. Certificates in `known` can complete a chain but aren't
  // returned.
  expect(selectCertificatesWithTrustedRoot(system, known, new Date('2026-11-08'))).toEqual(sound);
});

// Only Linux reads the system's certificates from a file that the test can replace.
it.runIf(process.platform === 'linux').each([
  ['whose certificate only the system trusts', [SERVER], [SERVER], ''],
  ['whose issuer the system has met before', [certificate(server, issuer), ISSUER], [ROOT, certificate(issuer, root, 2025)], ''],
  [
    'whose issuer the system has met before, if Node trusts the system by default',
    [certificate(server, issuer), ISSUER],
    [ROOT, certificate(issuer, root, 2025)],
    '1',
  ],
])('connects to a server %s', async (_, shown, trusted, byItself) => {
  // `runTrusting` copies `process.env` for its process, so the value set here reaches the script.
  vi.stubEnv('NODE_USE_SYSTEM_CA', byItself);
  onTestFinished(() => void vi.unstubAllEnvs());
  const key = server.privateKey.export({ type: 'pkcs8', format: 'pem' });
  // Port 0 lets the system choose a free port. The server shows all certificates in `shown`, its
  // own first.
  const lab = createServer({ key, cert: shown.join('') }, (_, answer) => answer.end('reached')).listen(0);
  await once(lab, 'listening');
  // The script asks twice in one process. The first answer must be `refused`, which proves that
  // the second succeeds only because of `trustSystemCertificates`. In the last two rows the system
  // also holds an expired certificate of the same issuer, which mustn't prevent the connection.
  const said = await runTrusting(
    trusted,
    `const ask = () => fetchWithLimits('https://localhost:${(lab.address() as AddressInfo).port}').then(
      answer => answer.text(), () => 'refused');
    console.log(await ask());
    trustSystemCertificates(console);
    console.log(await ask());`,
  );
  expect(said).toBe('refused\nreached\n');
  lab.close();
});

it('the application runs without the system’s certificates if they can’t be read', async () => {
  // `syncBuiltinESMExports` passes the replaced function on to modules that import it by name.
  // Without it, they would still call the real one.
  const said = await runTrusting(
    [],
    `tls.getCACertificates = kind => {
      if (kind === 'system') throw new TypeError('a name');
      return [];
    };
    syncBuiltinESMExports();
    trustSystemCertificates({ warn: console.log });`,
  );
  // Only the error's name is logged, not its message `a name`.
  expect(said).toBe('The system’s certificates could not be read (TypeError).\n');
});

/** Runs a script in its own process, where the system trusts these certificates. Returns its output. */
async function runTrusting(certificates: string[], script: string): Promise<string> {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-certificates-'));
  const trusted = join(folder, 'trusted.pem');
  writeFileSync(trusted, certificates.join(''));
  // The modules are imported by their full URLs, because a script given with `-e` has no file of
  // its own from which relative paths could start.
  const imports = `import tls from 'node:tls';
    import { syncBuiltinESMExports } from 'node:module';
    import { fetchWithLimits } from ${JSON.stringify(new URL('../core/sync/http.ts', import.meta.url))};
    import { trustSystemCertificates } from ${JSON.stringify(new URL('certificates.ts', import.meta.url))};`;
  const child = spawn(process.execPath, ['--input-type=module', '-e', imports + script], {
    env: { ...process.env, SSL_CERT_FILE: trusted },
  });
  // This waits until the output ends, so the folder with the certificates isn't removed while the
  // script still needs it.
  const said = await text(child.stdout);
  rmSync(folder, { recursive: true });
  return said;
}
