export interface Clock {
  now(): Date;
}

/** Makes ids that sort by the time they were made. */
export interface Ids {
  next(): string;
}
