// All data of the server: a company with its people and its labs, in one file. Each change is written to the file first, then
// applied in memory, and then announced to the connected computers.
import { emptyLab } from './empty-lab.ts';
import { Journal } from './journal.ts';
import { Lab, type LabChange, type Parts } from './lab.ts';
import { Sessions } from './sessions.ts';
import type { CompanySetup, Setup } from './setup.ts';
import { SNAPSHOTS } from './snapshots.ts';

/** The setup of a company and its first lab. */
export type FirstSetup = Setup & CompanySetup;

/** In old data files, `labId` is missing, and the change belongs to the first lab. */
type Change = { labId?: string } & LabChange;

const COMPANY_PARTS = ['people', 'masterTests', 'departments', 'analytes'] as const satisfies (keyof CompanySetup)[];
const isOfCompany = (part: string): boolean => COMPANY_PARTS.some(one => one === part);

const settingOf = (labId: string, parts: Parts): Change[] =>
  Object.entries(parts).map(([part, value]) => ({ labId, kind: 'set', part, value }));

export class Company {
  readonly labs: Lab[] = [];
  readonly sessions = new Sessions();
  readonly setup: Readonly<CompanySetup>;
  /** The server's clock, which tests and the demo lab can replace. */
  clock: () => Date;
  readonly #journal: Journal<Change>;

  constructor(file: string | null, first: () => FirstSetup, clock: () => Date = () => new Date()) {
    this.clock = clock;
    this.#journal = new Journal(file);
    // The setup is filled part by part from the file. Parts that the file lacks are added afterwards.
    this.setup = {} as CompanySetup;
    for (const changes of this.#journal.commits()) for (const change of changes) this.#apply(change);
    this.#fillMissingParts(first);
  }

  get firstLab(): Lab {
    const [first] = this.labs;
    if (!first) throw new Error('The company has no lab');
    return first;
  }

  lab(id: string): Lab | null {
    return this.labs.find(lab => lab.id === id) ?? null;
  }

  addLab(setup: Setup): Lab {
    this.commit(settingOf(setup.lab.id, setup));
    return this.labs.at(-1) as Lab;
  }

  now(): string {
    return this.clock().toISOString();
  }

  commit(changes: Change[]): void {
    if (changes.length === 0) return;
    this.keep(changes);
    const changed = new Set(changes.flatMap(change => this.#apply(change)));
    for (const lab of changed) lab.tellComputers();
  }

  /**
   * Writes changes to the file without applying them in memory. Call this only for changes that are already applied in memory.
   * For all others, call `commit`, which does both.
   */
  keep(changes: Change[]): void {
    this.#journal.write(changes);
  }

  /**
   * Changes parts of a lab's setup or of the company's setup. Each snapshot whose content changes, in any lab, gets a new
   * revision, so that computers download it again. The changes in `others` are saved in the same step.
   */
  change(lab: Lab, parts: Parts, others: LabChange[]): void {
    const shared = Object.fromEntries(Object.entries(parts).filter(([part]) => isOfCompany(part)));
    const revised = this.labs.flatMap(one =>
      one.revisionsBy(one === lab ? parts : shared).map((change): Change => ({ labId: one.id, ...change })),
    );
    this.commit([...settingOf(lab.id, parts), ...others.map((change): Change => ({ labId: lab.id, ...change })), ...revised]);
  }

  /** Applies a change in memory, and returns the labs that it affects. */
  #apply({ labId, ...change }: Change): Lab[] {
    const lab = this.#labOf(labId, change);
    if (change.kind === 'set' && isOfCompany(change.part)) {
      Object.assign(this.setup, { [change.part]: change.value });
      return this.labs;
    }
    lab.apply(change);
    return [lab];
  }

  /** Returns the lab that the change belongs to, and creates this lab in memory if the change is its first. */
  #labOf(labId: string | undefined, change: LabChange): Lab {
    const held = labId ? this.lab(labId) : this.labs[0];
    if (held) return held;
    if (change.kind !== 'set' || change.part !== 'lab') throw new Error(`The file speaks of an unknown lab: ${labId}`);
    const lab = new Lab(this, { lab: change.value } as Setup);
    this.labs.push(lab);
    return lab;
  }

  /**
   * Adds parts of the setup that are missing in the data file. This happens if the file is new, or if an older version of the
   * server wrote it.
   */
  #fillMissingParts(first: () => FirstSetup): void {
    if (this.labs.length === 0) {
      const setup = first();
      this.commit(settingOf(setup.lab.id, setup));
      return;
    }
    for (const lab of this.labs) {
      const held: object = { ...lab.setup, ...this.setup };
      const empty = emptyLab(lab.setup.lab);
      const missing = [...Object.keys(empty), ...COMPANY_PARTS].filter(part => !(part in held));
      if (missing.length === 0) continue;
      const whole: Record<string, unknown> = { ...(lab === this.firstLab ? first() : empty) };
      this.commit(missing.map(part => ({ labId: lab.id, kind: 'set', part, value: whole[part] })));
      for (const snapshot of SNAPSHOTS) lab.announce(snapshot);
    }
  }
}
