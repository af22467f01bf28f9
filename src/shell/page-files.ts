import { readFile } from 'node:fs/promises';
import { extname, join, sep } from 'node:path';
import type { Protocol } from 'devtools-protocol';

/**
 * The address of the window's page. Names that end in `.invalid` never exist on a network, so no request can reach a real server.
 */
export const ORIGIN = 'https://orvane.invalid';
export const PAGE_URL = `${ORIGIN}/`;
/** The address of the PDF that is being printed. */
export const PRINTED_PDF_URL = `${ORIGIN}/printed.pdf`;

const CONTENT_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.ico': 'image/x-icon',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
};

/**
 * The page may load only its own files. Pictures may also come from records or from files that the user chose. The only frame is
 * for the PDF that is being printed.
 */
const CONTENT_SECURITY_POLICY = [
  "default-src 'none'",
  "script-src 'self'",
  "style-src 'self'",
  "font-src 'self'",
  "img-src 'self' data: blob:",
  `frame-src ${PRINTED_PDF_URL}`,
  "base-uri 'none'",
  "form-action 'none'",
  "frame-ancestors 'none'",
].join('; ');

/** Keeps the page from opening the browser's dialogs for sharing a monitor or choosing a device. */
const PERMISSIONS_POLICY = ['display-capture', 'usb', 'serial', 'hid', 'bluetooth'].map(name => `${name}=()`).join(', ');

type PageResponse = Omit<Protocol.Fetch.FulfillRequestRequest, 'requestId'>;

/** Returns the response to a request from the window: a file of the built page, or status 404. */
export async function buildPageFileResponse(folder: string, url: URL): Promise<PageResponse> {
  const path = join(folder, decodeURIComponent(url.pathname === '/' ? '/index.html' : url.pathname));
  const type = CONTENT_TYPES[extname(path)];
  const content = type && path.startsWith(folder + sep) ? await readFile(path).catch(() => undefined) : undefined;
  if (!type || !content) return { responseCode: 404 };
  return {
    responseCode: 200,
    responseHeaders: [
      { name: 'content-type', value: type },
      { name: 'content-security-policy', value: CONTENT_SECURITY_POLICY },
      { name: 'permissions-policy', value: PERMISSIONS_POLICY },
      { name: 'cache-control', value: 'no-store' },
    ],
    body: content.toString('base64'),
  };
}

export const buildPdfResponse = (pdf: Uint8Array): PageResponse => ({
  responseCode: 200,
  responseHeaders: [
    { name: 'content-type', value: 'application/pdf' },
    { name: 'cache-control', value: 'no-store' },
  ],
  body: Buffer.from(pdf).toString('base64'),
});
