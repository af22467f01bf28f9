// Describes a request from the window to the back end: its channel, how the arguments become the payload, and the type of the
// response. Each request has a key in `REQUESTS`, such as `catalogSearchMaster`. Its handler in `src/main/ipc` has the same key.
// The request's `name` may differ from this key.

export interface Request<Name extends string, Args extends unknown[], Payload, Data> {
  readonly channel: string;
  /** The name of the `Bridge` function that the window calls to send this request. */
  readonly name: Name;
  payload(...args: Args): Payload;
  /** Never set. It only carries the type of the response. */
  readonly data?: Data;
}

/** A request whose response has no data. To define a request whose response has data, call `answers`. */
export interface Command<Name extends string, Args extends unknown[], Payload> extends Request<Name, Args, Payload, void> {
  /**
   * Sets the type of the response's data. Call this without arguments. If the compiler requires an argument, the type can't be
   * sent as JSON.
   */
  answers<Data>(...lost: Data extends AsJson<Data> ? [] : [never]): Request<Name, Args, Payload, Data>;
}

/**
 * The type of a value after it was sent as JSON. It is `never` for a Map, Set or Date, which JSON would change. Other such
 * values, such as a Uint8Array, aren't detected.
 */
type AsJson<Value> = Value extends ReadonlyMap<unknown, unknown> | ReadonlySet<unknown> | Date
  ? never
  : Value extends object
    ? { [Key in keyof Value]: AsJson<Value[Key]> }
    : Value;

type OperationOf<Channel extends string> = Channel extends `${string}:${infer Operation}` ? Operation : never;

/**
 * Defines a request, but doesn't send it. `name` is the name of the function that the window calls to send the request. By
 * default, it is the part of `channel` after the colon.
 */
export function request<Channel extends string, Args extends unknown[], Payload, Name extends string = OperationOf<Channel>>(
  channel: Channel,
  payload: (...args: Args) => Payload,
  name = channel.slice(channel.indexOf(':') + 1) as Name,
): Command<Name, Args, Payload> {
  const made = { channel, name, payload };
  return { ...made, answers: <Data>() => made as Request<Name, Args, Payload, Data> };
}

/** For requests without a payload. The back end expects `undefined`, not an empty object. */
export const withoutPayload = (): undefined => undefined;

/** For requests with one argument, which is sent unchanged as the payload. */
export const singleArgument = <Payload>(payload: Payload): Payload => payload;

/** A record to save. Without an id, a new record is created. */
export type NewOrSaved<Saved extends { id: string }> = Omit<Saved, 'id'> & { id?: string | undefined };
