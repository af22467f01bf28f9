import type { SavedVendorCategory, VendorBalance } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { ChoiceGroup, Section, SelectField, TextField } from '@orvane/ui-kit';
import { ContactForm } from '../../records/contact-form.tsx';
import { requireRowInFreshList } from '../../records/require-row-in-fresh-list.ts';
import { useChange } from '../../records/use-change.ts';
import { BUSINESS_CONTACT, useContact } from '../../records/use-contact.ts';
import { useRecordForm } from '../../records/use-record-form.ts';
import { runOneAfterAnother } from '../../saving/run-one-after-another.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';

const NAME_MAX = 120;

const STATUS = [
  { value: 'offered', label: 'Offered' },
  { value: 'retired', label: 'Retired' },
] as const;

export type VendorFormProps = {
  api: Pick<Bridge, 'saveVendor' | 'vendors'>;
  /** The vendor to edit, or null for a new one. */
  row: VendorBalance | null;
  /** The id for a new vendor. It stays the same if saving is repeated, so that the vendor isn't created twice. */
  newId?: string;
  categories: readonly SavedVendorCategory[];
  canChange: boolean;
  /** Called after the server has saved the vendor. Resolves to whether the vendor list was reloaded. */
  onSaved: () => Promise<boolean>;
  onCancel: () => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
};

/** Replaces line breaks by spaces, because the server stores a vendor's note as a single line. */
const onOneLine = (text: string | null) => text?.replaceAll(/[\r\n\t]+/g, ' ') ?? null;

/** The form for a vendor's details. Use the vendor's id as the React key, so that the state resets. */
export function VendorForm(props: VendorFormProps) {
  const { api, row, newId = '', categories, canChange, onSaved, onCancel, onDraft, onFailure } = props;
  const fields = useRecordForm({
    name: row?.name ?? '',
    categoryId: row?.categoryId ?? '',
    retired: row?.retired ?? false,
  });
  const { values, changes, set, settle } = fields;
  const contact = useContact(BUSINESS_CONTACT, row);
  const change = useChange(onFailure, ENTRY_PROBLEMS);

  async function save() {
    const { setProblem } = change;
    const name = values.name.trim();
    if (name === '') return setProblem('Enter a name.');
    if (values.categoryId === '') return setProblem(ENTRY_PROBLEMS.CATEGORY_NOT_FOUND);
    if (contact.problem) return setProblem(contact.problem);
    const now = row && requireRowInFreshList(await api.vendors(), one => one.id === row.id);
    const reach = contact.saved(now);
    await api.saveVendor({
      id: row?.id ?? newId,
      ...(changes.categoryId !== undefined && { categoryId: changes.categoryId }),
      name: now && changes.name === undefined ? now.name : name,
      retired: changes.retired ?? now?.retired ?? false,
      ...reach,
      note: onOneLine(reach.note),
    });
    if (!(await onSaved())) return;
    settle(values);
    contact.settle(contact.values);
  }

  return (
    <ContactForm
      label={row ? `${row.name} details` : 'New vendor'}
      fields={fields}
      contact={contact}
      change={change}
      isNew={row === null}
      canChange={canChange}
      save={() => (row ? runOneAfterAnother(row.id, save) : save())}
      onCancel={onCancel}
      onDraft={onDraft}
    >
      <Section title="Vendor">
        <div className="grid gap-3 sm:grid-cols-2">
          <TextField
            label="Name"
            value={values.name}
            maxLength={NAME_MAX}
            autoFocus={row === null}
            onChange={event => set({ name: event.target.value })}
          />
          <SelectField
            label="Category"
            value={values.categoryId}
            options={[
              { value: '', label: 'Choose a category' },
              ...categories
                .filter(({ id, retired }) => !retired || id === row?.categoryId)
                .map(({ id, name }) => ({ value: id, label: name })),
            ]}
            onChange={categoryId => set({ categoryId })}
          />
          <ChoiceGroup
            legend="For new entries"
            value={values.retired ? 'retired' : 'offered'}
            options={STATUS}
            onChange={status => set({ retired: status === 'retired' })}
          />
        </div>
      </Section>
    </ContactForm>
  );
}
