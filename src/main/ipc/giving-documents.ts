// Prints, saves or sends a document, and stores that the patient has it. If the application can't know whether the document was
// printed or sent, the user must confirm it first.
import { AccessError } from '@orvane/application';
import type { PrintedDocument, Saved, SentDocument } from '@orvane/requests';
import type { DocumentContext, MadeDocument } from './made-documents.ts';

export async function printed(
  { core, ctx, output, confirmations, leaving }: DocumentContext,
  made: MadeDocument,
): Promise<PrintedDocument> {
  const outcome = await output.print(made.pdf, made.title, leaving);
  if (outcome === 'printed') await core.documents.handOver(ctx, { ...made.given, how: 'printed' });
  if (outcome === 'printed' || outcome === 'cancelled') return { outcome };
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
