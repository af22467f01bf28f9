import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, it } from 'vitest';

// Made for this test alone, by nobody whom Node knows.
const KEY = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgSsMJQpo8pzmtHBKS
MX/S51PDXxiKKJNVtAgLNOHxrhChRANCAAS8ca5zjgUUdIvMiqCoZGSmOClDTGzO
XmSL9J0PzcflKmVbAfLy3TJLqcRQyuGuqX2ZFOQJ/ytOSRvhAoAFeSqE
-----END PRIVATE KEY-----`;
const CERTIFICATE = `-----BEGIN CERTIFICATE-----
MIIBXjCCAQSgAwIBAgIBATAKBggqhkjOPQQDAjAUMRIwEAYDVQQDDAlsb2NhbGhv
c3QwIBcNMjQwMTAxMDAwMDAwWhgPMjEyNDAxMDEwMDAwMDBaMBQxEjAQBgNVBAMM
CWxvY2FsaG9zdDBZMBMGByqGSM49AgEGCCqGSM49AwEHA0IABLxxrnOOBRR0i8yK
oKhkZKY4KUNMbM5eZIv0nQ/Nx+UqZVsB8vLdMkupxFDK4a6pfZkU5An/K05JG+EC
gAV5KoSjRTBDMBQGA1UdEQQNMAuCCWxvY2FsaG9zdDAMBgNVHRMEBTADAQH/MB0G
A1UdDgQWBBTwSj0YW2AuPAgTz2KOBa29kjR3BTAKBggqhkjOPQQDAgNIADBFAiAd
N2FvpAwXJQloq3Myz5QWbl8shtGXg4jdxZRRTzs0KAIhAOBYip3PguxsPZ3ZL8a6
qSf2il9oMvMbwdfxJ9wLv5gt
-----END CERTIFICATE-----`;

// Elsewhere the system's certificates don't lie in a file that a test could name.
it.runIf(process.platform === 'linux')('reaches a server whose certificate only the system trusts', async () => {
  const server = createServer({ key: KEY, cert: CERTIFICATE }, (_, answer) => answer.end('reached')).listen(0);
  await once(server, 'listening');
  const folder = mkdtempSync(join(tmpdir(), 'orvane-certificates-'));
  const trusted = join(folder, 'trusted.pem');
  writeFileSync(trusted, CERTIFICATE);
  const script = `const { trustSystemCertificates } = await import(${JSON.stringify(new URL('certificates.ts', import.meta.url))});
    const ask = () => fetch('https://localhost:${(server.address() as AddressInfo).port}').then(
      answer => answer.text(), error => error.cause.code);
    console.log(await ask());
    trustSystemCertificates();
    console.log(await ask());`;
  const child = spawn(process.execPath, ['--input-type=module', '-e', script], {
    env: { ...process.env, SSL_CERT_FILE: trusted },
  });
  expect(await text(child.stdout)).toBe('DEPTH_ZERO_SELF_SIGNED_CERT\nreached\n');
  server.close();
  rmSync(folder, { recursive: true });
});
