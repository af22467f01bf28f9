/*
 * Checks the boxes drawn around a page's body, from the plain letterhead and the patient block up
 * to the whole frame. The tests share one letterhead and change it only through spread copies, so
 * they don't depend on their order. Many compare just the texts, in the order in which they are
 * drawn, while others check exact positions in points.
 */
import { describe, expect, it } from 'vitest';
import { evenMeasure } from '../text/even-measure.fixture.ts';
import { drawFrame, type PageFrame, patientBlock } from './frame.ts';
import { DEFAULT_PAGE_GEOMETRY, geometryForLetterhead } from './geometry.ts';
import type { PageBox } from './marks.ts';
import { drawFooter, drawHeader, type PlainLetterhead } from './plain-letterhead.ts';

/**
 * Keeps the drawing order and skips images and rules, so an expected list also fixes which text
 * comes first.
 */
const textsOf = (boxes: readonly PageBox[]) => boxes.flatMap(box => (box.kind === 'text' ? [box.text] : []));

/**
 * The empty address line is deliberate: the header must skip it and leave no gap in the list of
 * texts.
 */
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
  it('shows the texts of the lab beside its logo, above a line', () => {
    const header = drawHeader(letterhead, evenMeasure);
    expect(textsOf(header)).toEqual(['City Lab', '1 Main Road', 'Kochi', 'Phone: 0484 1 Email: a@b.example', 'Reg. No: KL-1']);
    expect(header[0]).toEqual({ kind: 'image', x: 36, y: 36, width: 64, height: 64, assetId: 'letterhead-logo' });
    // The rule at 132 closes the header: a header picture also ends there, since it starts at 36
    // and is 96 high.
    expect(header.at(-1)).toEqual({ kind: 'rule', x: 36, y: 132, width: 523.28 });
  });

  it('leaves out details that the lab did not enter', () => {
    // Phone and email share one line, so without a phone the line must start directly with
    // "Email:".
    const kept = { ...words, addressLines: [], phone: '', registrationNumber: '' };
    expect(textsOf(drawHeader({ ...letterhead, letterhead: kept }, evenMeasure))).toEqual(['City Lab', 'Email: a@b.example']);
  });

  // "Second Floor," already ends with a comma, so joining the lines must not print a second one.
  const six = ['Kayal Building', 'Second Floor,', 'MG Road', 'Near the Old Bus Stand', 'Ernakulam', 'Kochi 682011'];
  // The longer the name, the less height is left for the address. The address lines are then
  // joined with commas, and cut with an ellipsis only if even that doesn't fit. The last name has
  // the full 200 characters and still leaves room for the whole address, because it is printed
  // smaller.
  it.each([
    ['runs on', 'City Lab', six, ['Kayal Building, Second Floor, MG Road, Near the Old Bus Stand, Ernakulam, Kochi 682011']],
    [
      'continues below a name of two lines',
      'City Lab of Diagnostics and Research, Ernakulam South Branch',
      six.slice(0, 5),
      ['Kayal Building, Second Floor, MG Road, Near the Old Bus Stand, Ernakulam'],
    ],
    [
      'is cut below a name of three lines',
      'One long name of a lab '.repeat(7),
      [...six, ...six],
      ['Kayal Building, Second Floor, MG Road, Near the Old Bus Stand, Ernakulam, Kochi 682011, Kayal…'],
    ],
    [
      'continues below the longest name, which is printed smaller',
      'One long name of a lab '.repeat(9).slice(0, 200),
      six,
      ['Kayal Building, Second Floor, MG Road, Near the Old Bus Stand, Ernakulam, Kochi 682011'],
    ],
  ])('always shows the phone and number of the lab: if there is no room, the address %s', (_, labName, addressLines, address) => {
    const header = drawHeader({ ...letterhead, letterhead: { ...words, labName, addressLines } }, evenMeasure);
    // Size 8 picks out the address, phone and registration lines and leaves out the lab's name,
    // which is printed in another size.
    const details = header.flatMap(box => (box.kind === 'text' && box.size === 8 ? [box.text] : []));
    expect(details).toEqual([...address, 'Phone: 0484 1 Email: a@b.example', 'Reg. No: KL-1']);
    const bottoms = header.flatMap(box => (box.kind === 'text' ? [box.y + evenMeasure.lineHeight(box.font, box.size)] : []));
    // The lowest text must end at least 2 points above the rule at 132.
    expect(Math.max(...bottoms)).toBeLessThanOrEqual(130);
  });

  it('is replaced by pictures of a header and a footer', () => {
    const pictured = { ...letterhead, headerAssetId: 'top', footerAssetId: 'foot' };
    expect(drawHeader(pictured, evenMeasure)).toEqual([
      { kind: 'image', x: 36, y: 36, width: 523.28, height: 96, assetId: 'top' },
    ]);
    // The picture's bottom is at 765.89 + 40 = 805.89, which is also the lowest footer top that
    // the geometry test below expects.
    expect(drawFooter(pictured, evenMeasure)).toMatchObject([{ kind: 'image', y: 765.89, height: 40, assetId: 'foot' }]);
  });

  it('is empty if there are no texts', () => {
    const wordless = { ...letterhead, letterhead: null };
    expect([...drawHeader(wordless, evenMeasure), ...drawFooter(wordless, evenMeasure)]).toEqual([]);
    // A footer text of only spaces and line breaks counts as empty, even though the string itself
    // is not.
    expect(drawFooter({ ...letterhead, letterhead: { ...words, footerText: ' \n ' } }, evenMeasure)).toEqual([]);
  });
});

