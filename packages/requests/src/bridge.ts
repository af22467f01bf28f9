import type { REQUESTS, Request } from './requests.ts';

type Requests = typeof REQUESTS;

/**
 * The window calls these functions to send requests to the back end. If a request fails, the error's message is an error code.
 */
export type Bridge = {
  [Key in keyof Requests as Requests[Key]['name']]: Requests[Key] extends Request<string, infer Args, unknown, infer Data>
    ? (...args: Args) => Promise<Data>
    : never;
};
