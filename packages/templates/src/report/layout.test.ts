/*
 * Builds report models from small made-up tests, lays them out with `layoutReport`, and checks the
 * text, position and page of the resulting boxes. The `layout` helper joins the two steps, and
 * `evenMeasure` supplies the text widths and line heights, so the expected breaks don't depend on
 * a real font. The numbers of parameters in the cases are chosen to fill a page of the default
 * geometry to just below or just above its limit. A change to a row height, a gap or the page's
 * measures therefore moves the breaks, and those numbers have to be chosen again.
 */
import type { LetterheadDesign, ReportSetup } from '@orvane/contracts';
import { describe, expect, it, test } from 'vitest';
import type { LaidOutPage, PageBox, TextBox } from '../page/index.ts';
import { evenMeasure } from '../text/even-measure.fixture.ts';
import { type LayoutOptions, layoutReport } from './layout.ts';
import { buildReportModel, type ReportInput, type ReportTestInput } from './model.ts';
import { copiedTest, item, param, patientInvoiceReportSignatory, range, released, SAMPLE_REPORT } from './sample.ts';

/**
 * Without a letterhead or pictures, `drawHeader` and `drawFooter` give no boxes for this setup, so
 * the texts that a case finds belong to the report itself.
 */
const setup: ReportSetup = {
  revision: '1',
  approvalMode: 'manual',
  letterhead: null,
  headerAssetId: null,
  footerAssetId: null,
  departments: [],
};
const signer = patientInvoiceReportSignatory('Dr Signer');

/**
 * `more` is spread last, so a case can replace any input of the model, even the tests. Fields that
 * neither it nor `printing` sets, such as the patient and the invoice, come from the sample
 * report.
 */
const layout = (
  tests: readonly ReportTestInput[],
  more: Partial<ReportInput> = {},
  options: LayoutOptions = { letterheadSpace: 'print' },
): LaidOutPage[] => {
  const printing = { setup, printedAt: '2026-11-08T12:00:00Z', timeZone: 'Asia/Kolkata', include: 'all' } as const;
  return layoutReport(buildReportModel({ ...SAMPLE_REPORT, tests, ...printing, ...more }), evenMeasure, options);
};

/**
 * The limits in `bodyOf` follow from the default geometry. The body begins at 132 + 6 + 70 + 24 =
 * 232. It ends at 841.89 - 76 - 16 - 56 - 6 = 687.89. Column headings lie above this range and
 * signatories below it. A page with a designed letterhead has other limits, so `bodyOf` doesn't
 * suit it.
 */
const isText = (box: PageBox): box is TextBox => box.kind === 'text';
/** The texts in a page's body, between the column headings and the signatories. */
const bodyOf = ({ boxes }: LaidOutPage) =>
  boxes
    .filter(isText)
    .filter(({ y }) => y >= 232 && y < 687.89)
    .map(({ text }) => text);
/**
 * The value is the second text after its label in drawing order, because one other text is drawn
 * between them. The label must be on the page.
 */
const printedBeside = ({ boxes }: LaidOutPage, label: string) => {
  const texts = boxes.filter(isText).map(({ text }) => text);
  return texts[texts.indexOf(label) + 2];
};

/** A test with the given number of parameters, each of which takes one row. */
function testOf(code: string, parameters: number, more: Partial<ReportTestInput> = {}): ReportTestInput {
  // Codes count from 0 and printed names from 1, so `testOf('A', 2)` has the codes A0 and A1 and
  // prints "A 1" and "A 2". No results are given, so the names are the texts to look for in the
  // rows.
  const all = Array.from({ length: parameters }, (_, index) => param(`${code}${index}`, `${code} ${index + 1}`));
  return item(copiedTest(code, `Test ${code}`, 'BIO', all), released({}, [signer]), more);
}

