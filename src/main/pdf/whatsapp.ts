// Sends a PDF through the lab's own WhatsApp: the file is shown in its folder, to be dragged into the chat that opens with
// the message filled in. Nobody tells whether it was sent.
import { DomainError, whatsappNumber } from '@orvane/domain';
import type { Desktop } from '../../shell/index.ts';
import { putDocument } from './document-folders.ts';

export interface WhatsAppSend {
  pdf: Uint8Array;
  fileName: string;
  /** In full, as `whatsappNumber` makes it. */
  phone: string;
  message: string;
}

export interface WhatsAppDeps extends Pick<Desktop, 'showInFolder' | 'openLink'> {
  /** The outbox. */
  dir: string;
  now(): Date;
}

export function createWhatsApp({ dir, now, showInFolder, openLink }: WhatsAppDeps) {
  return async ({ pdf, fileName, phone, message }: WhatsAppSend): Promise<void> => {
    if (whatsappNumber(phone) !== phone) throw notANumber();
    const chat = chatUrl(phone, message);
    await showInFolder(putDocument(dir, fileName, pdf, now()));
    await openLink(chat);
  };
}

const CHAT_HOST = 'wa.me';

/** More than any message of ours has; a name may be of any length, and the address becomes a program's argument. */
const MOST_MESSAGE_CHARS = 2000;

const notANumber = () => new DomainError('INVALID_PHONE', 'Not a WhatsApp number.');

/** The only outside address that the application opens, so it is read back before it leaves. */
export function chatUrl(phone: string, message: string): string {
  // Half a character, as a name from elsewhere may hold, can't be written in an address.
  const text = encodeURIComponent(message.slice(0, MOST_MESSAGE_CHARS).toWellFormed());
  const url = `https://${CHAT_HOST}/${phone}?text=${text}`;
  const { protocol, host, pathname } = URL.parse(url) ?? {};
  if (protocol !== 'https:' || host !== CHAT_HOST || pathname !== `/${phone}`) throw notANumber();
  return url;
}

export interface SentDocument {
  /** Absent before the report setup has come. */
  labName?: string | null | undefined;
  document: 'patient-invoice-report' | 'patient-invoice';
  patientName: string;
  patientInvoiceNumber: string;
}

export function whatsappMessage({ labName, document, patientName, patientInvoiceNumber }: SentDocument): string {
  const what = document === 'patient-invoice' ? 'invoice' : 'report';
  const message = `${what} for ${patientName}, invoice ${patientInvoiceNumber}. The PDF is attached.`;
  const lab = labName?.trim();
  return lab ? `${lab}: ${message}` : message.charAt(0).toUpperCase() + message.slice(1);
}
