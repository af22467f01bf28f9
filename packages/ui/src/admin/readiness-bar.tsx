/** A progress bar that shows how many of the required setup steps are done. */
export function ReadinessBar({ done, of }: { done: number; of: number }) {
  const percent = of === 0 ? 100 : Math.round((done / of) * 100);
  return (
    <div className="grid gap-1">
      <div aria-hidden="true" className="h-2 overflow-hidden rounded-full bg-line">
        <div style={{ width: `${percent}%` }} className="h-full rounded-full bg-accent-fill" />
      </div>
      <p className="text-small text-muted tabular-nums">
        {done} of {of} done
      </p>
    </div>
  );
}
