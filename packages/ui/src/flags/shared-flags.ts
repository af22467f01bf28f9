import type { Flag } from '@orvane/application';
import type { FlagsLink } from './flags-link.ts';

const NONE: readonly Flag[] = [];

/**
 * Loads the unsettled flags (warnings about records) for all parts of the page together. Otherwise, each part would send its own
 * request to the server.
 */
class SharedFlags {
  readonly #link: FlagsLink;
  readonly #listeners = new Set<() => void>();
  #flags = NONE;
  #asked = 0;
  #stopHearing = () => {};

  constructor(link: FlagsLink) {
    this.#link = link;
  }

  /**
   * Adds a listener and returns a function that removes it. The flags (warnings about records) are loaded for the first listener,
   * and after each sync while there are listeners.
   */
  listen = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    if (this.#listeners.size === 1) {
      this.#stopHearing = this.#link.onSynced(this.read);
      this.read();
    }
    return () => {
      this.#listeners.delete(listener);
      if (this.#listeners.size > 0) return;
      this.#stopHearing();
      this.#asked++;
      this.#flags = NONE;
    };
  };

  flags = (): readonly Flag[] => this.#flags;

  read = async (): Promise<void> => {
    const ticket = ++this.#asked;
    try {
      const all = await this.#link.api.listFlags();
      if (ticket === this.#asked) this.#show(all.filter(({ settled }) => !settled));
    } catch {
      // If loading fails, the flags shown so far stay. They are loaded again after the next sync.
    }
  };

  /** Shows the flag as settled, that is, dealt with. The flag disappears when the flags are loaded again. */
  settled = (flag: Flag): void => {
    // Ignores responses to earlier requests, which would show the flag as open again.
    this.#asked++;
    this.#show(this.#flags.map(shown => (shown.id === flag.id ? flag : shown)));
  };

  #show(flags: readonly Flag[]) {
    this.#flags = flags;
    for (const listener of [...this.#listeners]) listener();
  }
}

const shared = new WeakMap<FlagsLink, SharedFlags>();

export function sharedFlags(link: FlagsLink): SharedFlags {
  const known = shared.get(link) ?? new SharedFlags(link);
  shared.set(link, known);
  return known;
}
