// Measures whether dragging an element gets slower if the letterhead has many elements.
import type { Page } from 'playwright-core';
import { openBothPages } from './pages.ts';
import type { Row } from './row.ts';

/**
 * The pointer moves one pixel per frame, so a drag covers 50 pixels. The same number places the
 * final `pointerup`, which therefore releases the element where the last move left it.
 */
const FRAMES = 50;

/** Drags the first element in small steps, and returns the time of the slowest frame. */
const DRAG = `(async () => {
  const handle = document.querySelector('[data-handle="el-1"]');
  const { x, y } = handle.getBoundingClientRect();
  const point = (type, moved, buttons) => handle.dispatchEvent(new PointerEvent(type, {
    bubbles: true, pointerId: 1, button: 0, buttons, clientX: x + 5 + moved, clientY: y + 5 + moved,
  }));
  const frame = () => new Promise(resolve => requestAnimationFrame(resolve));
  point('pointerdown', 0, 1);
  let slowest = 0;
  let before = await frame();
  for (let moved = 1; moved <= ${FRAMES}; moved++) {
    point('pointermove', moved, 1);
    const now = await frame();
    slowest = Math.max(slowest, now - before);
    before = now;
  }
  point('pointerup', ${FRAMES}, 0);
  return slowest;
})()`;

async function drag(page: Page): Promise<number> {
  // Both pages stay open, and browsers pause or slow down animation frames in a page that is in
  // the background. The drag waits for such frames.
  await page.bringToFront();
  return page.evaluate<number>(DRAG);
}

export const rows: Row[] = [
  {
    name: 'The slowest frame of a drag on a letterhead of 100 elements against one element',
    aim: 1.5,
    // Waits for the handle in both scenes, because `DRAG` reads its position without checking that
    // it exists. Every drag reads this position again, so it can start wherever the previous one
    // ended.
    async prepare() {
      const { ours, floor, close } = await openBothPages(
        'ui/page/scene.html#letterhead/designer/Full',
        'ui/page/scene.html#letterhead/designer/One',
        page => page.locator('[data-handle="el-1"]').waitFor(),
      );
      return { ours: () => drag(ours), floor: () => drag(floor), close };
    },
  },
];
