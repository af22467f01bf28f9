import type { LetterheadDesign, LetterheadElement } from '@orvane/contracts';
import { PX } from '@orvane/templates';
import { type MouseEvent, type PointerEvent, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { moveBy, resizeBy } from './drag.ts';
import { replaceElement } from './elements.ts';
import { findTargetElement, focusHandle } from './page-marks.tsx';

/** The distance that a pressed pointer must move to start a drag, in pixels at a zoom of 100 %. */
const DRAG_START = 2;

interface Drag {
  pointerId: number;
  /** Whether the drag resizes the element, and doesn't move it. */
  byCorner: boolean;
  startX: number;
  startY: number;
  /** The element as it was when the drag began. The distance is always measured from there. */
  origin: LetterheadElement;
  moved: boolean;
}

type DragOptions = {
  design: LetterheadDesign;
  /** The size of the page on screen, divided by its full size. */
  scale: number;
  /** True if dragging is turned off. */
  off: boolean;
  onSelect: (id: string) => void;
  onChange: (design: LetterheadDesign, key: string) => void;
};

/**
 * Moves and resizes the elements of a letterhead with the pointer. Put the returned event handlers on the element that contains
 * the drag handles.
 */
export function useElementMoveAndResize({ design, scale, off, onSelect, onChange }: DragOptions) {
  const drag = useRef<Drag | null>(null);
  const [guide, setGuide] = useState<number | null>(null);

  function drop() {
    drag.current = null;
    setGuide(null);
  }
  useEffect(() => {
    if (!off) return;
    drag.current = null;
    setGuide(null);
  }, [off]);

  function press(event: PointerEvent) {
    const held = findTargetElement(event.target, design);
    if (!held) return;
    const { el: origin, byCorner } = held;
    // Without this, the letterhead page would also get the event and clear the selection.
    event.stopPropagation();
    onSelect(origin.id);
    if (origin.locked || event.button !== 0) return;
    const { pointerId, clientX: startX, clientY: startY, target } = event;
    if (target instanceof Element) whileHeld(() => target.setPointerCapture(pointerId));
    drag.current = { pointerId, byCorner, startX, startY, origin, moved: false };
  }

  /** Focuses the element's handle if the user presses its resize corner, so that the arrow keys work afterwards. */
  function passFocus(event: MouseEvent) {
    const held = findTargetElement(event.target, design);
    if (!held?.byCorner) return;
    event.preventDefault();
    focusHandle(event.currentTarget, held.el.id);
  }

  function move(event: PointerEvent) {
    const held = drag.current;
    if (!held || event.pointerId !== held.pointerId) return;
    // If no mouse button is pressed any more, the window missed the release, for example because another window opened during the
    // drag. The drag then ends.
    if (event.buttons === 0) {
      drop();
      return;
    }
    const dx = event.clientX - held.startX;
    const dy = event.clientY - held.startY;
    if (!held.moved && (Math.abs(dx) + Math.abs(dy)) / scale < DRAG_START) return;
    held.moved = true;

    const change = held.byCorner ? resizeBy : moveBy;
    const { el, guide: snapped } = change(held.origin, (dx * PX) / scale, (dy * PX) / scale);
    setGuide(snapped);
    // Only the position and size are changed. The element's picture may have been replaced during the drag, and the new picture
    // must stay.
    const now = design.elements.find(({ id }) => id === el.id);
    if (!now) return;
    const moved = replaceElement(design, { ...now, x: el.x, y: el.y, w: el.w, h: el.h });
    // Rendered immediately, so that an arrow key pressed right after the drag moves the element from its new position.
    flushSync(() => onChange(moved, `drag:${el.id}`));
  }

  function end({ pointerId, target }: PointerEvent) {
    if (pointerId !== drag.current?.pointerId) return;
    if (target instanceof Element) whileHeld(() => target.releasePointerCapture(pointerId));
    drop();
  }

  return {
    guide,
    handlers: {
      onPointerDown: press,
      onMouseDown: passFocus,
      onPointerMove: move,
      onPointerUp: end,
      onPointerCancel: end,
      onLostPointerCapture: end,
    },
  };
}

/** Calls `capture`, which captures or releases the pointer. Ignores the browser's error if the pointer is no longer active. */
function whileHeld(capture: () => void): void {
  try {
    capture();
  } catch (error) {
    if (!(error instanceof DOMException)) throw error;
  }
}
