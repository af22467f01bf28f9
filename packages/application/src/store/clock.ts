export interface Clock {
  now(): Date;
}

/** Creates ids that sort by their time of creation. */
export interface Ids {
  next(): string;
}
