/** Measures each key, from its arrival until the frame that follows it is drawn, for the benchmark to read. */
export function measureKeys() {
  const afterKey = () => {
    const start = performance.now();
    requestAnimationFrame(() => {
      // The message comes once the frame has been drawn.
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => performance.measure('key to frame', { start });
      port2.postMessage(null);
    });
  };
  window.addEventListener('keydown', afterKey, { capture: true });
}
