/*
 * Shows the controls for a letterhead's colours, page background and header shape, and reports
 * each choice as a complete new design. The panel keeps no copy of the design: it draws what it is
 * given, and a choice shows only once the parent passes the changed design back. Page and shape
 * choices replace fields of the background, while colour choices go through applyColourSet,
 * because they also recolour elements. Each change carries a key, which is null for a single click
 * and a fixed name for sliders and the colour field.
 */
import { LETTERHEAD_COLOUR_SETS, type LetterheadBackground, type LetterheadDesign } from '@orvane/contracts';
import { Button, ColourFieldWithHiddenLabel, classes, filterPillLook, SECTION_TITLE } from '@orvane/ui-kit';
import { useRef } from 'react';
import { applyColourSet, inkWarning, ownColours, tooLightForWhiteText } from './colours.ts';
import { CheckRow, Choice, Note, PanelSection, Slider } from './controls.tsx';

/**
 * Pairs of stored value and visible words, in the order shown. `as const` keeps the values as
 * literal types, so Choice hands back a value that fits the design without a cast.
 */
const PAGES = [
  ['none', 'Plain'],
  ['tint', 'Tint'],
  ['watermark', 'Watermark'],
] as const;
const SHAPES = [
  ['none', 'None'],
  ['band', 'Band'],
  ['wave', 'Wave'],
  ['diagonal', 'Diagonal'],
  ['double', 'Double rule'],
] as const;
const TONES = [
  ['soft', 'Soft'],
  ['strong', 'Strong'],
] as const;
const PATTERNS = [
  ['none', 'None'],
  ['dots', 'Dots'],
  ['lines', 'Lines'],
  ['hex', 'Hex'],
] as const;

/**
 * Sets offered as buttons, in this order. The values 'custom' and 'logo' also occur as a design's
 * set, but they have no fixed colours to look up, so ColourSets draws them separately.
 */
const SET_IDS = ['teal', 'maroon', 'navy', 'green', 'charcoal'] as const satisfies (keyof typeof LETTERHEAD_COLOUR_SETS)[];

type BackgroundPanelProps = {
  design: LetterheadDesign;
  /** Whether the lab has a logo and the design shows it. */
  hasLogo: boolean;
  /** True while the main colour of the logo is being read, to match the design to it. */
  matching: boolean;
  /**
   * Replaces the standard hint below the match button unless it is null.
   */
  matchMessage: string | null;
  /**
   * Receives the whole design, not just the changed part. Steps of one drag share a key, such as
   * 'depth'.
   */
  onChange: (design: LetterheadDesign, key: string | null) => void;
  onMatch: () => void;
};

export function BackgroundPanel(props: BackgroundPanelProps) {
  const { design, hasLogo, onChange } = props;
  const { background } = design;
  const { page, watermarkPercent, shape, depth, tone, pattern, repeatAtFooter } = background;
  // Merges the change into the current background, so fields whose controls are hidden keep their
  // values. For example, a depth of 25 survives a switch to 'none' and is back when 'band' is
  // chosen again.
  const set = (change: Partial<LetterheadBackground>, key: string | null = null) =>
    onChange({ ...design, background: { ...background, ...change } }, key);
  // A double rule has a tone and can repeat at the footer, but it gets no depth or pattern
  // controls. inkWarning ignores depth for it too.
  const hasDepth = shape === 'band' || shape === 'wave' || shape === 'diagonal';
  // Depends on the page as well as the shape, so a tinted page shows the warning in the shape
  // section even when the shape is 'none'.
  const warning = inkWarning(background);

  return (
    <div className="grid grid-cols-1 gap-4">
      <ColourSets {...props} />
      <PanelSection title="Page background">
        <Choice label="Page background" value={page} options={PAGES} onChange={chosen => set({ page: chosen })} />
        {page === 'watermark' && (
          <>
            <Slider
              label={`Watermark strength · ${watermarkPercent} %`}
              value={watermarkPercent}
              min={0}
              max={30}
              onChange={percent => set({ watermarkPercent: percent }, 'wm')}
            />
            <Note>{hasLogo ? 'Your logo, faded behind the results.' : 'Shows the lab name until you upload a logo.'}</Note>
          </>
        )}
      </PanelSection>
      <PanelSection title="Header shape">
        <Choice label="Header shape" value={shape} options={SHAPES} onChange={chosen => set({ shape: chosen })} />
        {hasDepth && (
          <Slider
            label={`Depth · ${depth} mm`}
            value={depth}
            min={0}
            max={60}
            onChange={millimetres => set({ depth: millimetres }, 'depth')}
          />
        )}
        {shape !== 'none' && (
          <>
            <span className={SECTION_TITLE}>Tone</span>
            <Choice label="Tone" value={tone} options={TONES} onChange={chosen => set({ tone: chosen })} />
          </>
        )}
        {hasDepth && (
          <>
            <span className={SECTION_TITLE}>Pattern on the shape</span>
            <Choice label="Pattern" value={pattern} options={PATTERNS} onChange={chosen => set({ pattern: chosen })} />
          </>
        )}
        {shape !== 'none' && (
          <CheckRow
            label="Repeat at the footer"
            checked={repeatAtFooter}
            onChange={checked => set({ repeatAtFooter: checked })}
          />
        )}
        {warning && (
          <div role="status" className="rounded-field bg-late-tint px-3 py-2 text-small text-late">
            <strong className="block">Heavy on ink</strong>
            {warning}
          </div>
        )}
      </PanelSection>
    </div>
  );
}

