import { type ComponentType, lazy, useState } from 'react';

const reads: (() => Promise<unknown>)[] = [];

/** A screen that comes in a file of its own, read when it is first opened or by `readScreenFiles`, whichever is first. */
export function screenFile<Props extends object>(read: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  let Held: ComponentType<Props> | undefined;
  async function hold() {
    try {
      Held = await read();
      return { default: Held };
    } catch (failure) {
      // A lazy component fails for good; the next opening reads the file again.
      WhenRead = lazy(hold);
      throw failure;
    }
  }
  let WhenRead = lazy(hold);
  reads.push(hold);

  // Each screen calls this once, when the program loads, so its component stays the same.
  // biome-ignore lint/correctness/noComponentHookFactories: See above.
  return function ScreenOfFile(props: Props) {
    // A lazy component shows its placeholder for 300 ms even when its file is there already. The choice stands as long as
    // the screen does, since another component would start it afresh.
    const [Shown] = useState(() => Held ?? WhenRead);
    return <Shown {...props} />;
  };
}

/** Reads the files of all screens, while the person still logs in. One that fails is read again when it is opened. */
export async function readScreenFiles(): Promise<void> {
  await Promise.allSettled(reads.map(read => read()));
}
