export { Amount, type AmountProps } from './amount.tsx';
export { CountBadge, type CountBadgeProps } from './count-badge.tsx';
export { Fact, Facts } from './facts.tsx';
export { Figure, type FigureProps } from './figure.tsx';
export { fitCellFontSize, fitNumberFontSize } from './fit-number-font-size.ts';
export { Pill, type PillTone, StatusTag } from './pill.tsx';
export { StatTile, type StatTileProps } from './stat-tile.tsx';
export { StatusLamp } from './status-lamp.tsx';
