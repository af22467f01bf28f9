// Opens a WhatsApp chat and the PDF's folder. The user drags the PDF into the chat, so the application can't know whether it was
// sent.
import { DomainError, whatsappNumber } from '@orvane/domain';
import type { Desktop } from '../../shell/index.ts';
import { clearOldFilesAndWrite } from './document-folders.ts';

export interface WhatsAppSend {
  pdf: Uint8Array;
  fileName: string;
  /** The phone number with the country code, without "+" or spaces. */
  phone: string;
  message: string;
}

export interface WhatsAppDeps extends Pick<Desktop, 'showInFolder' | 'openLink'> {
  /** The folder for files to be sent. */
  dir: string;
  now(): Date;
}

export function createWhatsApp({ dir, now, showInFolder, openLink }: WhatsAppDeps) {
  return async ({ pdf, fileName, phone, message }: WhatsAppSend): Promise<void> => {
    if (whatsappNumber(phone) !== phone) throw notANumber();
    const chat = chatUrl(phone, message);
    await showInFolder(clearOldFilesAndWrite(dir, fileName, pdf, now()));
    await openLink(chat);
  };
}

const CHAT_HOST = 'wa.me';

/**
 * The maximum number of characters in a message. Longer messages are cut off, because the message becomes part of a web address.
 */
const MOST_MESSAGE_CHARS = 2000;

const notANumber = () => new DomainError('INVALID_PHONE', 'Not a WhatsApp number.');

/**
 * Returns the link to a WhatsApp chat with this number. Throws if the link would lead anywhere else, for example because the
 * number is invalid.
 */
export function chatUrl(phone: string, message: string): string {
  // The text may contain half an emoji (a lone surrogate), for example because `slice` has cut an emoji in two.
  // `encodeURIComponent` would throw, so `toWellFormed` replaces such halves.
  const text = encodeURIComponent(message.slice(0, MOST_MESSAGE_CHARS).toWellFormed());
  const url = `https://${CHAT_HOST}/${phone}?text=${text}`;
  const { protocol, host, pathname } = URL.parse(url) ?? {};
  if (protocol !== 'https:' || host !== CHAT_HOST || pathname !== `/${phone}`) throw notANumber();
  return url;
}

export interface SentDocument {
  /** The lab's name, missing until the report setup has arrived. */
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
