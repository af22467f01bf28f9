import { Dialog } from '@orvane/ui-kit';
import { EquipmentForm } from './equipment-form.tsx';
import { OutlabForm } from './outlab-form.tsx';
import { equipmentChoice, vendorChoice } from './source-choice.ts';
import type { MadeKind } from './source-field.tsx';
import type { Sources } from './use-source-kit.ts';
import type { SourceBridge } from './vendors.ts';

export const MAKE_TITLE: Record<MadeKind, string> = { equipment: 'New equipment', outlab: 'New outlab' };

type MakeSourceProps = {
  kind: MadeKind;
  /**
   * The lists of equipment and outside labs that can run tests. After saving, this form adds the new equipment or outside lab to
   * its list.
   */
  sources: Sources;
  api: SourceBridge;
  seesCosts: boolean;
  /** Called with the new equipment or outside lab, as a value for the field "Runs on". */
  onMade: (choice: string) => void;
  onCancel: () => void;
};

/** The form for adding equipment or an outside lab while the user chooses where a test runs. */
export function MakeSource({ kind, sources, api, seesCosts, onMade, onCancel }: MakeSourceProps) {
  const { kit, addEquipment, addOutlab } = sources;
  const { saveVendor } = api;
  if (kind === 'outlab' && saveVendor)
    return (
      <OutlabForm
        api={{ saveVendor }}
        outlabCategoryId={kit.outlabCategoryId}
        onSaved={saved => {
          addOutlab(saved);
          onMade(vendorChoice(saved));
        }}
        onCancel={onCancel}
      />
    );
  return (
    <EquipmentForm
      api={api}
      equipment={null}
      listed={kit.equipment}
      suppliers={kit.suppliers}
      supplierCategoryId={kit.supplierCategoryId}
      seesCosts={seesCosts}
      onSaved={saved => {
        addEquipment(saved);
        onMade(equipmentChoice(saved));
      }}
      onCancel={onCancel}
    />
  );
}

/** A dialog with the form for new equipment or a new outside lab. It opens on top of another form, which stays as it is. */
export const MakeSourceDialog = ({ kind, ...rest }: Omit<MakeSourceProps, 'kind'> & { kind: MadeKind | null }) => (
  <Dialog open={kind !== null} title={kind ? MAKE_TITLE[kind] : ''} width="md" onClose={rest.onCancel}>
    {kind && <MakeSource {...rest} kind={kind} />}
  </Dialog>
);
