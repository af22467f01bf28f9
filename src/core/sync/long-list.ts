import { deflateRawSync, inflateRawSync } from 'node:zlib';
import { Breaks } from '../long-work.ts';

const QUOTE = 0x22;
const COMMA = 0x2c;
const BACKSLASH = 0x5c;
const OPEN_LIST = 0x5b;
const CLOSE_LIST = 0x5d;
const OPEN_RECORD = 0x7b;
const CLOSE_RECORD = 0x7d;

/** Holds the name of a list and what stands between it and the list. */
const NAME_CHARS = 100;

/** How long an item, and all beside the list, may get: each is parsed in one go, and most of all takes many times its text. */
const MOST_CHARS = 8_000_000;

/** How many values an item may hold, records and lists among them, and what stands beside the list as well. */
const MOST_VALUES = 1_000_000;

/** Long enough to pack well, and read anew in a few milliseconds. */
const BLOCK_CHARS = 256 * 1024;

/** How long the packed blocks may get together. Half a year of a lab with 500 invoices a day takes 300 MB. */
const MOST_PACKED_BYTES = 1024 ** 3;

/** A checked list, kept packed: its items are read anew for whoever goes through them, since read they take many times as much. */
export class LongList<Item> {
  readonly #read: (item: unknown) => Item;
  readonly #mostPackedBytes: number;
  readonly #blocks: Buffer[] = [];
  #packedBytes = 0;
  /** The texts of the last items, which are packed once they fill a block. */
  #last: string[] = [];
  #lastChars = 0;
  #length = 0;

  constructor(read: (item: unknown) => Item, mostPackedBytes = MOST_PACKED_BYTES) {
    this.#read = read;
    this.#mostPackedBytes = mostPackedBytes;
  }

  /** Fails where the text is no item. */
  add(text: string): void {
    this.#read(JSON.parse(text));
    this.#last.push(text);
    this.#lastChars += text.length;
    this.#length++;
    if (this.#lastChars >= BLOCK_CHARS) this.#pack();
  }

  get length(): number {
    return this.#length;
  }

  *[Symbol.iterator](): Generator<Item> {
    for (const block of this.#blocks) yield* this.#itemsOf(inflateRawSync(block).toString());
    yield* this.#itemsOf(listOf(this.#last));
  }

  #pack(): void {
    const block = deflateRawSync(listOf(this.#last), { level: 1 });
    this.#packedBytes += block.length;
    if (this.#packedBytes > this.#mostPackedBytes) throw new RangeError('The list is too long');
    this.#blocks.push(block);
    this.#last = [];
    this.#lastChars = 0;
  }

  *#itemsOf(texts: string): Generator<Item> {
    for (const item of JSON.parse(texts)) yield this.#read(item);
  }
}

const listOf = (texts: readonly string[]): string => `[${texts.join()}]`;

/**
 * Takes one long list out of a JSON record as its text arrives, item by item. Parsed in one go, the first copy of a lab
 * would keep the back end standing still for seconds.
 */
export class LongListParser<Item> {
  readonly items: LongList<Item>;
  readonly #name: string;
  #depth = 0;
  /** Since the last item ended. */
  #values = 0;
  #inString = false;
  #escaped = false;
  /** Inside the long list, whose items stand at depth 2. */
  #inList = false;
  /** The record's text without the list's items, in pieces: joined, all of it would be copied again for each list in it. */
  readonly #rest: string[] = [];
  #restChars = 0;
  /** The end of that text, where a list's name stands. */
  #restEnd = '';
  /** The text of the item under way. */
  #item = '';

  constructor(name: string, read: (item: unknown) => Item) {
    this.#name = name;
    this.items = new LongList(read);
  }

  push(text: string): void {
    let from = 0;
    for (let at = 0; at < text.length; at++) {
      const char = text.charCodeAt(at);
      if (this.#inString) {
        if (this.#escaped) this.#escaped = false;
        else if (char === BACKSLASH) this.#escaped = true;
        else if (char === QUOTE) this.#inString = false;
        continue;
      }
      if (char === QUOTE) {
        this.#inString = true;
      } else if (char === OPEN_LIST || char === OPEN_RECORD) {
        this.#depth++;
        this.#values++;
        if (this.#depth !== 2 || char !== OPEN_LIST || this.#inList) continue;
        this.#addToRest(text.slice(from, at + 1));
        from = at + 1;
        this.#inList = this.#startsList();
      } else if (char === CLOSE_LIST || char === CLOSE_RECORD) {
        this.#depth--;
        if (this.#depth !== 1 || !this.#inList) continue;
        const last = text.slice(from, at);
        if (this.items.length > 0 || (this.#item + last).trim() !== '') this.#endItem(last);
        from = at;
        this.#inList = false;
      } else if (char === COMMA) {
        this.#values++;
        if (this.#depth !== 2 || !this.#inList) continue;
        this.#endItem(text.slice(from, at));
        from = at + 1;
      }
    }
    if (this.#inList) this.#item += text.slice(from);
    else this.#addToRest(text.slice(from));
    this.#checkSize();
  }

  /** The record, its long list empty. Fails like `JSON.parse` when the text was not whole. */
  end(): unknown {
    return JSON.parse(this.#rest.join(''));
  }

  #addToRest(text: string): void {
    this.#rest.push(text);
    this.#restChars += text.length;
    this.#restEnd = (this.#restEnd + text.slice(-NAME_CHARS)).slice(-NAME_CHARS);
  }

  #startsList(): boolean {
    return new RegExp(`"${this.#name}"\\s*:\\s*\\[$`).test(this.#restEnd);
  }

  #endItem(text: string): void {
    this.#item += text;
    this.#checkSize();
    this.items.add(this.#item);
    this.#item = '';
    this.#values = 0;
  }

  #checkSize(): void {
    if (Math.max(this.#item.length, this.#restChars) > MOST_CHARS) throw new RangeError('A part of the record is too long');
    if (this.#values > MOST_VALUES) throw new RangeError('A part of the record holds too many values');
  }
}

/** Reads an answer that is a record with one long list. */
export async function readLongList<Item>(
  answer: Response,
  name: string,
  read: (item: unknown) => Item,
): Promise<{ rest: unknown; items: LongList<Item> }> {
  const parser = new LongListParser(name, read);
  const breaks = new Breaks();
  for await (const text of answer.body?.pipeThrough(new TextDecoderStream()) ?? []) {
    parser.push(text);
    if (breaks.due) await breaks.take();
  }
  return { rest: parser.end(), items: parser.items };
}
