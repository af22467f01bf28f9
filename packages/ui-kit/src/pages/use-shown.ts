import { type RefObject, useEffect, useRef, useState } from 'react';

// So wide that every laid-out element counts, wherever it is scrolled; the second one reaches inside scrolling boxes.
const ANYWHERE = { rootMargin: '100000px', scrollMargin: '100000px' };

/** Whether an element is laid out at all, that is, not inside something hidden. Without `watching` it counts as shown. */
export function useShown<Node extends Element>(watching: boolean): [RefObject<Node | null>, boolean] {
  const element = useRef<Node>(null);
  const [shown, setShown] = useState(true);
  useEffect(() => {
    if (!watching || !element.current || !('IntersectionObserver' in window)) {
      setShown(true);
      return;
    }
    // A busy window tells of several changes at once, the latest last.
    const observer = new IntersectionObserver(changes => setShown(changes.at(-1)?.isIntersecting ?? true), ANYWHERE);
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [watching]);
  return [element, shown];
}
