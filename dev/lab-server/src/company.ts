// All that the server keeps: a company with its people and its labs, in one file.
// Every change is one commit: written to the file first, then held, then told to the computers that listen.
import { emptyLab } from './empty-lab.ts';
import { Journal } from './journal.ts';
import { Lab, type LabChange, type Parts } from './lab.ts';
import { Sessions } from './sessions.ts';
import type { CompanySetup, Setup } from './setup.ts';
import { SNAPSHOTS } from './snapshots.ts';

/** A company's first lab, and the company around it. */
export type FirstSetup = Setup & CompanySetup;

/** Files of the time when there was one lab name none; their changes are the first lab's. */
type Change = { labId?: string } & LabChange;

const COMPANY_PARTS = ['people', 'masterTests', 'departments', 'analytes'] as const satisfies (keyof CompanySetup)[];
const isOfCompany = (part: string): boolean => COMPANY_PARTS.some(one => one === part);

const settingOf = (labId: string, parts: Parts): Change[] =>
  Object.entries(parts).map(([part, value]) => ({ labId, kind: 'set', part, value }));

export class Company {
  readonly labs: Lab[] = [];
  readonly sessions = new Sessions();
  readonly setup: Readonly<CompanySetup>;
  /** What time it is for the server; tests and the demo lab set it. */
  clock: () => Date;
  readonly #journal: Journal<Change>;

  constructor(file: string | null, first: () => FirstSetup, clock: () => Date = () => new Date()) {
    this.clock = clock;
    this.#journal = new Journal(file);
    // Filled part by part from the file, and then with what the file lacks.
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

  /** Writes changes to the file that are held already. */
  keep(changes: Change[]): void {
    this.#journal.write(changes);
  }

  /** Replaces parts of a lab's set-up or of the company's, which may stand in the snapshots of every lab. */
  change(lab: Lab, parts: Parts, others: LabChange[]): void {
    const shared = Object.fromEntries(Object.entries(parts).filter(([part]) => isOfCompany(part)));
    const revised = this.labs.flatMap(one =>
      one.revisionsBy(one === lab ? parts : shared).map((change): Change => ({ labId: one.id, ...change })),
    );
    this.commit([...settingOf(lab.id, parts), ...others.map((change): Change => ({ labId: lab.id, ...change })), ...revised]);
  }

  /** Answers the labs that the change concerns. */
  #apply({ labId, ...change }: Change): Lab[] {
    const lab = this.#labOf(labId, change);
    if (change.kind === 'set' && isOfCompany(change.part)) {
      Object.assign(this.setup, { [change.part]: change.value });
      return this.labs;
    }
    lab.apply(change);
    return [lab];
  }

  /** A lab begins with its name. */
  #labOf(labId: string | undefined, change: LabChange): Lab {
    const held = labId ? this.lab(labId) : this.labs[0];
    if (held) return held;
    if (change.kind !== 'set' || change.part !== 'lab') throw new Error(`The file speaks of an unknown lab: ${labId}`);
    const lab = new Lab(this, { lab: change.value } as Setup);
    this.labs.push(lab);
    return lab;
  }

  /** A part that is newer than the file would be undefined in every lab that was opened before it. */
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
