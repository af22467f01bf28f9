import type { Answer } from '@orvane/requests';
import type { Desktop, WindowRequest } from '../../shell/index.ts';

/** Answers one channel. It never fails: every refusal is an answer with a code. */
export type Handler = (payload: unknown) => Promise<Answer>;
export type HandlerTable = Readonly<Record<string, Handler>>;

/** Only the window's own page is heard; whoever else sends a request is turned away before its payload is read. */
export function registerIpcHandlers(
  desktop: Pick<Desktop, 'onRequest'>,
  handlers: HandlerTable,
  isTrusted: (sender: WindowRequest['sender']) => boolean,
): void {
  desktop.onRequest(async ({ channel, payload, sender }) => {
    if (!isTrusted(sender)) return refuse('FORBIDDEN');
    const handler = typeof channel === 'string' && Object.hasOwn(handlers, channel) ? handlers[channel] : undefined;
    return handler ? handler(payload) : refuse('INVALID_REQUEST');
  });
}

export const refuse = (code: string): Answer<never> => ({ ok: false, code });
