// Lets components deep inside a page show content elsewhere on the page, such as in the side column.
import { createContext, type ReactNode, useContext, useMemo, useState } from 'react';
import { createPortal } from 'react-dom';

/**
 * The element of a page in which another component shows its content. Undefined if the page has no such element, null until the
 * element is rendered.
 */
export type Place = HTMLElement | null | undefined;

/**
 * Renders `part` inside the element `slot`. If `slot` is undefined, `part` is rendered at its normal position. If `slot` is null,
 * nothing is rendered yet.
 */
export function inSide(part: ReactNode, slot: Place): ReactNode {
  if (slot === undefined) return part;
  return slot && createPortal(part, slot);
}

/** The element to which `InPageActions` adds buttons. Set the provider's value to the `node` from `usePageActions`. */
export const PageActionsProvider = createContext<Place>(undefined);

/**
 * Creates the element in which `InPageActions` shows the page's buttons. Render `holder`, and pass `node` to
 * `PageActionsProvider`.
 */
export function usePageActions(): { holder: ReactNode; node: HTMLElement | null } {
  const [node, setNode] = useState<HTMLElement | null>(null);
  return { holder: <div ref={setNode} className="flex flex-wrap items-center gap-2 empty:hidden" />, node };
}

export const InPageActions = ({ children }: { children: ReactNode }) => inSide(children, useContext(PageActionsProvider));

type SideSlots = { figures: HTMLElement | null; foot: HTMLElement | null };

/**
 * Lets the components of a page show content in the page's side column. Set the provider's value to the `parts` from
 * `useSideSlots`.
 */
export const SideSlotsProvider = createContext<SideSlots | undefined>(undefined);

/** Creates two places in the side column, which pages fill with `InSide`. Both refs must be attached to elements. */
export function useSideSlots() {
  const [figures, figuresRef] = useState<HTMLElement | null>(null);
  const [foot, footRef] = useState<HTMLElement | null>(null);
  const parts = useMemo(() => ({ figures, foot }), [figures, foot]);
  return { figuresRef, footRef, parts };
}

export const InSide = ({ part, children }: { part: keyof SideSlots; children: ReactNode }) =>
  inSide(children, useContext(SideSlotsProvider)?.[part]);

/** Lets a report show its main numbers as tiles above the date picker. */
export const TilesSlotProvider = createContext<Place>(undefined);

export const InTiles = ({ children }: { children: ReactNode }) => inSide(children, useContext(TilesSlotProvider));
