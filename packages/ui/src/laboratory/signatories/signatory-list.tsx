/*
 * Shows a searchable card for each signatory, with a way to edit them and to add them to the open
 * department. `SignatoryList` sorts and filters, `SignatoryCard` decides whether the person can
 * have a place in that department, and `Joining` shows either that they have one or the button
 * that gives them one. Nothing is saved here: the callbacks tell the screen, and the new state
 * comes back through `setup` and `signatories`.
 */
import type { ReportSetup } from '@orvane/contracts';
import { MAX_PATIENT_INVOICE_REPORT_SIGNATORIES } from '@orvane/contracts/lab-setup';
import { isPartOfName } from '@orvane/domain';
import { Button, classes, Hint, IconButton, NothingFoundStatus, Pill, SearchField, Section, Surface } from '@orvane/ui-kit';
import { useState } from 'react';
import { useFocusKeepingProps } from '../../keys/use-focus-keeping-props.ts';
import { EditIcon } from '../../look/action-icons.tsx';
import {
  listDepartmentSignatoryIds,
  type Signatory,
  signedDepartmentsText,
  sortSignatories,
  stateOf,
  type UsedDepartment,
} from './signing.ts';

type SignatoryListProps = {
  signatories: readonly Signatory[];
  setup: ReportSetup;
  departments: readonly UsedDepartment[];
  /** The open department, to which signatories can be added. */
  department: UsedDepartment | null;
  /**
   * If false, the buttons for adding disappear and "Signs here" remains. "Edit" stays too, since
   * the dialog also shows the signatory's details.
   */
  canChange: boolean;
  /**
   * True while a change is being saved. It disables the buttons for adding on all cards, so a
   * second change can't be started from here meanwhile.
   */
  busy: boolean;
  onNew: () => void;
  onEdit: (signatory: Signatory) => void;
  onAdd: (signatory: Signatory) => void;
};

/** Lists all signatories. The active ones can be added to the department that is selected on the screen. */
export function SignatoryList(props: SignatoryListProps) {
  const { signatories, canChange, onNew } = props;
  // Separate from the search for departments, so neither search affects the other list.
  const [search, setSearch] = useState('');
  const shown = sortSignatories(signatories).filter(({ name, qualifications }) => isPartOfName(search, [name, qualifications]));
  // Tells an empty lab from a search without a match. The same text is shown on the page and given
  // to `NothingFoundStatus`.
  const nobody = signatories.length === 0 ? 'Nobody signs reports yet. Add someone with New signatory.' : 'Nobody matches.';
  return (
    <Section
      title="Signatories"
      hint={
        <Hint label="Signatories">
          Each person signs only the sections of the departments they are added to, in each department’s order.
        </Hint>
      }
      actions={
        canChange && (
          <Button size="xs" variant="soft" onClick={onNew}>
            <span aria-hidden="true">+</span> New signatory
          </Button>
        )
      }
    >
      <div className="grid gap-2">
        <SearchField
          label="Search signatories"
          placeholder="Search by name or qualifications"
          value={search}
          onChange={event => setSearch(event.target.value)}
        />
        {shown.length === 0 && <p className="text-muted">{nobody}</p>}
        <NothingFoundStatus query={search} text={shown.length === 0 ? nobody : ''} />
        {shown.map(signatory => (
          <SignatoryCard key={signatory.id} signatory={signatory} {...props} />
        ))}
      </div>
    </Section>
  );
}

function SignatoryCard(props: SignatoryListProps & { signatory: Signatory }) {
  const { signatory, setup, departments, department, canChange, busy, onEdit } = props;
  const { id, name, qualifications, hasSignature } = signatory;
  // Null stands for a signatory who can be added. Any other state is shown as a pill, greys the
  // card and hides `Joining`, even for someone who is still in the department's list.
  const state = stateOf(signatory);
  // Pressing the button "Add to …" disables it, and later removes it. As soon as the button is disabled, this hook moves the
  // focus to another button of the card.
  const kept = useFocusKeepingProps<HTMLElement>(busy);
  return (
    <Surface
      {...kept}
      as="section"
      tone="paper"
      aria-label={name}
      className={classes('grid gap-1 px-3 py-2', state !== null && 'bg-sheet text-muted')}
    >
      <div className="flex flex-wrap items-center gap-2">
        <span className="font-semibold wrap-anywhere">{name}</span>
        {state && <Pill tone={state === 'Retired' ? 'neutral' : 'late'}>{state}</Pill>}
        {!state && !hasSignature && <Pill tone="late">No signature</Pill>}
        <span className="ml-auto">
          <IconButton
            icon={<EditIcon />}
            label="Edit"
            name={`Edit ${name}`}
            collapse="always"
            onClick={() => onEdit(signatory)}
          />
        </span>
      </div>
      <p className="text-small wrap-anywhere text-muted">{qualifications || 'No qualifications'}</p>
      <div className="flex flex-wrap items-center justify-between gap-2">
        <span className="text-small wrap-anywhere">Signs for {signedDepartmentsText(setup, departments, id)}</span>
        {state === null && department && (canChange || listDepartmentSignatoryIds(setup, department.code).includes(id)) && (
          <Joining {...props} department={department} />
        )}
      </div>
    </Surface>
  );
}

/**
 * `department` can't be null here, because the card renders `Joining` only if a department is
 * open.
 */
type JoiningProps = SignatoryListProps & { signatory: Signatory; department: UsedDepartment };

/**
 * Without the right to make changes, the card renders this just for people who already sign, so
 * the button below isn't reached.
 */
function Joining({ signatory, setup, department: { code, name }, busy, onAdd }: JoiningProps) {
  const signers = listDepartmentSignatoryIds(setup, code);
  // Comes before the check for a full list. Otherwise the people who sign for a full department
  // would get a disabled button instead of "Signs here".
  if (signers.includes(signatory.id)) return <Pill tone="ok">Signs here</Pill>;
  // At one below the maximum there is still room for one more. From the maximum on, the button is
  // disabled and its title says why.
  const isFull = signers.length >= MAX_PATIENT_INVOICE_REPORT_SIGNATORIES;
  return (
    <Button
      size="xs"
      disabled={busy || isFull}
      title={isFull ? `${MAX_PATIENT_INVOICE_REPORT_SIGNATORIES} sign ${name} already` : undefined}
      onClick={() => onAdd(signatory)}
    >
      Add to {name}
    </Button>
  );
}
