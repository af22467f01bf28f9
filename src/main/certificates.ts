import { X509Certificate } from 'node:crypto';
import { getCACertificates, setDefaultCACertificates } from 'node:tls';
import { kindOf, type Log } from './log.ts';

/**
 * Where a virus scanner or a hospital's network reads along, the lab's server shows a certificate of theirs. The system was told to
 * trust it; Node by itself knows only the public ones.
 */
export function trustSystemCertificates(log: Log): void {
  // There, to ask for them can hold up the start for a minute.
  if (process.platform === 'darwin') return;
  try {
    // Not "default", which holds the system's too where Node was told so.
    const known = [...getCACertificates('bundled'), ...getCACertificates('extra')];
    setDefaultCACertificates([...known, ...soundCertificates(getCACertificates('system'), known, new Date())]);
  } catch (error) {
    log.warn(`The system’s certificates could not be read (${kindOf(error)}).`);
  }
}

/**
 * Those of the system that haven't expired and lead, issuer by issuer, to a root that it or Node knows. Windows also holds issuers that
 * it has only met on its way: any other of them would be taken in place of the one that a server sends, and end nowhere.
 */
export function soundCertificates(system: readonly string[], known: readonly string[], now: Date): string[] {
  const texts = new Map<X509Certificate, string>();
  for (const text of new Set([...known, ...system])) {
    const certificate = readable(() => new X509Certificate(text));
    if (certificate && certificate.validToDate >= now) texts.set(certificate, text);
  }
  const byIssuer = Map.groupBy(texts.keys(), ({ issuer }) => nameIn(issuer));
  const sound = new Set([...texts.keys()].filter(isRoot));
  // What is added on the way has its turn too.
  for (const issuer of sound) {
    for (const issued of byIssuer.get(nameIn(issuer.subject)) ?? []) {
      if (!sound.has(issued) && !isWeak(issued) && issued.checkIssued(issuer) && isSignedBy(issued, issuer)) sound.add(issued);
    }
  }
  const own = new Set(known);
  return [...sound].flatMap(certificate => texts.get(certificate) ?? []).filter(text => !own.has(text));
}

/** It is the same in capitals. Of an empty one Node gives no text, whatever its types say. */
const nameIn = (name: string | undefined) => name?.toLowerCase();

/** A server's own certificate can be trusted by itself, and needn't be allowed to issue any. */
const isRoot = (certificate: X509Certificate): boolean =>
  certificate.checkIssued(certificate) || (certificate.subject === certificate.issuer && isSignedBy(certificate, certificate));

const isSignedBy = (certificate: X509Certificate, issuer: X509Certificate): boolean =>
  readable(() => certificate.verify(issuer.publicKey)) === true;

/** No server is trusted over such a signature, unless it is a root's own. */
const isWeak = ({ signatureAlgorithm = '' }: X509Certificate): boolean => /sha1|md5/i.test(signatureAlgorithm);

/** Null for what is of a kind that Node doesn't know, and could check no server with. */
function readable<Read>(read: () => Read): Read | null {
  try {
    return read();
  } catch {
    return null;
  }
}
