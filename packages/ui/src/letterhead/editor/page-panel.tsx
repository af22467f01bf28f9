import { type LetterheadDesign, type LetterheadUses, MM } from '@orvane/contracts';
import { count } from '../../words/count.ts';
import { RECEIPTS_NOTE, USE_NAME, USES, type Use } from '../letterhead-list.ts';
import { CheckRow, Note, NumberField, PanelSection } from './controls.tsx';
import { PREPRINTED_NOTE } from './designer-page.tsx';

type PagePanelProps = {
  design: LetterheadDesign;
  /** What this letterhead is used for now: reports, invoices, both or neither. */
  inUse: LetterheadUses;
  /**
   * The documents (reports, invoices) that the user has ticked for this letterhead, in addition to those in `inUse`. The
   * letterhead is used for them once the user presses "Use this".
   */
  ticked: LetterheadUses;
  busy: boolean;
  /** The number of texts, pictures and other elements that overlap the area where the report's text is printed. */
  overReport: number;
  onChange: (design: LetterheadDesign, key: string | null) => void;
  onTick: (use: Use) => void;
};

/** The panel with the letterhead's page settings, such as the height of the header. It is shown while no element is selected. */
export function PagePanel({ design, inUse, ticked, busy, overReport, onChange, onTick }: PagePanelProps) {
  const { headerHeight, footerHeight, preprinted } = design;
  return (
    <div className="grid grid-cols-1 gap-4">
      <PanelSection title="Page">
        <Note>A4. Click anything on the page to change it, or drag it to move.</Note>
        <NumberField
          label="Header height"
          unit="mm"
          min={10}
          max={120}
          value={headerHeight / MM}
          onCommit={mm => onChange({ ...design, headerHeight: mm * MM }, 'hdr')}
        />
        <NumberField
          label="Footer height"
          unit="mm"
          min={0}
          max={80}
          value={footerHeight / MM}
          onCommit={mm => onChange({ ...design, footerHeight: mm * MM }, 'ftr')}
        />
        {overReport > 0 && <Note tone="late">{count(overReport, 'item', 'items')} over the report</Note>}
      </PanelSection>
      <PanelSection title="Print it on">
        {USES.map(use => (
          <CheckRow
            key={use}
            label={USE_NAME[use]}
            note={inUse[use] ? 'Always needs one: to stop, switch on another letterhead' : undefined}
            checked={inUse[use] || ticked[use]}
            disabled={inUse[use] || busy}
            onChange={() => onTick(use)}
          />
        ))}
        <Note>{RECEIPTS_NOTE}</Note>
      </PanelSection>
      <PanelSection title="Paper">
        <CheckRow
          label="We print on pre-printed paper"
          note={
            preprinted
              ? PREPRINTED_NOTE
              : 'Turn on if your paper already has the letterhead. The space is kept, nothing is printed in it.'
          }
          checked={preprinted}
          onChange={checked => onChange({ ...design, preprinted: checked }, null)}
        />
      </PanelSection>
    </div>
  );
}
