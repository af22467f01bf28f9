import type { LetterheadDesign, LetterheadElement } from '@orvane/contracts';
import { PX } from '@orvane/templates';
import { type MouseEvent, type PointerEvent, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { moveBy, resizeBy } from './drag.ts';
import { replaceElement } from './elements.ts';
import { focusHandle, heldBy } from './page-marks.tsx';

/** In pixels of the page at full size: a press that shakes by less is no drag. */
const DRAG_START = 2;

interface Drag {
  pointerId: number;
  /** Resizes it. */
  byCorner: boolean;
  startX: number;
  startY: number;
  /** The element as it was when it was pressed: every movement counts from there. */
  origin: LetterheadElement;
  moved: boolean;
}

type DragOptions = {
  design: LetterheadDesign;
  /** Pixels on screen to one of the page at full size. */
  scale: number;
  /** No element can be held. */
  off: boolean;
  onSelect: (id: string) => void;
  onChange: (design: LetterheadDesign, key: string) => void;
};

/** Moves and resizes elements by the pointer. Its handlers stand on what holds the handles. */
export function useElementDrag({ design, scale, off, onSelect, onChange }: DragOptions) {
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
    const held = heldBy(event.target, design);
    if (!held) return;
    const { el: origin, byCorner } = held;
    // The bare page under it would take the selection away.
    event.stopPropagation();
    onSelect(origin.id);
    if (origin.locked || event.button !== 0) return;
    const { pointerId, clientX: startX, clientY: startY, target } = event;
    if (target instanceof Element) whileHeld(() => target.setPointerCapture(pointerId));
    drag.current = { pointerId, byCorner, startX, startY, origin, moved: false };
  }

  /** The corner takes no keys: they are for the element's own handle. */
  function passFocus(event: MouseEvent) {
    const held = heldBy(event.target, design);
    if (!held?.byCorner) return;
    event.preventDefault();
    focusHandle(event.currentTarget, held.el.id);
  }

  function move(event: PointerEvent) {
    const held = drag.current;
    if (!held || event.pointerId !== held.pointerId) return;
    // Let go where this window could not see it.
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
    // Only its place and size: a picture that arrived meanwhile stays.
    const now = design.elements.find(({ id }) => id === el.id);
    if (!now) return;
    const moved = replaceElement(design, { ...now, x: el.x, y: el.y, w: el.w, h: el.h });
    // Drawn at once: an arrow key pressed right after the drag starts from where the element was let go.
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

/** A pointer that is gone can be neither caught nor let go, and then there is nothing to do. */
function whileHeld(capture: () => void): void {
  try {
    capture();
  } catch (error) {
    if (!(error instanceof DOMException)) throw error;
  }
}
