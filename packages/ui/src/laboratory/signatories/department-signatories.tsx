import { MAX_PATIENT_INVOICE_REPORT_SIGNATORIES } from '@orvane/contracts/lab-setup';
import { DataTable, Hint, IconButton, isFocusLost, Notice, RecordCard, Section, type TableColumn } from '@orvane/ui-kit';
import { type FocusEvent, useEffect, useRef } from 'react';
import { DownIcon, RemoveIcon, UpIcon } from '../../look/action-icons.tsx';
import { moveSigner, removeSigner, type Signatory, type SignersChange, type UsedDepartment } from './signing.ts';

/** A signatory of a department. `place` is the position in printing order, from 1. */
type Signer = Pick<Signatory, 'id' | 'name' | 'qualifications'> & { place: number };

const COLUMNS: readonly TableColumn<Signer>[] = [
  { key: 'order', header: 'Order', width: '5rem', sortValue: ({ place }) => place, cell: ({ place }) => place },
  {
    key: 'signatory',
    header: 'Signatory',
    wrap: true,
    sortValue: ({ name }) => name,
    cell: ({ name }) => <b>{name}</b>,
  },
  {
    key: 'qualifications',
    header: 'Qualifications',
    wrap: true,
    sortValue: ({ qualifications }) => qualifications,
    cell: ({ qualifications }) => qualifications || '—',
  },
];

type DepartmentSignatoriesProps = {
  department: UsedDepartment;
  /** The department's signatories in printing order. */
  signers: readonly Omit<Signer, 'place'>[];
  /** Whether the user may move and remove signatories now. False while a change is being saved. */
  canMove: boolean;
  /** Why the last change was refused. */
  problem: string | null;
  onChange: (change: SignersChange) => void;
};

/** Lists the people who sign one department's sections of a report. The user can change their printing order or remove them. */
export function DepartmentSignatories({ department, signers, canMove, problem, onChange }: DepartmentSignatoriesProps) {
  const { name } = department;
  const focus = useButtonsFocus(canMove);
  return (
    <div {...focus} className="grid gap-4">
      <RecordCard
        label="Department card"
        title={name}
        line={
          signers.length === 0 ? 'Reports print this department without a signature' : 'Its sections are signed in this order'
        }
        facts={[{ label: 'Signatories', value: `${signers.length} of ${MAX_PATIENT_INVOICE_REPORT_SIGNATORIES}` }]}
      />
      <Section
        title="In printing order"
        hint={
          <Hint label="In printing order">Each person signs only the sections of their own departments, in the order shown.</Hint>
        }
      >
        <div className="grid gap-2">
          {signers.length === 0 && (
            <Notice tone="problem">
              No signatory. Reports print this department without one. Add someone from the list on the right.
            </Notice>
          )}
          {problem && <Notice tone="problem">{problem}</Notice>}
          <DataTable
            label={`Signatories of ${name}`}
            columns={COLUMNS}
            rows={signers.map((signer, index) => ({ ...signer, place: index + 1 }))}
            rowKey={({ id }) => id}
            pageSize={0}
            fill={false}
            empty="None chosen."
            actionsWidth="7rem"
            actions={({ id, name, place }) => (
              <span className="inline-flex gap-1">
                <IconButton
                  icon={<UpIcon />}
                  label="Up"
                  name={`Move ${name} up`}
                  disabled={!canMove || place === 1}
                  onClick={() => onChange(moveSigner(id, -1))}
                />
                <IconButton
                  icon={<DownIcon />}
                  label="Down"
                  name={`Move ${name} down`}
                  disabled={!canMove || place === signers.length}
                  onClick={() => onChange(moveSigner(id, 1))}
                />
                <IconButton
                  icon={<RemoveIcon />}
                  label="Remove"
                  name={`Remove ${name}`}
                  disabled={!canMove}
                  onClick={() => onChange(removeSigner(id))}
                />
              </span>
            )}
          />
        </div>
      </Section>
    </div>
  );
}

/**
 * The pressed button is disabled while its change is being saved. Afterwards, this hook gives the focus back to the button, or to
 * another one if the button stays disabled.
 */
function useButtonsFocus(canMove: boolean) {
  const section = useRef<HTMLDivElement>(null);
  const pressed = useRef<string | null>(null);
  useEffect(() => {
    if (!canMove || pressed.current === null || !isFocusLost()) return;
    const working = [...(section.current?.querySelectorAll<HTMLButtonElement>('td button:enabled') ?? [])];
    (working.find(button => button.getAttribute('aria-label') === pressed.current) ?? working[0])?.focus();
  }, [canMove]);
  return {
    ref: section,
    onFocus({ target }: FocusEvent) {
      pressed.current = target.getAttribute('aria-label');
    },
    onBlur({ relatedTarget }: FocusEvent) {
      if (relatedTarget) pressed.current = null;
    },
  };
}