describe('a test', () => {
  it('with one parameter is printed in one row, under the name of the test', () => {
    const content = copiedTest('FBS', 'Glucose, fasting', 'BIO', [
      param('X', 'Value', { unit: 'mg/dL', referenceText: '70 - 110', method: 'GOD-POD' }),
    ]);
    // The parameter's own name, "Value", is missing from the expected texts, because the name of
    // the test takes its place. The remark is given with spaces around it and printed without
    // them.
    const [page] = layout([item(content, released({ X: '96' }, [], { remark: ' Repeat. ' }))]);
    expect(page && bodyOf(page)).toEqual([
      'Biochemistry',
      'Glucose, fasting',
      '96',
      'mg/dL',
      '70 - 110',
      'Method: GOD-POD',
      'Remark: Repeat.',
      'End of Report',
    ]);
  });

  it('with several parameters has an underlined heading', () => {
    const [page] = layout([testOf('A', 2)]);
    const heading = page?.boxes.filter(isText).find(({ text }) => text === 'Test A');
    // The rule touches the bottom of the heading's line and is as wide as the heading's text, not
    // as wide as the column.
    expect(page?.boxes).toContainEqual({
      kind: 'rule',
      x: 36,
      y: (heading?.y ?? 0) + evenMeasure.lineHeight('bold', 9),
      width: evenMeasure.textWidth('Test A', 'bold', 9),
    });
  });

  // The last number of each case is the width in points that the result may fill. A result spreads
  // over the columns to its right if the parameter leaves them empty. A reference that holds for a
  // condition alone still counts as a reference, so the third case gives the same 152 points as
  // the second.
  it.each([
    ['up to its unit', { unit: 'mg' }, 76],
    ['up to the reference if it has no unit', { referenceText: 'Not seen' }, 152],
    ['up to a reference for pregnancy only', { rules: range(1, 2).map(rule => ({ ...rule, condition: 'Pregnancy' })) }, 152],
    ['up to the right margin if it has neither', {}, 327],
  ])('prints a result %s', (_, more, width) => {
    const content = copiedTest('T', 'Test', 'BIO', [param('T', 'Test', { resultType: 'text', ...more })]);
    const pages = layout([item(content, released({ T: 'x'.repeat(100) }, []))]);
    // The result is one word of 100 letters, so it can be broken at nothing but the width. The
    // first piece then shows how many whole letters fit, which is why the expected length is
    // rounded down.
    const [line] = pages.flatMap(bodyOf).filter(text => text.startsWith('xx'));
    expect(line).toHaveLength(Math.floor(width / evenMeasure.textWidth('x', 'bold', 9)));
  });

  // The numbers are the parameters of the test above, the parameters of the tested test, the
  // pages, the gap below a note and the indent of a note. Indenting cuts the gap from 6 to 2
  // points. The third case shows that 17 indented parameters with the end line fill two pages by
  // themselves. In the last case, moving the test whole below "Test A" would thus take three
  // pages, so it is split and keeps the wide gap.
  it.each([
    ['leaves a gap between small print and the next parameter', 0, 10, 1, 6, 0],
    ['indents its small print if that saves a page', 0, 16, 1, 2, 8],
    ['indents its small print if the test then stays on one page', 0, 17, 2, 2, 8],
    ['is split between two pages if the report would otherwise get longer', 3, 17, 2, 6, 0],
  ])('%s', (_, parametersAbove, parameters, pageCount, gap, indent) => {
    const all = Array.from({ length: parameters }, (_, index) =>
      param(`P${index}`, `P ${index}`, { fixedNote: `Note ${index}` }),
    );
    const above = parametersAbove > 0 ? [testOf('A', parametersAbove)] : [];
    const pages = layout([...above, item(copiedTest('T', 'Test', 'BIO', all), released({}, [signer], { remark: 'Seen.' }))]);
    expect(pages).toHaveLength(pageCount);
    // Looks at the first page alone, so "P 0", "Note 0" and "P 1" must all be printed there.
    // `expect.fail` throws, which also spares the callers a check for undefined.
    const boxOf = (text: string) => pages[0]?.boxes.filter(isText).find(box => box.text === text) ?? expect.fail();
    const note = boxOf('Note 0');
    // Measures from the bottom of the note's line to the top of the next parameter. The sums
    // contain fractions, hence the comparison with a tolerance.
    expect(boxOf('P 1').y - (note.y + evenMeasure.lineHeight(note.font, note.size))).toBeCloseTo(gap);
    expect(note.x - boxOf('P 0').x).toBe(indent);
  });

  it('that does not fit on the page moves to the next page as a whole', () => {
    const pages = layout([testOf('A', 20), testOf('B', 12)]).map(bodyOf);
    expect(pages.map(([heading, name]) => [heading, name])).toEqual([
      ['Biochemistry', 'Test A'],
      ['Biochemistry (continued)', 'Test B'],
    ]);
    // The 15 texts are the department's heading, the test's heading, 12 parameters and the end
    // line. Fewer would mean that a part of Test B had stayed on the first page.
    expect(pages[1]).toHaveLength(15);
  });

  it('that is longer than a page starts on the current page, and all its parameters are printed', () => {
    const pages = layout([testOf('A', 3), testOf('B', 40)]).map(bodyOf);
    expect(pages[0]).toContain('Test B');
    // The space in the prefix matters: "B " matches the parameters, but neither "Biochemistry" nor
    // "Test B". Comparing the whole list also shows that no parameter is repeated or out of order
    // where the page breaks.
    const parameters = pages.flat().filter(text => text.startsWith('B '));
    expect(parameters).toEqual(Array.from({ length: 40 }, (_, index) => `B ${index + 1}`));
  });

  // "A 30" moves to the second page together with the remark, so that the remark has a value above
  // it. The heading of the department is repeated there, but the heading of Test A is not.
  it('that is longer than a page has its remark on the page of its last value, not alone above the next test', () => {
    const pages = layout([testOf('A', 30, { version: released({}, [signer], { remark: 'Seen.' }) }), testOf('B', 2)]).map(bodyOf);
    expect(pages[0]?.at(-1)).toBe('A 29');
    expect(pages[1]?.slice(0, 4)).toEqual(['Biochemistry (continued)', 'A 30', 'Remark: Seen.', 'Test B']);
  });

  it('with a note longer than a page is split between two lines of the note', () => {
    // 90 lines are more than one page can hold, and the line breaks in the note make each of them
    // a line of its own. The numbers in the lines reveal any that is lost or repeated at a page
    // break.
    const note = Array.from({ length: 90 }, (_, index) => `line ${index + 1}`).join('\n');
    const content = copiedTest('N', 'Noted', 'BIO', [param('N', 'Noted', { fixedNote: note })]);
    const pages = layout([testOf('A', 3), item(content, released({ N: '1' }, []))]).map(bodyOf);
    expect(pages.flat().filter(text => text.startsWith('line '))).toEqual(note.split('\n'));
    // More than five texts on each page rules out a page that holds little more than a heading.
    for (const page of pages) expect(page.length).toBeGreaterThan(5);
  });
});

