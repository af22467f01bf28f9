export { BackButton, type BackTarget } from './back-button.tsx';
export { DetailCrumb, type DetailCrumbProps } from './detail-crumb.tsx';
export { DetailPane, type DetailPaneProps } from './detail-pane.tsx';
export { ErrorBoundary } from './error-boundary.tsx';
export { KeyBar, type KeyBarProps, KeyBarSlot, type KeyEntry } from './key-bar.tsx';
export { BODY, Page, type PageProps } from './page.tsx';
export { PageChrome, type PageChromeValue } from './page-chrome.ts';
export { SaveBar, type SaveBarProps } from './save-bar.tsx';
export { useShown } from './use-shown.ts';
