// Reads the XML of workbooks (XLSX files), and escapes texts that are written into it.
import { BreakTimer } from '../../core/long-work.ts';

const NOT_ALLOWED = /[^\t\n\r\u0020-\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/gu;
const ENTITIES = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&apos;' } as const;
const SIGNS = new Map<string, string>(Object.entries(ENTITIES).map(([sign, entity]) => [entity, sign]));

/** Removes the characters that XML can't contain, not even as an entity. */
export const removeInvalidXmlCharacters = (text: string): string => text.replace(NOT_ALLOWED, '');

export const escapeXml = (text: string): string =>
  removeInvalidXmlCharacters(text).replace(/[&<>"']/g, sign => ENTITIES[sign as keyof typeof ENTITIES]);

/** Replaces XML entities, such as `&amp;`, by their characters. Entities that stand for no valid character stay unchanged. */
export function unescapeXml(text: string): string {
  if (!text.includes('&')) return text;
  return text.replace(/&(?:#(\d+)|#x([0-9a-f]+)|[a-z]+);/gi, (entity, decimal?: string, hexadecimal?: string) => {
    const code = decimal ? Number(decimal) : hexadecimal ? Number.parseInt(hexadecimal, 16) : undefined;
    if (code === undefined) return SIGNS.get(entity) ?? entity;
    return (code <= 0x10ffff && removeInvalidXmlCharacters(String.fromCodePoint(code))) || entity;
  });
}

/** `readXml` calls these methods in the order of the XML. Element names come without their namespace prefix. */
export interface XmlListener {
  open?(name: string, attributes: string): void;
  /** Also called for an element without an end tag, such as `<a/>`. */
  close?(name: string): void;
  text?(text: string): void;
}

/** The maximum number of characters in one text or tag of an XML file. A harmful file could otherwise fill the memory. */
const MAX_PIECE = 1024 * 1024;

/**
 * Reads XML from start to end, with pauses in which the back end can do other work. Throws if the XML ends inside a tag, but not
 * if end tags are missing.
 */
export async function readXml(xml: string, listener: XmlListener): Promise<void> {
  const breaks = new BreakTimer();
  let at = 0;
  const goPast = (mark: string) => {
    const end = xml.indexOf(mark, at);
    if (end < 0) throw new Error('The XML breaks off');
    at = end + mark.length;
    return end;
  };
  const piece = (from: number, to: number) => {
    if (to - from > MAX_PIECE) throw new Error('The XML holds more in one piece than anybody writes');
    return xml.slice(from, to);
  };
  for (let tag = xml.indexOf('<'); tag >= 0; tag = xml.indexOf('<', at)) {
    if (breaks.due) await breaks.take();
    if (tag > at) listener.text?.(unescapeXml(piece(at, tag)));
    at = tag + 1;
    switch (xml[at]) {
      case '/':
        listener.close?.(localName(piece(at + 1, goPast('>')).trimEnd()));
        break;
      case '?':
        goPast('?>');
        break;
      case '!':
        if (xml.startsWith('![CDATA[', at)) listener.text?.(piece(at + 8, goPast(']]>')));
        else goPast(xml.startsWith('!--', at) ? '-->' : '>');
        break;
      default: {
        const end = tagEnd(xml, at);
        const isEmpty = xml[end - 1] === '/';
        const content = piece(at, isEmpty ? end - 1 : end);
        const nameEnd = content.search(/\s/);
        const name = localName(nameEnd < 0 ? content : content.slice(0, nameEnd));
        at = end + 1;
        listener.open?.(name, nameEnd < 0 ? '' : content.slice(nameEnd));
        if (isEmpty) listener.close?.(name);
      }
    }
  }
}

export async function findFirstElementAttributes(
  xml: string,
  name: string,
  isRight: (attributes: string) => boolean = () => true,
): Promise<string | undefined> {
  let found: string | undefined;
  await readXml(xml, {
    open(element, attributes) {
      if (found === undefined && element === name && isRight(attributes)) found = attributes;
    },
  });
  return found;
}

/** Returns the value of an attribute. In the XML, its name may have a prefix. */
export function attributeOf(attributes: string, name: string): string | undefined {
  // Jumps from one quotation mark to the next, which is fast because the text is searched only once.
  for (let at = 0; ; ) {
    const start = at + attributes.slice(at).search(/["']/);
    const end = start < at ? -1 : attributes.indexOf(attributes.charAt(start), start + 1);
    if (end < 0) return undefined;
    const stated = localName(attributes.slice(at, start).replace('=', '').trim());
    if (stated === name) return unescapeXml(attributes.slice(start + 1, end));
    at = end + 1;
  }
}

const localName = (name: string): string => name.slice(name.indexOf(':') + 1);

/** Finds the ">" that ends a tag, ignoring those inside quotes. */
function tagEnd(xml: string, from: number): number {
  for (let at = from; at < xml.length; at++) {
    const sign = xml[at];
    if (sign === '>') return at;
    if (sign === '"' || sign === "'") {
      at = xml.indexOf(sign, at + 1);
      if (at < 0) break;
    }
  }
  throw new Error('The XML breaks off');
}
