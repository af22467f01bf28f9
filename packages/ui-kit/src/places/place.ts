import type { ReactNode } from 'react';

/** A place of the window that a person can go to. */
export type PlaceItem = {
  id: string;
  label: string;
  /** Drawn by the rail and the side navigation. */
  icon?: ReactNode;
  /** How many things wait there; shown above zero. */
  count?: number;
};

export type PlacesProps<Item extends PlaceItem = PlaceItem> = {
  label: string;
  items: readonly Item[];
  active: string | null;
  /** Called for the open place too. */
  onSelect: (id: string) => void;
};

export const hasCount = (item: PlaceItem): item is PlaceItem & { count: number } => (item.count ?? 0) > 0;

/** What each strip's button says of its place; the badge that shows the count is not read out. */
export function placeButton(item: PlaceItem, active: string | null, onSelect: (id: string) => void) {
  return {
    type: 'button' as const,
    'aria-current': item.id === active ? ('page' as const) : undefined,
    'aria-label': hasCount(item) ? `${item.label}, ${item.count}` : undefined,
    onClick: () => onSelect(item.id),
  };
}
