/** Text that reserves the width of its bold form, so that nothing moves when it becomes bold. */
export function BoldWidthText({ children }: { children: string }) {
  return (
    <span
      data-words={children}
      className="inline-grid after:invisible after:h-0 after:overflow-hidden after:font-bold after:content-[attr(data-words)]"
    >
      {children}
    </span>
  );
}
