import { type ComponentType, lazy, useState } from 'react';

const reads: (() => Promise<unknown>)[] = [];

/**
 * Creates a page whose code is in a separate file. The file loads when the page is first opened, or earlier through
 * `preloadScreenFiles`.
 */
export function lazyScreen<Props extends object>(read: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  let Held: ComponentType<Props> | undefined;
  async function hold() {
    try {
      Held = await read();
      return { default: Held };
    } catch (failure) {
      // A lazy component keeps its error forever. A new one lets the next attempt load the file again.
      WhenRead = lazy(hold);
      throw failure;
    }
  }
  let WhenRead = lazy(hold);
  reads.push(hold);

  // `lazyScreen` is called only once for each page, when the program starts, so the component never changes.
  // biome-ignore lint/correctness/noComponentHookFactories: See above.
  return function ScreenOfFile(props: Props) {
    // Uses the loaded component if there is one, because React shows the placeholder of a lazy component for at least 300 ms. The
    // choice is kept in state, because switching to the other component would reset the page.
    const [Shown] = useState(() => Held ?? WhenRead);
    return <Shown {...props} />;
  };
}

/**
 * Loads the files of all pages, for example while the user is logging in. If a file fails, it is loaded again when its page
 * opens.
 */
export async function preloadScreenFiles(): Promise<void> {
  await Promise.allSettled(reads.map(read => read()));
}
