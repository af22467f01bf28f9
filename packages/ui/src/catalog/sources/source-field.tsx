import { Button, SECTION_TITLE, SelectField } from '@orvane/ui-kit';
import { equipmentChoice, NEW_EQUIPMENT, NEW_OUTLAB, sourceOptions } from './source-choice.ts';
import type { SourceKit } from './use-source-kit.ts';
import type { SourceBridge } from './vendors.ts';

/** The kinds of record that the user can add while choosing where a test runs. */
export type MadeKind = 'equipment' | 'outlab';

type SourceFieldProps = {
  label: string;
  /** Use 'hidden' in a table cell. The label is then only read by screen readers. */
  labelStyle?: 'stacked' | 'hidden';
  value: string;
  kit: SourceKit;
  api: Pick<SourceBridge, 'saveVendor'>;
  /** Whether an empty value means the first equipment in the lab's list. */
  blankIsFirst?: boolean;
  onChange: (choice: string) => void;
  onMake: (kind: MadeKind) => void;
};

/** The field in which the user chooses what runs a test: the lab's equipment or an outside lab. */
export function SourceField(props: SourceFieldProps) {
  const { label, labelStyle = 'stacked', value, kit, api, blankIsFirst = false, onChange, onMake } = props;
  const first = kit.equipment.find(({ retired }) => !retired);
  const lead = blankIsFirst && !first ? [{ value: '', label: 'The lab’s first equipment' }] : [];
  if (!first && kit.outlabs.length === 0 && lead.length === 0)
    return (
      <div role="group" aria-label={label} className="grid justify-items-start gap-1.5">
        {labelStyle === 'stacked' && <div className={SECTION_TITLE}>{label}</div>}
        <p className="text-small whitespace-normal text-muted">The lab has no equipment or outlab yet. Make one:</p>
        <div className="flex flex-wrap gap-2">
          <Button size="sm" onClick={() => onMake('equipment')}>
            New equipment…
          </Button>
          {api.saveVendor && (
            <Button size="sm" onClick={() => onMake('outlab')}>
              New outlab…
            </Button>
          )}
        </div>
      </div>
    );
  return (
    <SelectField
      label={label}
      labelStyle={labelStyle}
      {...(labelStyle === 'hidden' && { size: 'sm' as const })}
      // If nothing is chosen yet, the first equipment is shown as selected, but `value` stays empty. Otherwise the form would
      // seem to have unsaved changes.
      value={blankIsFirst && value === '' && first ? equipmentChoice(first) : value}
      options={sourceOptions(kit, api, lead)}
      onChange={choice => {
        if (choice === NEW_EQUIPMENT) onMake('equipment');
        else if (choice === NEW_OUTLAB) onMake('outlab');
        else onChange(choice);
      }}
    />
  );
}
