import { describe, expect, it } from 'vitest';
import { evenMeasure } from '../text/even-measure.fixture.ts';
import { drawFrame, type PageFrame, patientBlock } from './frame.ts';
import { DEFAULT_PAGE_GEOMETRY, geometryForLetterhead } from './geometry.ts';
import type { PageBox } from './marks.ts';
import { drawFooter, drawHeader, type PlainLetterhead } from './plain-letterhead.ts';

const textsOf = (boxes: readonly PageBox[]) => boxes.flatMap(box => (box.kind === 'text' ? [box.text] : []));

const words = {
  labName: 'City Lab',
  addressLines: ['1 Main Road', '', 'Kochi'],
  phone: '0484 1',
  email: 'a@b.example',
  registrationNumber: 'KL-1',
  footerText: 'Thank you',
};
const letterhead: PlainLetterhead = { letterhead: words, hasLogo: true, headerAssetId: null, footerAssetId: null };

describe('the plain letterhead', () => {
  it('prints the lab’s words beside its logo, over a rule', () => {
    const header = drawHeader(letterhead, evenMeasure);
    expect(textsOf(header)).toEqual(['City Lab', '1 Main Road', 'Kochi', 'Phone: 0484 1 Email: a@b.example', 'Reg. No: KL-1']);
    expect(header[0]).toEqual({ kind: 'image', x: 36, y: 36, width: 64, height: 64, assetId: 'letterhead-logo' });
    expect(header.at(-1)).toEqual({ kind: 'rule', x: 36, y: 132, width: 523.28 });
  });

  it('leaves out details that the lab keeps back', () => {
    const kept = { ...words, addressLines: [], phone: '', registrationNumber: '' };
    expect(textsOf(drawHeader({ ...letterhead, letterhead: kept }, evenMeasure))).toEqual(['City Lab', 'Email: a@b.example']);
  });

  const six = ['Kayal Building', 'Second Floor,', 'MG Road', 'Near the Old Bus Stand', 'Ernakulam', 'Kochi 682011'];
  it.each([
    ['runs on', 'City Lab', six, ['Kayal Building, Second Floor, MG Road, Near the Old Bus Stand, Ernakulam, Kochi 682011']],
    [
      'runs on under a name of two lines',
      'City Lab of Diagnostics and Research, Ernakulam South Branch',
      six.slice(0, 5),
      ['Kayal Building, Second Floor, MG Road, Near the Old Bus Stand, Ernakulam'],
    ],
    [
      'is cut under a name of three',
      'One long name of a lab '.repeat(7),
      [...six, ...six],
      ['Kayal Building, Second Floor, MG Road, Near the Old Bus Stand, Ernakulam, Kochi 682011, Kayal…'],
    ],
    [
      'runs on under the longest name, which is set smaller',
      'One long name of a lab '.repeat(9).slice(0, 200),
      six,
      ['Kayal Building, Second Floor, MG Road, Near the Old Bus Stand, Ernakulam, Kochi 682011'],
    ],
  ])('keeps the lab’s phone and number: an address without room %s', (_, labName, addressLines, address) => {
    const header = drawHeader({ ...letterhead, letterhead: { ...words, labName, addressLines } }, evenMeasure);
    const details = header.flatMap(box => (box.kind === 'text' && box.size === 8 ? [box.text] : []));
    expect(details).toEqual([...address, 'Phone: 0484 1 Email: a@b.example', 'Reg. No: KL-1']);
    const bottoms = header.flatMap(box => (box.kind === 'text' ? [box.y + evenMeasure.lineHeight(box.font, box.size)] : []));
    expect(Math.max(...bottoms)).toBeLessThanOrEqual(130);
  });

  it('gives way to pictures of a header and a footer', () => {
    const pictured = { ...letterhead, headerAssetId: 'top', footerAssetId: 'foot' };
    expect(drawHeader(pictured, evenMeasure)).toEqual([
      { kind: 'image', x: 36, y: 36, width: 523.28, height: 96, assetId: 'top' },
    ]);
    expect(drawFooter(pictured, evenMeasure)).toMatchObject([{ kind: 'image', y: 765.89, height: 40, assetId: 'foot' }]);
  });

  it('is nothing where there are no words', () => {
    const wordless = { ...letterhead, letterhead: null };
    expect([...drawHeader(wordless, evenMeasure), ...drawFooter(wordless, evenMeasure)]).toEqual([]);
    expect(drawFooter({ ...letterhead, letterhead: { ...words, footerText: ' \n ' } }, evenMeasure)).toEqual([]);
  });
});

it('cuts a patient’s long name to its line, and shows a label without a value', () => {
  const block = patientBlock(
    [
      ['Name', 'A name much longer than the room that it has on the page', '', 'never shown'],
      ['Phone', '', 'Lab No', 'R1'],
    ],
    evenMeasure,
    DEFAULT_PAGE_GEOMETRY,
  );
  expect(textsOf(block)).toEqual(['Name', ':', 'A name much longer than the room that it…', 'Phone', ':', 'Lab No', ':', 'R1']);
});

it('keeps a designed letterhead’s body within the page’s margins', () => {
  expect(geometryForLetterhead(28.35, 841.89)).toMatchObject({ patientTop: 42, footerTop: 805.89, pageLineTop: 789.89 });
  expect(geometryForLetterhead(132, 765.89)).toEqual(DEFAULT_PAGE_GEOMETRY);
});

describe('a page’s frame', () => {
  const frame: PageFrame = {
    letterhead,
    letterheadSpace: 'print',
    patientRows: [],
    columns: [{ label: 'Test', x: 36, width: 190, align: 'left' }],
    status: 'Partial report',
    geometry: DEFAULT_PAGE_GEOMETRY,
  };
  const framed = (more: Partial<PageFrame>) => textsOf(drawFrame({ ...frame, ...more }, 2, 3, evenMeasure));

  it.each<[string, Partial<PageFrame>, string[]]>([
    ['on paper that has a letterhead', { letterheadSpace: 'blank' }, ['Test', 'Partial report', 'Page 2 of 3']],
    ['without a status', { letterheadSpace: 'blank', status: undefined }, ['Test', 'Page 2 of 3']],
    [
      'under a design that counts the pages itself',
      { printedLetterhead: { boxes: () => [], printsPageNumber: true } },
      ['Test', 'Partial report'],
    ],
    [
      'under a design that does not',
      { printedLetterhead: { boxes: () => [], printsPageNumber: false } },
      ['Test', 'Partial report', 'Page 2 of 3'],
    ],
  ])('%s', (_, more, texts) => {
    expect(framed(more)).toEqual(texts);
  });

  it('stands between the plain letterhead’s header and footer', () => {
    const texts = framed({});
    expect([texts.at(0), texts.at(-1)]).toEqual(['City Lab', 'Thank you']);
  });
});
