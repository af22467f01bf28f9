/** Words that take the room of their bold form, so that choosing them moves nothing around. */
export function SteadyWords({ children }: { children: string }) {
  return (
    <span
      data-words={children}
      className="inline-grid after:invisible after:h-0 after:overflow-hidden after:font-bold after:content-[attr(data-words)]"
    >
      {children}
    </span>
  );
}
