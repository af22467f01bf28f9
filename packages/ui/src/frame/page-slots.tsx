// Places in a screen's frame that a part deep inside the screen fills: its page's actions, its side column, its tiles. What
// fills them stays with the part that drew it, state and events included.
import { createContext, type ReactNode, useContext, useMemo, useState } from 'react';
import { createPortal } from 'react-dom';

/** Undefined where the screen has no such place, null until that is drawn. */
export type Place = HTMLElement | null | undefined;

/** Draws a part in a place of the screen, or where the part stands when the screen has none for it. */
export function inSide(part: ReactNode, slot: Place): ReactNode {
  if (slot === undefined) return part;
  return slot && createPortal(part, slot);
}

/** Takes the `node` of `usePageActions`, for the parts below. */
export const PageActionsProvider = createContext<Place>(undefined);

/** The screen puts `holder` among its page's actions. */
export function usePageActions(): { holder: ReactNode; node: HTMLElement | null } {
  const [node, setNode] = useState<HTMLElement | null>(null);
  return { holder: <div ref={setNode} className="flex flex-wrap items-center gap-2 empty:hidden" />, node };
}

export const InPageActions = ({ children }: { children: ReactNode }) => inSide(children, useContext(PageActionsProvider));

type SideSlots = { figures: HTMLElement | null; foot: HTMLElement | null };

/** Takes the `parts` of `useSideSlots`, for the parts below. */
export const SideSlotsProvider = createContext<SideSlots | undefined>(undefined);

/** The screen marks the two places of its side column with the references. */
export function useSideSlots() {
  const [figures, figuresRef] = useState<HTMLElement | null>(null);
  const [foot, footRef] = useState<HTMLElement | null>(null);
  const parts = useMemo(() => ({ figures, foot }), [figures, foot]);
  return { figuresRef, footRef, parts };
}

export const InSide = ({ part, children }: { part: keyof SideSlots; children: ReactNode }) =>
  inSide(children, useContext(SideSlotsProvider)?.[part]);

/** Takes the place above a report's days. */
export const TilesSlotProvider = createContext<Place>(undefined);

export const InTiles = ({ children }: { children: ReactNode }) => inSide(children, useContext(TilesSlotProvider));
