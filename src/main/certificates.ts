import { X509Certificate } from 'node:crypto';
import { getCACertificates, setDefaultCACertificates } from 'node:tls';
import { getErrorName, type Log } from './log.ts';

/**
 * Makes Node trust the certificates that the operating system trusts. Virus scanners and hospital networks may inspect
 * connections with their own certificates, and Node only knows public ones.
 */
export function trustSystemCertificates(log: Log): void {
  // On macOS, reading the system's certificates can delay the start by a minute.
  if (process.platform === 'darwin') return;
  try {
    // `getCACertificates('default')` isn't used, because its list can already include all of the system's certificates. Only some
    // of the system's certificates should be trusted.
    const known = [...getCACertificates('bundled'), ...getCACertificates('extra')];
    setDefaultCACertificates([...known, ...selectCertificatesWithTrustedRoot(getCACertificates('system'), known, new Date())]);
  } catch (error) {
    log.warn(`The system’s certificates could not be read (${getErrorName(error)}).`);
  }
}

/**
 * Returns the valid system certificates that lead to a trusted root. Windows also stores others, such as expired ones. Node could
 * refuse the lab's server if it used them.
 */
export function selectCertificatesWithTrustedRoot(system: readonly string[], known: readonly string[], now: Date): string[] {
  const texts = new Map<X509Certificate, string>();
  for (const text of new Set([...known, ...system])) {
    const certificate = readOrNull(() => new X509Certificate(text));
    if (certificate && certificate.validToDate >= now) texts.set(certificate, text);
  }
  const byIssuer = Map.groupBy(texts.keys(), ({ issuer }) => nameIn(issuer));
  const sound = new Set([...texts.keys()].filter(isRoot));
  // `sound` contains the trusted certificates found so far. The loop also visits certificates that are added while it runs.
  for (const issuer of sound) {
    for (const issued of byIssuer.get(nameIn(issuer.subject)) ?? []) {
      if (!sound.has(issued) && !isWeak(issued) && issued.checkIssued(issuer) && isSignedBy(issued, issuer)) sound.add(issued);
    }
  }
  const own = new Set(known);
  return [...sound].flatMap(certificate => texts.get(certificate) ?? []).filter(text => !own.has(text));
}

/**
 * Converts a name in a certificate to lower case, because names that differ only in case are the same. Node returns undefined for
 * an empty name, although its types don't say so.
 */
const nameIn = (name: string | undefined) => name?.toLowerCase();

/**
 * Whether the certificate is self-signed. `checkIssued` misses self-signed certificates that aren't allowed to issue others, so
 * the signature is checked too.
 */
const isRoot = (certificate: X509Certificate): boolean =>
  certificate.checkIssued(certificate) || (certificate.subject === certificate.issuer && isSignedBy(certificate, certificate));

const isSignedBy = (certificate: X509Certificate, issuer: X509Certificate): boolean =>
  readOrNull(() => certificate.verify(issuer.publicKey)) === true;

/**
 * Whether the certificate was signed with SHA-1 or MD5, which are no longer safe. Don't check root certificates, because they are
 * trusted without their signature.
 */
const isWeak = ({ signatureAlgorithm = '' }: X509Certificate): boolean => /sha1|md5/i.test(signatureAlgorithm);

/** Returns null if Node can't read the certificate. Node couldn't use such a certificate to check a server either. */
function readOrNull<Read>(read: () => Read): Read | null {
  try {
    return read();
  } catch {
    return null;
  }
}
