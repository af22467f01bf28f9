import type { Equipment } from '@orvane/contracts';
import { Button, FormFoot, Notice, SaveBar, Section, SectionCards, useKeepDialogOpen } from '@orvane/ui-kit';
import { type ReactNode, useId, useMemo, useState } from 'react';
import { ENTRY_PROBLEMS } from '../../finance/entry-problems.ts';
import { inSide, type Place } from '../../look/page-slots.tsx';
import { containsSentValues } from '../../records/equal-ignoring-empty-fields.ts';
import { requireRowInFreshList } from '../../records/require-row-in-fresh-list.ts';
import { useChange } from '../../records/use-change.ts';
import { useMakeOnce } from '../../records/use-make-once.ts';
import { useRecordForm } from '../../records/use-record-form.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { useSavedRecord } from '../use-saved-record.ts';
import { EquipmentFields } from './equipment-fields.tsx';
import { type EquipmentTexts, equipmentRequest, fieldsOf, orNull } from './equipment-texts.ts';
import type { SourceBridge, VendorChoice } from './vendors.ts';

type EquipmentFormProps = {
  api: Pick<SourceBridge, 'listEquipment' | 'saveEquipment' | 'saveVendor'>;
  /** The machine or tool to edit, or null for a new one. */
  equipment: Equipment | null;
  /**
   * All equipment of the lab before the form is saved. If the response to a save is lost, a comparison with this list shows
   * whether the server has created the new equipment.
   */
  listed: readonly Equipment[];
  suppliers: readonly VendorChoice[];
  supplierCategoryId: string | undefined;
  seesCosts: boolean;
  onSaved: (saved: Equipment) => void;
  onCancel: () => void;
  /** Whether the form is shown in a pane of a screen. Otherwise it is in a dialog. */
  inPane?: boolean;
  /**
   * Content that is shown in the element `side`, or after the fields if `side` is undefined. If the form is in a dialog, this
   * content isn't shown.
   */
  after?: ReactNode;
  canChange?: boolean;
  onDraft?: ReportDraft;
  onFailure?: (error: unknown) => void;
  side?: Place;
  saveSide?: Place;
};

const NO_TYPING = { name: '', phone: '' };

/**
 * The form for one machine or tool. Pass a new `key` whenever another machine or tool is opened. Keep the `key` when a new
 * machine or tool is saved, so that text typed during the save stays.
 */
export function EquipmentForm(props: EquipmentFormProps) {
  const { api, suppliers, supplierCategoryId, seesCosts, inPane = false, canChange = true } = props;
  const { record: piece = null, keep } = useSavedRecord(props.equipment ?? undefined);
  const form = useRecordForm<EquipmentTexts>(useMemo(() => fieldsOf(piece), [piece]));
  const [made, setMade] = useState<readonly VendorChoice[]>([]);
  const [supplier, setSupplier] = useState(NO_TYPING);
  // A retry after a lost response sends the same id, so that the supplier isn't made twice.
  const [supplierId, setSupplierId] = useState(() => crypto.randomUUID());
  const hasSupplier = supplier.name !== '' || supplier.phone !== '';
  const changed = form.changed || hasSupplier;
  const { run, submit, busy, problem, setProblem } = useChange(props.onFailure ?? null, ENTRY_PROBLEMS);
  useKeepDialogOpen(busy);
  useDraft(props.onDraft, changed);
  const fields = useId();

  const makeOnce = useMakeOnce(props.listed);
  async function save() {
    const sent = form.values;
    const made = equipmentRequest(sent, piece, seesCosts);
    if ('problem' in made) return setProblem(made.problem);
    const now = piece && requireRowInFreshList(await api.listEquipment(), ({ id }) => id === piece.id);
    const request = now ? equipmentRequest({ ...fieldsOf(now), ...form.changes }, now, seesCosts) : made;
    if ('problem' in request) return setProblem(request.problem);
    const saved = await (now
      ? api.saveEquipment(request)
      : makeOnce({
          list: api.listEquipment,
          isSent: one => containsSentValues(one, request),
          make: () => api.saveEquipment(request),
          change: ({ id, retired }) => api.saveEquipment({ ...request, id, retired }),
        }));
    keep(saved);
    form.settle(sent);
    props.onSaved(saved);
  }
  async function saveSupplier() {
    if (!api.saveVendor || !supplierCategoryId) return;
    const name = supplier.name.trim();
    if (name === '') return setProblem('Enter the supplier’s name.');
    const phone = orNull(supplier.phone);
    const saved = await api.saveVendor({
      id: supplierId,
      categoryId: supplierCategoryId,
      name,
      phone,
      note: null,
      retired: false,
    });
    setMade(before => [...before, { id: saved.id, name: saved.name }]);
    form.set({ vendorId: saved.id });
    setSupplier(NO_TYPING);
    setSupplierId(crypto.randomUUID());
  }

  const body = (
    <form
      id={fields}
      aria-label="Equipment"
      noValidate
      onSubmit={event => {
        // This form can be opened from within another form. React would pass the event on, and submit that form too.
        event.stopPropagation();
        submit(event, save);
      }}
      className="grid gap-4"
    >
      <EquipmentFields
        piece={piece}
        values={form.values}
        set={form.set}
        suppliers={[...suppliers, ...made]}
        seesCosts={seesCosts}
        startsOpen={inPane || piece !== null}
        newSupplier={
          api.saveVendor && supplierCategoryId
            ? { typed: supplier, set: setSupplier, busy, onSave: () => run(saveSupplier) }
            : null
        }
      />
      {problem && <Notice tone="problem">{problem}</Notice>}
      {!inPane && (
        <FormFoot>
          <Button size="sm" type="submit" variant="primary" busy={busy}>
            Save
          </Button>
          <Button size="sm" disabled={busy} onClick={props.onCancel}>
            Cancel
          </Button>
        </FormFoot>
      )}
    </form>
  );
  if (!inPane) return body;
  return (
    <>
      <SectionCards>
        <Section title="Details">{body}</Section>
      </SectionCards>
      {inSide(props.after, props.side)}
      {inSide(
        <SaveBar
          form={fields}
          busy={busy}
          dirty={changed}
          isNew={piece === null}
          disabled={!canChange}
          onCancel={props.onCancel}
          onDiscard={() => {
            form.discard();
            setSupplier(NO_TYPING);
            setProblem(null);
          }}
        />,
        props.saveSide,
      )}
    </>
  );
}