describe('the sample report', () => {
  // The pages are laid out once while the cases are being collected, and both cases only read
  // them.
  const pages = layout(SAMPLE_REPORT.tests, { sample: true });

  it('starts a page with its own signatories for each department, and shows the status on every page', () => {
    const notable = ['Haematology', 'Biochemistry', 'Dr. Meera Varghese', 'Dr. Thomas Kurian', 'End of Report'];
    const texts = pages.map(({ boxes }) => boxes.filter(isText).map(({ text }) => text));
    // `notable` filters the texts but keeps their drawing order. A signatory comes last on each
    // page because `layoutReport` adds the signatories after the body. Headings are matched as
    // whole texts, so one with "(continued)" would be missing here.
    expect(texts.map(page => page.filter(text => notable.includes(text)))).toEqual([
      ['Haematology', 'Dr. Meera Varghese'],
      ['Biochemistry', 'End of Report', 'Dr. Thomas Kurian'],
    ]);
    for (const page of texts) expect(page).toContain('SAMPLE — not a patient report');
  });

  it('shows the patient, the invoice and the times', () => {
    const [page] = pages;
    const labels = ['Lab No', 'Day No', 'Age / Sex', 'Sampled On', 'Reported On'];
    expect(labels.map(label => page && printedBeside(page, label))).toEqual([
      'R1-081126-1432-007',
      'R1-007',
      '33 Years / Female',
      '08-Nov-2026 9:30 am',
      '08-Nov-2026 2:00 pm',
    ]);
  });
});

test('a page shows its earliest collection time, and only tests collected at another time show their own', () => {
  // The first two tests were collected at the same moment, written with different UTC offsets. The last test gets a page of its
  // own.
  const pages = layout([
    testOf('A', 1, { collectedAt: '2026-11-08T09:30:00+05:30' }),
    testOf('B', 1, { collectedAt: '2026-11-08T04:00:00Z' }),
    testOf('C', 1, { collectedAt: '2026-11-08T11:00:00+05:30' }),
    testOf('D', 1, { collectedAt: null }),
    testOf('E', 27, { collectedAt: '2026-11-08T12:00:00+05:30' }),
  ]);
  // On the first page, A and B share the earliest time, 9:30 am, and C alone was collected later,
  // so C prints its own time. D has no collection time and prints none. E has the second page to
  // itself, so its 12:00 pm becomes the time of that page and needs no line of its own.
  expect(pages.map(page => printedBeside(page, 'Sampled On'))).toEqual(['08-Nov-2026 9:30 am', '08-Nov-2026 12:00 pm']);
  expect(pages.map(page => bodyOf(page).filter(text => text.startsWith('Collected')))).toEqual([
    ['Collected 08-Nov-2026 11:00 am'],
    [],
  ]);
});

// A pending test replaces the usual end line with a list of what is missing, whether its stage is
// collected or waiting. The last case shows that a report with no tests still gets a page.
test.each<[string, ReportTestInput[], Partial<ReportInput>, string]>([
  ['a whole report', [testOf('A', 1)], {}, 'End of Report'],
  ['a copy of selected tests', [testOf('A', 1)], { selected: true }, 'End of selected tests'],
  ['a partial report', [testOf('A', 1), { ...testOf('B', 1), version: null, stage: 'collected' }], {}, 'Pending: Test B'],
  ['a report without any result', [{ ...testOf('B', 1), version: null, stage: 'waiting' }], {}, 'Pending: Test B'],
  ['a report without any test', [], {}, 'End of Report'],
])('%s ends with the right line', (_, tests, more, end) => {
  const pages = layout(tests, more);
  expect(pages).toHaveLength(1);
  expect(pages.map(page => bodyOf(page).at(-1))).toEqual([end]);
});

