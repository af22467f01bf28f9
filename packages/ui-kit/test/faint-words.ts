/**
 * Finds texts with too little contrast. Only this function's own code is sent to the browser, so it can't use imports or outer
 * variables.
 */
export function readFaintWords(): string[] {
  // Painting on one pixel lets the browser turn any CSS colour into red, green and blue bytes, and
  // blend translucent layers as it does on screen.
  const canvas = document.createElement('canvas').getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D;
  const luminance = (layers: string[]) => {
    canvas.clearRect(0, 0, 1, 1);
    for (const layer of layers) {
      canvas.fillStyle = layer;
      canvas.fillRect(0, 0, 1, 1);
    }
    // Turns the sRGB bytes into linear light, which the weighted sum below needs. White gives 1
    // and black 0, so their ratio is 1.05 / 0.05 = 21.
    const [red = 0, green = 0, blue = 0] = [...canvas.getImageData(0, 0, 1, 1).data].map(part => {
      const share = part / 255;
      return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
    });
    return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  };
  const ratios = new Map<string, number>();
  const ratioOf = (grounds: string[], color: string) => {
    // Many texts share the same colours, and reading pixels back is slow, so each combination is
    // measured once. A ratio is at least 1, so a stored one is never falsy.
    const key = [...grounds, color].join();
    const known = ratios.get(key);
    if (known) return known;
    const [low = 0, high = 0] = [luminance(grounds), luminance([...grounds, color])].sort((a, b) => a - b);
    const ratio = (high + 0.05) / (low + 0.05);
    ratios.set(key, ratio);
    return ratio;
  };
  const faint = new Set<string>();
  const words = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (words.nextNode()) {
    const holder = words.currentNode.parentElement;
    if (!holder?.checkVisibility({ visibilityProperty: true }) || !words.currentNode.textContent?.trim()) continue;
    // The contrast of these texts isn't checked. For example, disabled elements are pale on purpose.
    if (holder.closest('option, :disabled, label:has(:disabled), .sr-only, [aria-hidden=true]:empty')) continue;
    // Collected from the text outwards but put in front, so the outermost background is painted
    // first.
    const grounds: string[] = [];
    for (let element: Element | null = holder; element; element = element.parentElement) {
      const ground = getComputedStyle(element).backgroundColor;
      if (ground !== 'rgba(0, 0, 0, 0)') grounds.unshift(ground);
    }
    const ratio = ratioOf(grounds, getComputedStyle(holder).color);
    // Compares the unrounded ratio, so 4.496 is listed although it prints as 4.50.
    if (ratio < 4.5) faint.add(`${words.currentNode.textContent.trim()} ${ratio.toFixed(2)}`);
  }
  return [...faint];
}
