/*
 * Checks the functions that edit a design: ids and places of new elements, heights after a change,
 * copies, and edits without effect. The designs derive from the 'band' template, so expected
 * positions depend on its header and footer heights. `withIds` and `holding` replace its elements,
 * which gives a test full control over ids and layers.
 */
import { type LetterheadDesign, type LetterheadElement, letterheadDesignSchema } from '@orvane/contracts';
import { letterheadTemplate, PAGE_HEIGHT, PX } from '@orvane/templates';
import { describe, expect, it, test } from 'vitest';
import {
  addElement,
  centreOnPage,
  duplicateElement,
  moveLayer,
  type NewElementKind,
  newElement,
  newPicture,
  nextElementId,
  nudge,
  removeElement,
  updateElement,
} from './elements.ts';

const band = letterheadTemplate('band');
const withIds = (...ids: string[]): LetterheadDesign => ({
  ...band,
  elements: ids.map(id => ({ ...newElement(band, 'text'), id })),
});
const holding = (...elements: LetterheadElement[]): LetterheadDesign => ({ ...band, elements });

// Ids are compared as numbers, so 9 leads to 10. Ids of another form, such as 'text-3', count as
// 0.
test.each([
  [['text-3', 'el-2', 'el-9'], 'el-10'],
  [[], 'el-1'],
  [['box-1', 'picture-2'], 'el-1'],
])('after elements with the ids %j, the next one gets %s', (ids, next) => {
  expect(nextElementId(withIds(...ids))).toBe(next);
});

// The band's header is 140 pixels high, so a text lands at 140 / 2 - 10 = 60. With a header of 30
// that would be 5, and the minimum of 16 applies.
test.each<[NewElementKind, Partial<LetterheadDesign>, number, number]>([
  ['text', {}, 297 * PX, 60 * PX],
  ['text', { headerHeight: 30 * PX }, 297 * PX, 16 * PX],
  ['line', {}, 40 * PX, 130 * PX],
  ['line', { headerHeight: 30 * PX }, 40 * PX, 20 * PX],
  ['page', {}, 554 * PX, 792.41],
  ['stamp', {}, 554 * PX, 729.43],
  // Without a footer, the page number is placed on the last line of the page, and not below the page.
  ['page', { footerHeight: 0 }, 554 * PX, PAGE_HEIGHT - 15],
])('a new element “%s” on a page with %j is placed at x %f, y %f', (kind, change, x, y) => {
  const el = newElement({ ...band, ...change }, kind);
  expect(el.x).toBeCloseTo(x, 2);
  expect(el.y).toBeCloseTo(y, 2);
});

test('a design with one new element of each kind can be saved', () => {
  const kinds: NewElementKind[] = ['heading', 'lab.address', 'malayalam', 'stamp', 'printed', 'number', 'line', 'box', 'logo'];
  // Each step receives the design from the step before, so ids count up. The logo is ninth and
  // gets `el-9`.
  const full = kinds.reduce((design, kind) => addElement(design, newElement(design, kind)), band);
  expect(letterheadDesignSchema.safeParse(full).success).toBe(true);
  expect(full.elements.at(-1)).toMatchObject({ kind: 'picture', id: 'el-9' });
});

describe('a changed element', () => {
  const text = newElement(band, 'text');
  const picture = newPicture(band, 'letterhead-logo', 0.5);

  // A picture with ratio 0.5 and width 100 becomes 50 high, but a height in the patch wins over
  // the ratio.
  it.each([
    ['is as high as its typed lines', text, { text: 'one\ntwo' }, 2 * 1.3 * 13 + 2],
    ['is as high as its font size needs', text, { size: 20 }, 1.3 * 20 + 2],
    ['keeps its height while only its width changes', text, { w: 50 }, text.h],
    ['keeps its shape as a picture', picture, { w: 100 }, 50],
    ['gets the new height if both width and height change', picture, { w: 100, h: 80 }, 80],
  ])('%s', (_, el, patch, height) => {
    expect(updateElement(holding(el), el.id, patch).elements[0]?.h).toBeCloseTo(height);
  });
});

test('a copy of a locked element isn’t locked, and lies on top and slightly lower', () => {
  const el = { ...newElement(band, 'box'), locked: true };
  // The second element has the highest number, so the copy becomes `el-5`, and it must land above
  // that element too.
  const copied = duplicateElement(holding(el, { ...newElement(band, 'text'), id: 'el-4' }), el.id);
  expect(copied.elements.at(-1)).toEqual({ ...el, id: 'el-5', locked: false, x: el.x + 12 * PX, y: el.y + 12 * PX });
});

test('an edit that changes nothing returns the same design object', () => {
  const locked = { ...newElement(band, 'text'), locked: true };
  // As the only element, it is both first and last, so neither layer move has an effect. Its lock
  // stops centring and nudging.
  const design = holding(locked);
  const id = locked.id;
  const same = [
    centreOnPage(design, id),
    nudge(design, id, 1, 1),
    moveLayer(design, id, 'front'),
    moveLayer(design, id, 'back'),
    updateElement(design, id, { locked: true }),
    updateElement(design, 'gone', { x: 1 }),
    removeElement(design, 'gone'),
    duplicateElement(design, 'gone'),
  ];
  // `toBe` compares identity; `toEqual` would also accept an equal copy.
  for (const next of same) expect(next).toBe(design);
});
