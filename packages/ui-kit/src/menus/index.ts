export { ChoiceMenu } from './choice-menu.tsx';
export { PillMenu, type PillMenuProps, type PillMenuSection } from './pill-menu.tsx';
export { RowMenu, type RowMenuItem, type RowMenuProps } from './row-menu.tsx';
export { initials, UserMenu, type UserMenuItem, type UserMenuProps } from './user-menu.tsx';
