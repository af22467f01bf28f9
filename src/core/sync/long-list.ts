import { deflateRawSync, inflateRawSync } from 'node:zlib';
import { BreakTimer } from '../long-work.ts';

const QUOTE = 0x22;
const COMMA = 0x2c;
const BACKSLASH = 0x5c;
const OPEN_LIST = 0x5b;
const CLOSE_LIST = 0x5d;
const OPEN_RECORD = 0x7b;
const CLOSE_RECORD = 0x7d;

/** The parser looks for an array's name in this many characters before the array. */
const NAME_CHARS = 100;

/**
 * The maximum number of characters that `LongListParser` parses at once, because parsed JSON can take many times the memory of
 * its text.
 */
const MOST_CHARS = 8_000_000;

/** The maximum number of JSON values, including nested ones, that `LongListParser` parses at once. */
const MOST_VALUES = 1_000_000;

/**
 * A `LongList` compresses its items in blocks of about this many characters. Larger blocks compress better, but take longer to
 * parse.
 */
const BLOCK_CHARS = 256 * 1024;

/**
 * The maximum total size of a list's compressed items, in bytes. Half a year's data of a lab with 500 invoices a day takes 300
 * MB.
 */
const MOST_PACKED_BYTES = 1024 ** 3;

/**
 * A list for very many items. They are kept as compressed text, because parsed items take many times more memory. Each item is
 * validated when it is added, and parsed again when the list is iterated.
 */
export class LongList<Item> {
  readonly #read: (item: unknown) => Item;
  readonly #mostPackedBytes: number;
  readonly #blocks: Buffer[] = [];
  #packedBytes = 0;
  /** The JSON texts of the items that were added last. They are compressed once they fill a block. */
  #last: string[] = [];
  #lastChars = 0;
  #length = 0;

  constructor(read: (item: unknown) => Item, mostPackedBytes = MOST_PACKED_BYTES) {
    this.#read = read;
    this.#mostPackedBytes = mostPackedBytes;
  }

  /** Adds an item from its JSON text. Throws if the text isn't a valid item. */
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
 * Parses a JSON object with one long array, item by item, while its text arrives. A new computer downloads very much data from
 * the server. Parsing it in one step would block the back end for seconds.
 */
export class LongListParser<Item> {
  readonly items: LongList<Item>;
  readonly #name: string;
  #depth = 0;
  /** The number of JSON values since the previous list item ended. The parser throws an error if there are too many. */
  #values = 0;
  #inString = false;
  #escaped = false;
  /**
   * True while the parser is inside the one long array of the JSON object. A comma directly in this array (`#depth` 2) then ends
   * an item.
   */
  #inList = false;
  /**
   * The parser reads a JSON object that contains one long array. This is the text outside the array. It is kept in parts, because
   * joining them each time would copy all of the text again and again.
   */
  readonly #rest: string[] = [];
  #restChars = 0;
  /**
   * The parser reads a JSON object that contains one long array. These are the last characters that were read outside this array.
   * When an array begins, they contain its name, which shows whether it is the long one.
   */
  #restEnd = '';
  /** The text of the list item that is being read. */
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

  /**
   * Returns the parsed object. Its long array is empty, because the array's items are already in `items`. Throws an error if the
   * text was incomplete.
   */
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

/**
 * Reads a JSON response with one long array, whose key is `name`. Pauses regularly, so that the application's back end can do
 * other work.
 */
export async function readResponseWithLongList<Item>(
  answer: Response,
  name: string,
  read: (item: unknown) => Item,
): Promise<{ rest: unknown; items: LongList<Item> }> {
  const parser = new LongListParser(name, read);
  const breaks = new BreakTimer();
  for await (const text of answer.body?.pipeThrough(new TextDecoderStream()) ?? []) {
    parser.push(text);
    if (breaks.due) await breaks.take();
  }
  return { rest: parser.end(), items: parser.items };
}
