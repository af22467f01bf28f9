/** The back end's response to any request. A refusal contains only a code. */
export type Answer<Data = unknown> = { ok: true; data?: Data } | { ok: false; code: string };