test('the end line moves up into the gaps above it if it would otherwise need a new page', () => {
  const pages = layout([testOf('A', 29, { version: released({}, [signer], { remark: 'Seen.' }) })]);
  expect(pages).toHaveLength(1);
  const topOf = (line: string) => pages[0]?.boxes.filter(isText).find(({ text }) => text === line)?.y ?? expect.fail();
  // The end line must start below the bottom of the remark, which is set in 7.5 points. It may use
  // up the gap between them, but must not overlap the text.
  expect(topOf('End of Report')).toBeGreaterThan(topOf('Remark: Seen.') + evenMeasure.lineHeight('regular', 7.5));
});

test('if the end line needs a new page, the signatories are printed on that page too', () => {
  // The 30 parameters leave no room for the end line.
  const pages = layout([testOf('A', 30)]);
  // The end line belongs to no test, but its page still has a department. That department supplies
  // both the repeated heading and the signatories.
  expect(pages.map(bodyOf)[1]).toEqual(['Biochemistry (continued)', 'End of Report']);
  expect(pages[1]?.boxes).toContainEqual(expect.objectContaining({ text: 'Dr Signer' }));
});

test('all pending tests are listed, even if they need more than one page', () => {
  // The names have no spaces, so each stays a single run of characters for the pattern below when
  // the lines of all pages are joined with spaces. The number in each name shows that none is
  // lost, repeated or out of order.
  const waiting = Array.from({ length: 200 }, (_, index) => `Waiting-${index + 1}-for-a-sample`);
  const pages = layout([
    testOf('A', 3),
    ...waiting.map(name => ({ ...testOf('W', 1), content: copiedTest('W', name, 'BIO', []), version: null })),
  ]);
  const names = pages
    .flatMap(bodyOf)
    .join(' ')
    .match(/Waiting-\S+sample/g);
  expect(names).toEqual(waiting);
});

// The content ends at 559.28, and a name keeps 4 points free on each side of its column. One
// signatory has a column of 162 + 8 = 170 points, which starts at 559.28 - 170 = 389.28. Six share
// the full content width of 523.28, about 87.21 points each, so the first name starts at 36 + 4 =
// 40.
test.each([
  [1, 389.28 + 4, 162],
  [6, 40, 523.28 / 6 - 8],
])('%i signatories are printed side by side at the right', (count, firstX, width) => {
  const signers = Array.from({ length: count }, (_, index) => patientInvoiceReportSignatory(`Dr ${index}`));
  const content = copiedTest('A', 'A', 'BIO', []);
  const [page] = layout([item(content, released({}, signers))]);
  const names = page?.boxes.filter(isText).filter(({ text }) => /^Dr \d$/.test(text)) ?? [];
  expect(names).toHaveLength(count);
  expect(names[0]).toMatchObject({ x: expect.closeTo(firstX), width: expect.closeTo(width) });
  // 555.28 is the right margin less the 4 points beside the name, so the last column ends at the
  // margin whatever the number of signatories.
  expect((names.at(-1)?.x ?? 0) + width).toBeCloseTo(555.28);
});

test('with a designed letterhead, the body stays in the area that the design allows, even on preprinted paper', () => {
  const design: LetterheadDesign = {
    headerHeight: 200,
    footerHeight: 100,
    preprinted: false,
    background: {
      colours: { set: 'teal', strong: '#0b6b6b', soft: '#e3f1f0', paper: '#f6fbfa' },
      page: 'tint',
      watermarkPercent: 0,
      shape: 'none',
      depth: 0,
      tone: 'soft',
      pattern: 'none',
      repeatAtFooter: false,
    },
    elements: [],
  };
  const letterhead = { design, lab: null, measure: { textWidth: () => 1 } };
  // `marks` is the number of letterhead boxes. With "blank" the design is not drawn, but its
  // geometry still applies, so the first text has the same top in both cases. With the plain
  // letterhead, the patient's area would already begin at 132 + 6 = 138.
  for (const [letterheadSpace, marks] of [
    ['print', 1],
    ['blank', 0],
  ] as const) {
    const [page] = layout([testOf('A', 1)], {}, { letterheadSpace, letterhead });
    expect(page?.letterhead).toHaveLength(marks);
    expect(page?.boxes.filter(isText)[0]).toMatchObject({ text: 'Name', y: 208 });
  }
});
