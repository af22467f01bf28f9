/** A small label with a shortcut key, shown next to its button. It has the colour of the text around it. */
export function KeyCap({ children }: { children: string }) {
  return (
    <kbd className="shrink-0 rounded-tag border border-current px-1 font-mono text-tiny font-semibold whitespace-nowrap">
      {children}
    </kbd>
  );
}
