export type { PlaceItem } from './place.ts';
export { Rail, RailButton, type RailButtonProps, type RailItem, type RailProps } from './rail.tsx';
export { SideNav, type SideNavItem } from './side-nav.tsx';
export { SectionBar, SubNav } from './strips.tsx';
export { NestedTabs, TabbedCard, type TabbedCardProps } from './tabbed-card.tsx';
export { type TabItem, Tabs, type TabsProps } from './tabs.tsx';