// With this measure, 41 characters fit in a value's width. "Baby of Padmavathy Krishnankutty
// Nair," has 38, and "twin" would make it 43, so it wraps. A second line that is too long loses
// its start, so that "twin 2" stays readable.
it.each([
  ['in one line', 'Asha  Pillai', ['Asha Pillai']],
  ['in two lines', 'Baby of Padmavathy Krishnankutty Nair, twin 1', ['Baby of Padmavathy Krishnankutty Nair,', 'twin 1']],
  ['in two lines, without spaces', 'A'.repeat(50), ['A'.repeat(41), 'A'.repeat(9)]],
  [
    'without its middle if two lines are not enough',
    'Baby of Sree Padmanabhadasa Vanchipala Marthanda Varma Kulasekhara Perumal Thampuran, twin 2',
    ['Baby of Sree Padmanabhadasa Vanchipala', '…ma Kulasekhara Perumal Thampuran, twin 2'],
  ],
])('a patient’s name is printed %s, and the details below it move down', (_, name, lines) => {
  // Only three of the five rows are used, so the name may take a second line. The second row has
  // no right label, so its right value must not be drawn.
  const block = patientBlock(
    [
      ['Name', name, 'Lab No', 'R1'],
      ['Phone', '', '', 'never shown'],
      ['Doctor', 'Dr. of a name much longer than the room that it has', '', ''],
    ],
    evenMeasure,
    DEFAULT_PAGE_GEOMETRY,
  );
  // The first row's text starts at 140, which is the default `patientTop` plus 2, so the tops
  // count from there. Colons are left out because they repeat and would overwrite each other as
  // keys of the map.
  const tops = new Map(block.flatMap(box => (box.kind === 'text' && box.text !== ':' ? [[box.text, box.y - 140]] : [])));
  const below = 13 * lines.length;
  // Only the left half moves down: "Lab No" and its value stay at 0 even if the name takes two
  // lines.
  expect([...tops]).toEqual([
    ['Name', 0],
    ...lines.map((line, index) => [line, 13 * index]),
    ['Lab No', 0],
    ['R1', 0],
    ['Phone', below],
    ['Doctor', below + 13],
    ['Dr. of a name much longer than the room…', below + 13],
  ]);
});

it('a long patient name is cut if the left half has no free row', () => {
  // The fifth row has a left label, so a second name line would push it out of the block. The name
  // is cut to 40 letters and an ellipsis instead, and the next text is already the second row's
  // label.
  const block = patientBlock(Array(5).fill(['Name', 'A'.repeat(50), '', '']), evenMeasure, DEFAULT_PAGE_GEOMETRY);
  expect(textsOf(block).slice(0, 4)).toEqual(['Name', ':', `${'A'.repeat(40)}…`, 'Name']);
});

it('the body under a designed letterhead stays within the page margins', () => {
  // A header that ends at 28.35 lies inside the 36 point margin, so the patient block starts at 36
  // + 6 = 42. The footer is likewise held at 841.89 - 36 = 805.89.
  expect(geometryForLetterhead(28.35, 841.89)).toMatchObject({ patientTop: 42, footerTop: 805.89, pageLineTop: 789.89 });
  // These are the edges of the plain letterhead, so a design with the same edges must give the
  // same page.
  expect(geometryForLetterhead(132, 765.89)).toEqual(DEFAULT_PAGE_GEOMETRY);
});

describe('the frame of a page', () => {
  // There are no patient rows, so the expected texts come only from the letterhead, the column
  // heading, the status and the page number.
  const frame: PageFrame = {
    letterhead,
    letterheadSpace: 'print',
    patientRows: [],
    columns: [{ label: 'Test', x: 36, width: 190, align: 'left' }],
    status: 'Partial report',
    geometry: DEFAULT_PAGE_GEOMETRY,
  };
  const framed = (more: Partial<PageFrame>) => textsOf(drawFrame({ ...frame, ...more }, 2, 3, evenMeasure));

  // The last two cases keep the space at "print", yet the plain header and footer must disappear,
  // since a designed letterhead replaces them. `drawFrame` reads only `printsPageNumber`; the
  // letterhead's own boxes are added by `layOutPage`.
  it.each<[string, Partial<PageFrame>, string[]]>([
    [
      'leaves out the plain letterhead on preprinted paper',
      { letterheadSpace: 'blank' },
      ['Test', 'Partial report', 'Page 2 of 3'],
    ],
    ['has no status if none is given', { letterheadSpace: 'blank', status: undefined }, ['Test', 'Page 2 of 3']],
    [
      'leaves out the page number if the letterhead shows it',
      { printedLetterhead: { boxes: () => [], printsPageNumber: true } },
      ['Test', 'Partial report'],
    ],
    [
      'shows the page number if the letterhead does not',
      { printedLetterhead: { boxes: () => [], printsPageNumber: false } },
      ['Test', 'Partial report', 'Page 2 of 3'],
    ],
  ])('%s', (_, more, texts) => {
    expect(framed(more)).toEqual(texts);
  });

  it('lies between the header and footer of the plain letterhead', () => {
    const texts = framed({});
    // The logo is drawn before the lab's name but has no text, so the name comes first here.
    expect([texts.at(0), texts.at(-1)]).toEqual(['City Lab', 'Thank you']);
  });
});
