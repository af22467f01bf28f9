// Places in a screen's frame that a part deep inside the screen fills: its page's actions, its side column, its tiles. What
// fills them stays with the part that drew it, state and events included.
import { createContext, type ReactNode, useContext, useMemo, useState } from 'react';
import { createPortal } from 'react-dom';

/** Undefined where the screen has no such place, null until that is drawn. */
type Place = HTMLElement | null | undefined;

function fill(place: Place, children: ReactNode): ReactNode {
  if (place === undefined) return children;
  return place && createPortal(children, place);
}

/** Takes the `node` of `usePageActions`, for the parts below. */
export const PageActionsProvider = createContext<Place>(undefined);

/** The screen puts `holder` among its page's actions. */
export function usePageActions(): { holder: ReactNode; node: HTMLElement | null } {
  const [node, setNode] = useState<HTMLElement | null>(null);
  return { holder: <div ref={setNode} className="flex flex-wrap items-center gap-2 empty:hidden" />, node };
}

export const InPageActions = ({ children }: { children: ReactNode }) => fill(useContext(PageActionsProvider), children);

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
  fill(useContext(SideSlotsProvider)?.[part], children);

/** Takes the place above a report's days. */
export const TilesSlotProvider = createContext<Place>(undefined);

export const InTiles = ({ children }: { children: ReactNode }) => fill(useContext(TilesSlotProvider), children);
