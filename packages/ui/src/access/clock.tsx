import { classes } from '@orvane/ui-kit';
import { useEffect, useState } from 'react';

export const CLOCK_MS = 15_000;

const TIME = new Intl.DateTimeFormat('en-IN', { hour: 'numeric', minute: '2-digit' });
const DAY = new Intl.DateTimeFormat('en-IN', { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' });
const SIZES = { side: 'text-[1.875rem]', lock: 'text-[2.75rem]' };

/** Shows the time in this computer's own time zone, because the lab's time zone isn't known before login. */
export function Clock({ size }: { size: keyof typeof SIZES }) {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    const timer = setInterval(() => setNow(new Date()), CLOCK_MS);
    return () => clearInterval(timer);
  }, []);
  return (
    <div>
      <p className={classes('font-mono leading-tight', SIZES[size])}>{TIME.format(now)}</p>
      <p className="text-lead text-rail-muted">{DAY.format(now)}</p>
    </div>
  );
}
