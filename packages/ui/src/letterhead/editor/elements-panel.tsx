/*
 * Offers what can be put on a letterhead page and lists what is already there. The chip tables
 * drive the buttons: a click runs `add`, which builds the element, sends the new design up and
 * then reports the new id. Templates and uploaded files are handed to the caller, which has to
 * change the design itself. In the list, each row gets a note from `layerNote`, and a click
 * reports that element's id.
 */
import type { LetterheadDesign, LetterheadElement } from '@orvane/contracts';
import { type LetterheadTemplate, PAGE_HEIGHT } from '@orvane/templates';
import { Button, classes, FileButton } from '@orvane/ui-kit';
import { Note, PanelSection } from './controls.tsx';
import { elementName } from './element-names.ts';
import { addElement, type NewElementKind, newElement } from './elements.ts';
import { UPLOAD_TYPES } from './logo-pixels.ts';

const TEMPLATES: readonly (readonly [LetterheadTemplate, string])[] = [
  ['band', 'Band'],
  ['centre', 'Centred'],
  ['side', 'Side stripe'],
];

/**
 * Each pair holds the kind passed to `newElement` and the words on the button. A kind that
 * `newElement` doesn't know fails the type check.
 */
type Chips = readonly (readonly [NewElementKind, string])[];
const ADD: Chips = [
  ['heading', 'Heading'],
  ['text', 'Text'],
  ['logo', 'Logo'],
  ['line', 'Line'],
  ['box', 'Box'],
  ['stamp', 'Stamp area'],
];
const LAB_CHIPS: Chips = [
  ['lab.name', 'Lab name'],
  ['lab.address', 'Address'],
  ['lab.phone', 'Phone'],
  ['lab.email', 'Email'],
  ['lab.registration', 'Registration no.'],
  ['malayalam', 'Name in Malayalam'],
];
/**
 * The labels show the placeholder, but the added text can be longer: '{number}' adds 'Report no.
 * {number}'.
 */
const FIELD_CHIPS: Chips = [
  ['page', '{page} of {pages}'],
  ['printed', '{printed}'],
  ['number', '{number}'],
];

type ElementsPanelProps = {
  design: LetterheadDesign;
  /** The ids of the letterhead's elements that overlap the space for the report's text. */
  overReport: readonly string[];
  /**
   * Disables only the upload button; chips and templates stay usable.
   */
  busy: boolean;
  onChange: (design: LetterheadDesign, key: string | null) => void;
  onTemplate: (template: LetterheadTemplate) => void;
  /**
   * Called after `onChange`, when the design with this id has already been sent up.
   */
  onAdded: (id: string) => void;
  onUpload: (file: File) => void;
  onPick: (id: string) => void;
};

/** The panel for editing a letterhead: the templates, the elements that can be added, and a list of the elements on the page. */
export function ElementsPanel({ design, overReport, busy, onChange, onTemplate, onAdded, onUpload, onPick }: ElementsPanelProps) {
  // The null key makes each added element its own undo step. The id comes from `el`, because
  // `design` still lacks the new element here.
  function add(kind: NewElementKind) {
    const el = newElement(design, kind);
    onChange(addElement(design, el), null);
    onAdded(el.id);
  }
  const chips = (kinds: Chips) =>
    kinds.map(([kind, words]) => (
      <Button key={kind} size="xs" onClick={() => add(kind)}>
        {words}
      </Button>
    ));
  // The last element in the design lies on top, so the list is reversed to show it first.
  // `toReversed` makes a copy, whereas `reverse` would reorder the design's own array.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PanelSection title="Start from">
        <div role="group" aria-label="Start from" className="flex flex-wrap gap-1.5">
          {TEMPLATES.map(([template, words]) => (
            <Button key={template} size="xs" onClick={() => onTemplate(template)}>
              {words}
            </Button>
          ))}
        </div>
        <Note>Picking one replaces the page. Undo brings yours back.</Note>
      </PanelSection>
      <PanelSection title="Add">
        <div className="flex flex-wrap gap-1.5">
          {chips(ADD)}
          <FileButton label="Upload picture" accept={UPLOAD_TYPES.join(',')} disabled={busy} onFile={onUpload} />
        </div>
      </PanelSection>
      <PanelSection title="From Lab settings">
        <div className="flex flex-wrap gap-1.5">{chips(LAB_CHIPS)}</div>
      </PanelSection>
      <PanelSection title="Fills in when printed">
        <div className="flex flex-wrap gap-1.5">{chips(FIELD_CHIPS)}</div>
        <Note>Shown in braces here; turn on “Sample report” to see them filled.</Note>
      </PanelSection>
      <PanelSection title="On the page">
        {design.elements.length === 0 ? (
          <Note>Nothing on the page yet.</Note>
        ) : (
          <ul aria-label="On the page" className="-mx-1.5">
            {design.elements.toReversed().map(el => (
              <li key={el.id}>
                <LayerRow el={el} note={layerNote(el, design, overReport)} onPick={() => onPick(el.id)} />
              </li>
            ))}
          </ul>
        )}
      </PanelSection>
    </div>
  );
}

/**
 * `LayerRow` compares its note with this constant to choose the warning style, so both places must
 * share it.
 */
const OVER_REPORT = 'over report';

/** Returns the short text beside an element's name in the list, such as "locked" or "header". */
function layerNote(
  { id, y, locked }: LetterheadElement,
  { headerHeight, footerHeight }: LetterheadDesign,
  overReport: readonly string[],
): string {
  // The order decides which note wins: a locked element that overlaps the report shows 'over
  // report', not 'locked'.
  if (overReport.includes(id)) return OVER_REPORT;
  if (locked) return 'locked';
  // Only the upper edge counts, so an element that starts in the header and reaches below it is
  // still 'header'.
  if (y < headerHeight) return 'header';
  // The 2 gives some leeway above the footer: with a footer height of 60, an element starting 62
  // above the page's lower edge already counts as 'footer'.
  return y >= PAGE_HEIGHT - footerHeight - 2 ? 'footer' : 'page';
}

/**
 * A long name is cut off to keep the row on one line, so `title` holds it in full.
 */
function LayerRow({ el, note, onPick }: { el: LetterheadElement; note: string; onPick: () => void }) {
  const name = elementName(el);
  return (
    <button
      type="button"
      title={name}
      onClick={onPick}
      className="flex min-h-7 w-full items-center gap-2 rounded-tag px-1.5 text-start text-small hover:bg-hover"
    >
      <span className="min-w-0 flex-1 truncate">{name}</span>
      <span className={classes('shrink-0 text-tiny', note === OVER_REPORT ? 'font-bold text-late' : 'text-muted')}>{note}</span>
    </button>
  );
}
