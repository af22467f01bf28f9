import { useLayoutEffect, useSyncExternalStore } from 'react';

export type ThemeChoice = 'light' | 'dark' | 'system';

const STORAGE_KEY = 'orvane.theme';
const listeners = new Set<() => void>();
let choice = storedChoice();

function storedChoice(): ThemeChoice {
  try {
    const stored = localStorage.getItem(STORAGE_KEY);
    return stored === 'light' || stored === 'dark' ? stored : 'system';
  } catch {
    return 'system';
  }
}

/** Sets the theme of this computer. If the browser can't store it, the theme lasts until the window is closed. */
export function setThemeChoice(next: ThemeChoice): void {
  choice = next;
  try {
    if (next === 'system') localStorage.removeItem(STORAGE_KEY);
    else localStorage.setItem(STORAGE_KEY, next);
  } catch {}
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function useThemeChoice(): { choice: ThemeChoice; setThemeChoice: typeof setThemeChoice } {
  return { choice: useSyncExternalStore(subscribe, () => choice), setThemeChoice };
}

/** Applies the chosen theme to the page before it is painted. Call this hook once, at the root of the window. */
export function useAppliedTheme(): void {
  const { choice: chosen } = useThemeChoice();
  useLayoutEffect(() => {
    const prefersDark = window.matchMedia?.('(prefers-color-scheme: dark)');
    const apply = () => {
      const system = prefersDark?.matches ? 'dark' : 'light';
      document.documentElement.dataset.theme = chosen === 'system' ? system : chosen;
    };
    apply();
    if (chosen !== 'system') return;
    prefersDark?.addEventListener('change', apply);
    return () => prefersDark?.removeEventListener('change', apply);
  }, [chosen]);
}