function ColourSets({ design, hasLogo, matching, matchMessage, onChange, onMatch }: BackgroundPanelProps) {
  // With the set 'logo', an extra pill shows these colours. It only displays the state and has no
  // click handler; the match button below starts the matching.
  const { colours } = design.background;
  const isOwn = colours.set === 'custom';
  const pickOwn = useOwnColour(design, onChange);
  return (
    <PanelSection title="Colour set">
      <div role="group" aria-label="Colour set" className="flex flex-wrap gap-1.5">
        {SET_IDS.map(id => {
          // Contains a label besides the colours. applyColourSet copies just the fields that a
          // design may hold, so spreading this object into its argument does no harm.
          const set = LETTERHEAD_COLOUR_SETS[id];
          // Also blocks the click: pressing the active set again reports no change.
          const isOn = colours.set === id;
          return (
            <button
              key={id}
              type="button"
              aria-pressed={isOn}
              onClick={() => isOn || onChange(applyColourSet(design, { set: id, ...set }), null)}
              className={filterPillLook('sm', isOn)}
            >
              <Swatch strong={set.strong} soft={set.soft} />
              {set.label}
            </button>
          );
        })}
        {colours.set === 'logo' && (
          <button type="button" aria-pressed="true" className={filterPillLook('sm', true)}>
            <Swatch strong={colours.strong} soft={colours.soft} />
            From your logo
          </button>
        )}
        <span className={classes('relative outline-accent has-focus-visible:outline-2', filterPillLook('sm', isOwn))}>
          {isOwn ? <Swatch strong={colours.strong} soft={colours.soft} /> : <AnySwatch />}
          Your own colour
          <ColourFieldWithHiddenLabel cover label="Your own colour" value={colours.strong} onChange={pickOwn} />
        </span>
      </div>
      {isOwn && tooLightForWhiteText(colours.strong) && (
        <Note tone="late">
          This colour is light: white text on a strong band may be hard to read. A darker one prints clearer.
        </Note>
      )}
      <Button size="sm" disabled={!hasLogo || matching} onClick={onMatch} className="justify-self-start">
        Match my logo
      </Button>
      <Note>{matchMessage ?? (hasLogo ? MATCH : UPLOAD_FIRST)}</Note>
    </PanelSection>
  );
}

const MATCH = 'Picks the main colour from your logo and recolours the page.';
const UPLOAD_FIRST = 'Upload a logo first, then this picks its main colour.';

/**
 * Applies each colour that the user tries to the original design, not to the previous result. Otherwise, elements that once got
 * the same colour would always change together from then on.
 */
function useOwnColour(design: LetterheadDesign, onChange: BackgroundPanelProps['onChange']) {
  // `first` is the design before the user began trying colours, and `last` is the latest result
  // passed to onChange. A ref is enough, because nothing drawn depends on it.
  const run = useRef<{ first: LetterheadDesign; last: LetterheadDesign } | null>(null);
  return (colour: string) => {
    if (colour === design.background.colours.strong) return;
    // The run continues only if the parent returned the very object reported last. Any other edit
    // yields a different object and starts a new run from there. Example: texts are #0b6b6b (the
    // strong colour) and #a14a00, and the user drags across #a14a00 to #7a1f2b. Starting from
    // `first`, only the first text ends as #7a1f2b; starting from `last`, both would.
    const first = run.current?.last === design ? run.current.first : design;
    const last = applyColourSet(first, { set: 'custom', ...ownColours(colour) });
    // Must hold the same object that onChange gets, since the next call compares by reference.
    run.current = { first, last };
    onChange(last, 'own-colour');
  };
}

function Swatch({ strong, soft }: { strong: string; soft: string }) {
  return (
    <span aria-hidden="true" className="mr-1.5 inline-flex overflow-hidden rounded-full border border-edge">
      <span className="h-3 w-2" style={{ backgroundColor: strong }} />
      <span className="h-3 w-2" style={{ backgroundColor: soft }} />
    </span>
  );
}

/**
 * Starts and ends with the same red, so the circle closes without a visible seam.
 */
const WHEEL = 'conic-gradient(#c0392b, #d68910, #229954, #1f618d, #7d3c98, #c0392b)';

/**
 * Stands in for Swatch while the design doesn't use an own colour.
 */
function AnySwatch() {
  return <span aria-hidden="true" className="mr-1.5 size-3 rounded-full" style={{ backgroundImage: WHEEL }} />;
}
