/*
 * Shows the settings of one selected element and turns each edit into a whole new design, which
 * goes up through `onChange`. The fields on top depend on the element's kind, while position,
 * size, lock, layer, copy and delete are offered for every kind. The components here hold no
 * state: they read values from `el`, and field edits go through `set`, which calls
 * `updateElement`. Copying and deleting also change the selection, and they do so after sending
 * the new design.
 */
import { type LetterheadDesign, type LetterheadElement, MM, unknownFields } from '@orvane/contracts';
import { Button, classes, FileButton, filterPillLook, SelectField, TextAreaField } from '@orvane/ui-kit';
import { ColourPicker, Note, NumberField, PanelSection } from './controls.tsx';
import { KIND } from './element-names.ts';
import {
  centreOnPage,
  duplicateElement,
  type ElementPatch,
  moveLayer,
  removeElement,
  type TextElement,
  updateElement,
} from './elements.ts';
import { UPLOAD_TYPES } from './logo-pixels.ts';

/**
 * `as const` keeps the values as literal types, so a value found in this list fits `font` without
 * a cast.
 */
const FONTS = [
  { value: 'sans', label: 'Sans' },
  { value: 'serif', label: 'Serif' },
  { value: 'mono', label: 'Mono' },
] as const;
const ALIGNS = [
  { value: 'left', label: 'Align left', sign: '⇤' },
  { value: 'center', label: 'Align centre', sign: '↔' },
  { value: 'right', label: 'Align right', sign: '⇥' },
] as const;

/**
 * As a `maxLength`, this limits what the user types, but it doesn't shorten a text that is already
 * longer.
 */
const TEXT_MAX = 1000;

type ElementPanelProps = {
  design: LetterheadDesign;
  el: LetterheadElement;
  /**
   * Only shows a warning. The element can still be edited while this is true.
   */
  overReport: boolean;
  /**
   * Disables only the button that replaces the image; the other fields stay usable.
   */
  busy: boolean;
  onChange: (design: LetterheadDesign, key: string | null) => void;
  /**
   * Null clears the selection, as the back button and deleting do.
   */
  onSelect: (id: string | null) => void;
  /**
   * Receives the chosen file as it is; this panel builds no new design from it.
   */
  onReplace: (file: File) => void;
};

export function ElementPanel({ design, el, overReport, busy, onChange, onSelect, onReplace }: ElementPanelProps) {
  /**
   * Changes with the same `run` that follow each other quickly are undone together. A change without `run` is always undone
   * separately.
   */
  const set: SetFields = (patch, run) => onChange(updateElement(design, el.id, patch), run ? `${run}:${el.id}` : null);
  return (
    <div className="grid grid-cols-1 gap-4">
      <div className="flex items-center gap-2">
        <Button variant="text" size="xs" onClick={() => onSelect(null)}>
          ‹ Page
        </Button>
        <h2 className="text-lead font-semibold">{KIND[el.kind]}</h2>
      </div>
      {overReport && (
        <Note tone="late">Sits where the report prints. Move it into the header or footer, or results may print over it.</Note>
      )}
      {el.kind === 'text' && <TextFields el={el} set={set} />}
      {el.kind === 'picture' && (
        <PanelSection title="Picture">
          <div>
            <FileButton label="Replace image" accept={UPLOAD_TYPES.join(',')} disabled={busy} onFile={onReplace} />
          </div>
          <Note>PNG with a clear background prints best. Size keeps its shape.</Note>
        </PanelSection>
      )}
      {el.kind === 'box' && (
        <ColourPicker label="Fill" value={el.fill} onChange={(fill, key) => set({ fill }, key ?? undefined)} />
      )}
      {el.kind === 'line' && (
        <ColourPicker label="Fill" value={el.colour} onChange={(colour, key) => set({ colour }, key ?? undefined)} />
      )}
      <PlaceFields design={design} el={el} set={set} onChange={onChange} onSelect={onSelect} />
      <Note>Keys on a selected item: arrows move 0.5 mm, Shift + arrow 5 mm, Delete removes, Esc goes back to the page.</Note>
    </div>
  );
}

/**
 * The field's name is enough as `run`, because `set` adds the element's id: 'x' on `el-3` becomes
 * the key 'x:el-3'. The same field on another element therefore has a different key.
 */
type SetFields = (patch: ElementPatch, run?: string) => void;

/**
 * Typing and size changes pass a `run`, while the font, style and alignment controls pass none, so
 * each press is its own undo step. A text with unknown fields is marked invalid but still goes
 * into the design. The height isn't set here, because `updateElement` works it out from the text
 * and size.
 */
