export { type FilterPillItem, FilterPills, type FilterPillsProps, filterPillLook, type PillSize } from './filter-pills.tsx';
export { PillTabs, type PillTabsProps } from './pill-tabs.tsx';
export { SetPill, type SetPillProps } from './set-pill.tsx';
