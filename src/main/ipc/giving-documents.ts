// Prints, saves or sends a document, and stores that the patient has it. If the application can't know whether the document was
// printed or sent, the user must confirm it first.
import { AccessError } from '@orvane/application';
import type { PrintedDocument, PrintOutcome, Saved, SentDocument } from '@orvane/requests';
import type { DocumentContext, MadeDocument } from './made-documents.ts';

/** Prints nothing if the user has logged out or the application was locked, because the next user could see the document. */
export async function printUnlessUserLeft(
  { output, leaving }: DocumentContext,
  pdf: Uint8Array,
  title: string,
): Promise<PrintOutcome> {
  return leaving.aborted ? 'cancelled' : output.print(pdf, title);
}

export async function printed(documentContext: DocumentContext, made: MadeDocument): Promise<PrintedDocument> {
  const { core, ctx, confirmations } = documentContext;
  const outcome = await printUnlessUserLeft(documentContext, made.pdf, made.title);
  if (outcome === 'printed') await core.documents.handOver(ctx, { ...made.given, how: 'printed' });
  if (outcome !== 'opened') return { outcome };
  return { outcome, opened: { confirmId: confirmations.remember('printed', made.given, ctx.actorId) } };
}

export async function saved({ core, ctx, output, leaving }: DocumentContext, made: MadeDocument): Promise<Saved> {
  const isSaved = await output.save(made.pdf, made.fileName, leaving);
  if (isSaved) await core.documents.handOver(ctx, { ...made.given, how: 'digital' });
  return { saved: isSaved };
}

export async function sent(
  { ctx, output, confirmations, leaving }: DocumentContext,
  made: MadeDocument,
  phone: string,
): Promise<SentDocument> {
  if (leaving.aborted) throw new AccessError('NOT_LOGGED_IN');
  const { pdf, fileName, message, given } = made;
  await output.whatsapp({ pdf, fileName, phone, message });
  return { confirmId: confirmations.remember('whatsapp', { ...given, phone }, ctx.actorId), phone };
}
