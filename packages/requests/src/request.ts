// One request of the window, written as one line in its area's table: its channel, how the bridge function's arguments become
// the payload, and what is answered. The back end's half, with checks and rights, stands under the same key in src/main/ipc.

export interface Request<Name extends string, Args extends unknown[], Payload, Data> {
  readonly channel: string;
  /** The bridge function's name. */
  readonly name: Name;
  payload(...args: Args): Payload;
  /** Never set: it carries the answer's type. */
  readonly data?: Data;
}

/** A request that answers nothing until `answers` says what it does. */
export interface Command<Name extends string, Args extends unknown[], Payload> extends Request<Name, Args, Payload, void> {
  /** Takes no argument; one is asked for, and can't be given, where the answer wouldn't survive its way as JSON. */
  answers<Data>(...lost: Data extends AsJson<Data> ? [] : [never]): Request<Name, Args, Payload, Data>;
}

/** What is left of a value sent as JSON. */
type AsJson<Value> = Value extends ReadonlyMap<unknown, unknown> | ReadonlySet<unknown> | Date
  ? never
  : Value extends object
    ? { [Key in keyof Value]: AsJson<Value[Key]> }
    : Value;

type OperationOf<Channel extends string> = Channel extends `${string}:${infer Operation}` ? Operation : never;

/** The function is named after the channel's operation, except where a name is given. */
export function request<Channel extends string, Args extends unknown[], Payload, Name extends string = OperationOf<Channel>>(
  channel: Channel,
  payload: (...args: Args) => Payload,
  name = channel.slice(channel.indexOf(':') + 1) as Name,
): Command<Name, Args, Payload> {
  const made = { channel, name, payload };
  return { ...made, answers: <Data>() => made as Request<Name, Args, Payload, Data> };
}

/** Sends no payload at all, which is not the same as an empty record. */
export const nothing = (): undefined => undefined;

/** Sends the one record that the function is given. */
export const itself = <Payload>(payload: Payload): Payload => payload;

/** A record that is saved anew when it has no id yet. */
export type NewOrSaved<Saved extends { id: string }> = Omit<Saved, 'id'> & { id?: string | undefined };
