/** A screen or section that the navigation leads to. */
export type PlaceItem = {
  id: string;
  label: string;
  /** The number of waiting tasks on the screen that this menu item opens. It is shown if it is above zero. */
  count?: number;
};

export type PlacesProps<Item extends PlaceItem = PlaceItem> = {
  label: string;
  items: readonly Item[];
  active: string | null;
  /** Called with the id of the chosen screen, even if it is already open. */
  onSelect: (id: string) => void;
};

export const hasCount = (item: PlaceItem): item is PlaceItem & { count: number } => (item.count ?? 0) > 0;

/**
 * The properties of a button in the navigation. Screen readers skip the badge with the count, so the count is part of the
 * accessible name.
 */
export function navigationButtonProps(item: PlaceItem, active: string | null, onSelect: (id: string) => void) {
  return {
    type: 'button' as const,
    'aria-current': item.id === active ? ('page' as const) : undefined,
    'aria-label': hasCount(item) ? `${item.label}, ${item.count}` : undefined,
    onClick: () => onSelect(item.id),
  };
}
