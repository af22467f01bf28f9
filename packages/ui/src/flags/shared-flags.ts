import type { Flag } from '@orvane/application';
import type { FlagsLink } from './flags-link.ts';

const NONE: readonly Flag[] = [];

/** One reading of the open flags for everything on the screen that shows some: each asks the lab's server too. */
class SharedFlags {
  readonly #link: FlagsLink;
  readonly #listeners = new Set<() => void>();
  #flags = NONE;
  #asked = 0;
  #stopHearing = () => {};

  constructor(link: FlagsLink) {
    this.#link = link;
  }

  /** The first listener has them read, and each finished sync again, until nobody listens any more. */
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
      // The next finished sync reads again; what shows stays true until then.
    }
  };

  /** Shows a flag as just settled, until the next reading leaves it out. */
  settled = (flag: Flag): void => {
    // An answer asked for before would show it open again.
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
