// Reads the printed text from a PDF. It supports only the PDFs that this application creates.
import { inflateSync } from 'node:zlib';

export interface DrawnRun {
  text: string;
  x: number;
  /** The position of the baseline, measured from the top of the page. */
  y: number;
  /** The name inside the font file. */
  font: string;
  size: number;
}

const A4_HEIGHT = 841.89;
const TEXT = /1 0 0 1 (\S+) (\S+) Tm\n\/(F\d+) (\S+) Tf\n([\s\S]*?)ET/g;

/** Returns the pieces of text on each page. */
export function drawnText(pdf: Uint8Array): DrawnRun[][] {
  const file = Buffer.from(pdf).toString('latin1');
  const objects = new Map(
    Array.from(file.matchAll(/(?<=^|\n)(\d+) 0 obj\n([\s\S]*?)\nendobj/g), ([, id, body]) => [id, body ?? '']),
  );
  const referred = (body: string, name: string) => objects.get(new RegExp(`/${name} (\\d+) 0 R`).exec(body)?.[1] ?? '') ?? '';
  const streamOf = (body: string) => {
    const data = /stream\n([\s\S]*)\nendstream/.exec(body)?.[1] ?? '';
    return inflateSync(Buffer.from(data, 'latin1')).toString('latin1');
  };
  const lettersOf = (font: string) =>
    Array.from(streamOf(referred(font, 'ToUnicode')).matchAll(/\[(.*)\]/g), ([, codes = '']) =>
      Array.from(codes.matchAll(/<(.*?)>/g), ([, units = '']) =>
        String.fromCharCode(...units.split(' ').map(unit => Number.parseInt(unit, 16))),
      ),
    ).flat();

  const pages = [...objects.values()].filter(body => /\/Type \/Page\b(?!s)/.test(body));
  return pages.map(page => {
    const resources = referred(page, 'Resources');
    return Array.from(streamOf(referred(page, 'Contents')).matchAll(TEXT), ([, x, y, key = '', size, shown = '']) => {
      const font = referred(resources, key);
      const letters = lettersOf(font);
      const glyphs = Array.from(shown.matchAll(/<(.*?)>/g), ([, hex = '']) => hex.match(/.{4}/g) ?? []).flat();
      return {
        text: glyphs.map(glyph => letters[Number.parseInt(glyph, 16)]).join(''),
        x: Number(x),
        y: A4_HEIGHT - Number(y),
        font: /\+(\S+)/.exec(font)?.[1] ?? '',
        size: Number(size),
      };
    });
  });
}