function TextFields({ el, set }: { el: TextElement; set: SetFields }) {
  return (
    <PanelSection title="Text">
      <TextAreaField
        label="Text"
        rows={3}
        maxLength={TEXT_MAX}
        aria-invalid={unknownFields(el.text).length > 0}
        value={el.text}
        onChange={event => set({ text: event.target.value }, 'text')}
      />
      <div className="grid gap-2 xl:grid-cols-2">
        <SelectField
          label="Font"
          labelStyle="inline"
          value={el.font}
          options={FONTS}
          onChange={value => set({ font: FONTS.find(font => font.value === value)?.value ?? el.font })}
        />
        <NumberField label="Size" value={el.size} min={6} max={72} onCommit={size => set({ size }, 'size')} />
      </div>
      <div className="flex flex-wrap gap-1.5">
        <Toggle name="Bold" isOn={el.bold} onPress={() => set({ bold: !el.bold })}>
          <b>B</b>
        </Toggle>
        <Toggle name="Italic" isOn={el.italic} onPress={() => set({ italic: !el.italic })}>
          <i>I</i>
        </Toggle>
        {ALIGNS.map(({ value, label, sign }) => (
          <Toggle key={value} name={label} isOn={el.align === value} onPress={() => set({ align: value })}>
            {sign}
          </Toggle>
        ))}
      </div>
      <ColourPicker label="Colour" value={el.colour} onChange={(colour, key) => set({ colour }, key ?? undefined)} />
    </PanelSection>
  );
}

type ToggleProps = { name: string; isOn: boolean; onPress: () => void; children: React.ReactNode };

/**
 * The visible sign is only a letter or an arrow, so `name` serves as both the accessible label and
 * the tooltip. The pressed look comes from `isOn`, so it changes only once the new design has come
 * back down.
 */
function Toggle({ name, isOn, onPress, children }: ToggleProps) {
  return (
    <button
      type="button"
      aria-label={name}
      title={name}
      aria-pressed={isOn}
      onClick={onPress}
      className={classes(filterPillLook('sm', isOn), 'min-w-9')}
    >
      {children}
    </button>
  );
}

type PlaceFieldsProps = Pick<ElementPanelProps, 'design' | 'el' | 'onChange' | 'onSelect'> & { set: SetFields };

/**
 * The design's lengths are divided by `MM` for display and multiplied by it on commit, so both
 * directions must use the same factor. `centreOnPage` ignores a locked element, which is why its
 * button is disabled then.
 */
function PlaceFields({ design, el, set, onChange, onSelect }: PlaceFieldsProps) {
  const { id, locked } = el;
  // Switches off the height field for texts, lines and pictures of known shape. A picture with
  // ratio 0.5 and width 100 gets height 50 from `updateElement`. With ratio 0 there is no shape to
  // keep, so its height can be typed.
  const followsWidth = el.kind === 'text' || el.kind === 'line' || (el.kind === 'picture' && el.ratio > 0);
  function duplicate() {
    // The copy's id exists only in `next`, since `design` is still the old object.
    // `duplicateElement` adds the copy at the end, so the last element is the one to select.
    const next = duplicateElement(design, id);
    onChange(next, null);
    onSelect(next.elements.at(-1)?.id ?? null);
  }
  function remove() {
    onChange(removeElement(design, id), null);
    // The selected id is no longer in the design, so the selection must be cleared too.
    onSelect(null);
  }
  return (
    <PanelSection title="Position and size, mm from the top left">
      <div className="grid grid-cols-2 gap-2">
        <NumberField label="X" value={el.x / MM} onCommit={mm => set({ x: mm * MM }, 'x')} />
        <NumberField label="Y" value={el.y / MM} onCommit={mm => set({ y: mm * MM }, 'y')} />
        <NumberField label="W" min={1} value={el.w / MM} onCommit={mm => set({ w: mm * MM }, 'w')} />
        <NumberField label="H" min={1} value={el.h / MM} disabled={followsWidth} onCommit={mm => set({ h: mm * MM }, 'h')} />
      </div>
      <div className="flex flex-wrap gap-1.5">
        <Button size="xs" disabled={locked} onClick={() => onChange(centreOnPage(design, id), null)}>
          Centre on page
        </Button>
        <Button size="xs" aria-pressed={locked} onClick={() => set({ locked: !locked })}>
          {locked ? 'Unlock' : 'Lock'}
        </Button>
        <Button size="xs" onClick={duplicate}>
          Duplicate
        </Button>
        <Button size="xs" onClick={() => onChange(moveLayer(design, id, 'front'), null)}>
          To front
        </Button>
        <Button size="xs" onClick={() => onChange(moveLayer(design, id, 'back'), null)}>
          To back
        </Button>
        <Button size="xs" variant="danger" onClick={remove}>
          Delete
        </Button>
      </div>
    </PanelSection>
  );
}
