/** The key that does what it stands beside; it takes the ink of its surroundings. */
export function KeyCap({ children }: { children: string }) {
  return (
    <kbd className="shrink-0 rounded-tag border border-current px-1 font-mono text-tiny font-semibold whitespace-nowrap">
      {children}
    </kbd>
  );
}
