import { type RefObject, useEffect, useRef, useState } from 'react';

// Margins for an `IntersectionObserver`. They are so large that elements count as visible even if they are scrolled out of view,
// but not if they are hidden. `scrollMargin` does the same inside scrolling elements.
const ANYWHERE = { rootMargin: '100000px', scrollMargin: '100000px' };

/**
 * Returns a ref for an element, and whether the element is displayed. An element that is scrolled out of view counts as
 * displayed. If `watching` is false, every element counts as displayed.
 */
export function useShown<Node extends Element>(watching: boolean): [RefObject<Node | null>, boolean] {
  const element = useRef<Node>(null);
  const [shown, setShown] = useState(true);
  useEffect(() => {
    if (!watching || !element.current || !('IntersectionObserver' in window)) {
      setShown(true);
      return;
    }
    // The browser may report several changes at once; the last one is the current state.
    const observer = new IntersectionObserver(changes => setShown(changes.at(-1)?.isIntersecting ?? true), ANYWHERE);
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [watching]);
  return [element, shown];
}
