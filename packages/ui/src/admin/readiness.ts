// Works out how far a new lab is with its setup, from the data that other screens also read.
import type { CatalogTest, LabReadiness } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { hasMarkingRule, hasRangesNotInForce, takesRules } from '../catalog/rules/coverage.ts';
import { departmentsInUse, listDepartmentSignatoryIds, stateOf } from '../laboratory/signatories/signing.ts';
import type { GroupId } from '../menu/placements.ts';
import { count } from '../words/count.ts';
import { joinWithDots } from '../words/join-with-dots.ts';
import { formatPercent } from '../words/money-text.ts';
import { codeOf } from '../words/refusal.ts';

export type ReadinessStep = {
  id: string;
  title: string;
  /** What the lab has set up so far in this step, such as "2 computers". */
  state: string;
  /** Whether the lab's data shows that this setup step is done, even if nobody has marked it as done. */
  seen: boolean;
  done: boolean;
  /** Whether the lab's setup can count as finished without this step. */
  optional: boolean;
  /** Whether users can press "Done as it is" to mark the step as done without changing anything. */
  markable: boolean;
  /** The menu entry of the screen where this step is done. */
  place: { group: GroupId; entry: string };
};

export type Readiness = {
  steps: ReadinessStep[];
  marks: LabReadiness;
  required: number;
  doneCount: number;
  /**
   * True if some steps of the setup checklist are missing because a request failed. Steps that the user isn't allowed to see
   * don't count.
   */
  incomplete: boolean;
};

type Api = Pick<
  Bridge,
  | 'getSettings'
  | 'listPatientInvoiceReportSignatories'
  | 'getReportSetup'
  | 'getInvoicingSetup'
  | 'listCatalogTests'
  | 'listEquipment'
  | 'listStaff'
  | 'listLabComputers'
>;

type Found = Omit<ReadinessStep, 'done' | 'optional' | 'markable' | 'place'> & {
  optional?: true;
  markable?: true;
  entry: string;
};

const STARTER = 'Machine 1';

/**
 * Loads the checklist for setting up a new lab. Throws only if the settings can't be loaded. If another request fails, its steps
 * are missing.
 */
export async function readReadiness(api: Api): Promise<Readiness> {
  let incomplete = false;
  /** Returns null if the request fails. The steps of the checklist that need its data are then left out. */
  const maybe = <Answer>(read: Promise<Answer>): Promise<Answer | null> =>
    read.catch(error => {
      if (codeOf(error) !== 'FORBIDDEN') incomplete = true;
      return null;
    });

  const [settings, signatories, reports, invoicing, tests, equipment, staff, computers] = await Promise.all([
    api.getSettings(),
    maybe(api.listPatientInvoiceReportSignatories()),
    maybe(api.getReportSetup()),
    maybe(api.getInvoicingSetup()),
    maybe(api.listCatalogTests()),
    maybe(api.listEquipment()),
    maybe(api.listStaff()),
    maybe(api.listLabComputers()),
  ]);
  const marks = settings.readiness;
  const sold = tests?.filter(test => test.active);
  const starters = equipment && startersOf(equipment);

  const found: (Found | false | null | undefined)[] = [
    {
      id: 'lab-details',
      title: 'The lab’s details for the letterhead',
      state: settings.labDetails?.labName ?? 'Not saved yet',
      seen: settings.labDetails !== null,
      entry: 'general',
    },
    {
      id: 'logo',
      title: 'A logo',
      state: settings.logo ? 'Saved' : 'None yet',
      seen: Boolean(settings.logo),
      optional: true,
      markable: true,
      entry: 'general',
    },
    signatories &&
      signatoryStep(
        signatories.filter(one => stateOf(one) === null).length,
        // With manual approval, an approver who is a signatory signs the report, even if its department has no signatory. With
        // automatic approval, nobody would sign it.
        tests && reports?.approvalMode === 'automatic'
          ? departmentsInUse(tests, []).filter(({ code }) => listDepartmentSignatoryIds(reports, code).length === 0).length
          : 0,
      ),
    sold && rangesStep(sold.filter(lacksActiveRanges).length),
    invoicing && taxStep(invoicing.taxRateBp, marks.done.includes('tax-rate')),
    sold && pricesStep(sold.filter(test => test.suggestedPricePaise === test.pricePaise).length),
    sold && starters && equipmentStep(sold.filter(test => starters.has(test.defaultSourceId)).length),
    staff && staffStep(staff.filter(one => one.deactivatedAt === null && one.staffRoleIds.length > 0).length),
    computers && computersStep(computers.labComputers.filter(one => !one.retiredAt && one.blockedAt === null).length),
  ];
  const steps = found
    .filter(step => !!step)
    .map(({ entry, optional = false, markable = false, ...step }) => ({
      ...step,
      optional,
      markable,
      done: step.seen || (markable && marks.done.includes(step.id)),
      place: { group: 'setup' as const, entry },
    }));
  const required = steps.filter(step => !step.optional);
  return { steps, marks, required: required.length, doneCount: required.filter(step => step.done).length, incomplete };
}

