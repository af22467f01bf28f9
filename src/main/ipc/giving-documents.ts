// Gives a document to the patient, on paper, as a file or in a chat, and records that they have it: at once where the
// application knows that it went, else once the person says so.
import type { PrintedDocument, Saved, SentDocument } from '../../shared/index.ts';
import type { Desk, MadeDocument } from './made-documents.ts';

export async function printed({ core, ctx, output, confirmations }: Desk, made: MadeDocument): Promise<PrintedDocument> {
  const outcome = await output.print(made.pdf, made.title);
  if (outcome === 'printed') await core.documents.handOver(ctx, { ...made.given, how: 'printed' });
  if (outcome !== 'opened') return { outcome };
  return { outcome, opened: { confirmId: confirmations.remember('printed', made.given, ctx.actorId) } };
}

export async function saved({ core, ctx, output }: Desk, made: MadeDocument): Promise<Saved> {
  const isSaved = await output.save(made.pdf, made.fileName);
  if (isSaved) await core.documents.handOver(ctx, { ...made.given, how: 'digital' });
  return { saved: isSaved };
}

export async function sent({ ctx, output, confirmations }: Desk, made: MadeDocument, phone: string): Promise<SentDocument> {
  const { pdf, fileName, message, given } = made;
  await output.whatsapp({ pdf, fileName, phone, message });
  return { confirmId: confirmations.remember('whatsapp', { ...given, phone }, ctx.actorId), phone };
}
