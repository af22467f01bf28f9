/** Every request that the window may make, with the name that it carries on the way to the back end. */
export const IPC = {
  startup: 'computers:startup',
} as const;

export type Channel = (typeof IPC)[keyof typeof IPC];

/** What the back end answers to every request; a refusal says nothing but its code. */
export type Answer<Data = unknown> = { ok: true; data?: Data } | { ok: false; code: string };