const signatoryStep = (signing: number, unsigned: number): Found => ({
  id: 'signatory',
  title: 'Someone to sign the reports',
  state:
    signing === 0
      ? 'Nobody yet'
      : joinWithDots(
          count(signing, 'signatory', 'signatories'),
          unsigned > 0 && `nobody signs for ${count(unsigned, 'department', 'departments')}`,
        ),
  seen: signing > 0,
  entry: 'signatories',
});

/** Whether a test has numeric results that may be printed without H or L, because their ranges are missing or not active. */
const lacksActiveRanges = (test: CatalogTest) => {
  const { parameters } = test.content;
  return hasRangesNotInForce(test) || (parameters.some(takesRules) && !parameters.some(hasMarkingRule));
};

const rangesStep = (lacking: number): Found => ({
  id: 'ranges',
  title: 'Ranges that mark results H or L',
  state:
    lacking === 0
      ? 'Active for every test with numbers'
      : `${count(lacking, 'test has', 'tests have')} missing or inactive ranges`,
  seen: lacking === 0,
  // If this step were required, it would bring the checklist back to Home in labs that finished it long ago.
  optional: true,
  markable: true,
  entry: 'catalog',
});

const taxStep = (taxRateBp: number, isMarked: boolean): Found => ({
  id: 'tax-rate',
  title: 'The tax rate',
  state: taxRateBp > 0 ? formatPercent(taxRateBp) : isMarked ? 'No tax: kept at 0%' : '0%, not yet looked at',
  seen: taxRateBp > 0,
  markable: true,
  entry: 'charges',
});

const pricesStep = (suggested: number): Found => ({
  id: 'prices',
  title: 'Prices looked at',
  state: suggested === 0 ? 'Every price set by the lab' : `${count(suggested, 'test', 'tests')} still at the suggested price`,
  seen: suggested === 0,
  markable: true,
  entry: 'catalog',
});

/**
 * Returns the `sourceId` of each starter machine. Every new lab gets such a machine for its first tests. The machine has no
 * brand, model or serial number.
 */
const startersOf = (equipment: Awaited<ReturnType<Api['listEquipment']>>): Set<string> =>
  new Set(
    equipment
      .filter(({ retired, name, brand, model, serial }) => !retired && name === STARTER && !brand && !model && !serial)
      .map(({ sourceId }) => sourceId),
  );

const equipmentStep = (onStarter: number): Found => ({
  id: 'equipment',
  title: 'Tests run on the lab’s own equipment',
  state:
    onStarter === 0
      ? 'Every test on a named piece or outlab'
      : `${count(onStarter, 'test runs', 'tests run')} on the starter ${STARTER}`,
  seen: onStarter === 0,
  markable: true,
  entry: 'equipment',
});

const staffStep = (working: number): Found => ({
  id: 'staff',
  title: 'The people who work here, with their roles',
  state: `${count(working, 'person', 'people')} with a role`,
  seen: working >= 2,
  entry: 'staff-roles',
});

const computersStep = (inUse: number): Found => ({
  id: 'computers',
  title: 'Every counter’s computer',
  state: count(inUse, 'computer', 'computers'),
  seen: inUse >= 2,
  optional: true,
  markable: true,
  entry: 'computers',
});
