// The icons of the main menu and the status bar, drawn in the same style as `action-icons.tsx`.
import type { ReactNode } from 'react';
import { createIconComponent } from '../look/action-icons.tsx';
import type { GroupId } from '../menu/placements.ts';

const HouseIcon = createIconComponent('M4 11l8-7 8 7M6 9.5V20h12V9.5M10 20v-5.5h4V20');
/**
 * A desk bell: a half circle 15 wide on a base line, with a short stem and a button on top.
 */
const BellIcon = createIconComponent('M4.5 16.5a7.5 7.5 0 0 1 15 0zM3.5 19.5h17M12 9V6M9.8 6h4.4');
/**
 * The line at height 14.5 inside the flask shows the level of its contents.
 */
const FlaskIcon = createIconComponent(
  'M9 3.5h6M10 3.5V9l-5.3 8.9A1.7 1.7 0 0 0 6.2 20.5h11.6a1.7 1.7 0 0 0 1.5-2.6L14 9V3.5M7.3 14.5h9.4',
);
/** A round badge with a wavy edge and a tick. */
const BadgeIcon = createIconComponent(
  'M14.8 5.2A3.1 3.1 0 0 1 18.8 9.2A3.1 3.1 0 0 1 18.8 14.8A3.1 3.1 0 0 1 14.8 18.8A3.1 3.1 0 0 1 9.2 18.8A3.1 3.1 0 0 1 5.2 14.8A3.1 3.1 0 0 1 5.2 9.2A3.1 3.1 0 0 1 9.2 5.2A3.1 3.1 0 0 1 14.8 5.2M8.8 12.2l2.2 2.2 4.2-4.6',
);
const WalletIcon = createIconComponent(
  'M17.5 8V5.3a1 1 0 0 0-1.2-1L5.6 6.4A2 2 0 0 0 4 8.4V18a2 2 0 0 0 2 2h13a1 1 0 0 0 1-1V9a1 1 0 0 0-1-1H5M20 12h-4a2 2 0 0 0 0 4h4',
);
/**
 * The hole in the middle is drawn as two half circles of radius 2.8, because a single SVG arc that
 * ends where it starts draws nothing.
 */
const GearIcon = createIconComponent(
  'M10.5 5.6L10.7 3.1L13.3 3.1L13.5 5.6L15.5 6.4L17.4 4.8L19.2 6.6L17.6 8.5L18.4 10.5L20.9 10.7L20.9 13.3L18.4 13.5L17.6 15.5L19.2 17.4L17.4 19.2L15.5 17.6L13.5 18.4L13.3 20.9L10.7 20.9L10.5 18.4L8.5 17.6L6.6 19.2L4.8 17.4L6.4 15.5L5.6 13.5L3.1 13.3L3.1 10.7L5.6 10.5L6.4 8.5L4.8 6.6L6.6 4.8L8.5 6.4zM12 9.2a2.8 2.8 0 1 0 0 5.6 2.8 2.8 0 1 0 0-5.6',
);

/**
 * The `Record` type requires an icon for every `GroupId`, so a new group without one fails the
 * type check. The elements are created once, when the module loads.
 */
export const GROUP_ICONS: Readonly<Record<GroupId, ReactNode>> = {
  home: <HouseIcon />,
  'front-desk': <BellIcon />,
  lab: <FlaskIcon />,
  approve: <BadgeIcon />,
  money: <WalletIcon />,
  setup: <GearIcon />,
};

/**
 * The last stroke is only 0.1 long and forms the dot of the exclamation mark.
 */
export const WarningIcon = createIconComponent('M12 4L2.8 19.5h18.4zM12 10v4.5M12 17v.1');
export const PadlockIcon = createIconComponent('M6 11h12v9H6zM8.5 11V8a3.5 3.5 0 0 1 7 0v3M12 14.5v2');
/**
 * The arc runs clockwise and stops short of a full circle. Its tail ends at (20, 9.3), the corner
 * of the arrowhead.
 */
export const TurningArrowIcon = createIconComponent('M19.5 12a7.5 7.5 0 1 1-2.2-5.3L20 9.3M20 4.5v4.8h-4.8');
