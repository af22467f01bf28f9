// Creates certificates for tests. Node doesn't trust their issuers.
import { generateKeyPairSync, type KeyObject, sign } from 'node:crypto';

/** Encodes one element of a certificate in DER: its type, length and content. Elements must be shorter than 64 kB. */
function part(tag: number, ...held: (Uint8Array | string)[]): Buffer {
  const content = Buffer.concat(held.map(one => Buffer.from(one)));
  const size = content.length < 128 ? [content.length] : [0x82, content.length >> 8, content.length & 255];
  return Buffer.concat([Buffer.of(tag, ...size), content]);
}
const list = (...parts: Uint8Array[]) => part(0x30, ...parts);
const kind = (hex: string) => part(0x06, Buffer.from(hex, 'hex'));

const SIGNED_WITH = { sha256: list(kind('2a8648ce3d040302')), sha1: list(kind('2a8648ce3d0401')) };
const nameOf = ({ name }: Holder) => (name === '' ? list() : list(part(0x31, list(kind('550403'), part(0x0c, name)))));
const MAY_ISSUE = list(kind('551d13'), part(0x04, list(part(0x01, Buffer.of(255)))));
const MAY_SIGN = list(kind('551d0f'), part(0x04, part(0x03, Buffer.of(0, 0x80))));

export interface Holder {
  name: string;
  use: Uint8Array;
  publicKey: KeyObject;
  privateKey: KeyObject;
}

const holder = (name: string, use: Uint8Array): Holder => ({ name, use, ...generateKeyPairSync('ec', { namedCurve: 'P-256' }) });
export const anIssuer = (name: string) => holder(name, MAY_ISSUE);
/** A server whose certificate may not issue others, like those that Windows creates for a server. */
export const aServer = () => holder('localhost', MAY_SIGN);

/** Creates a certificate for `of`, valid until the end of a year. Without `by`, the certificate signs itself. */
export function certificate(of: Holder, by: Holder = of, year = 2124, digest: keyof typeof SIGNED_WITH = 'sha256'): string {
  const content = list(
    part(0xa0, part(0x02, Buffer.of(2))),
    part(0x02, Buffer.of(1)),
    SIGNED_WITH[digest],
    nameOf(by),
    list(part(0x18, '20200101000000Z'), part(0x18, `${year}1231235959Z`)),
    nameOf(of),
    of.publicKey.export({ type: 'spki', format: 'der' }),
    part(0xa3, list(of.use)),
  );
  const signature = part(0x03, Buffer.of(0), sign(digest, content, by.privateKey));
  return `-----BEGIN CERTIFICATE-----\n${list(content, SIGNED_WITH[digest], signature).toString('base64')}\n-----END CERTIFICATE-----\n`;
}
