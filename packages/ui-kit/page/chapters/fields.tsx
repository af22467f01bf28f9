/*
 * Lays out the library's input fields in their label styles, sizes and states. Plain text and
 * value fields are uncontrolled and start from a defaultValue, so they need no state here.
 * Selects, file inputs, slider, colour, password and PIN sit in small components that own their
 * state, and most of what they receive goes to a Reported. Each of these components can be changed
 * without touching the others.
 */
import { useState } from 'react';
import {
  ColourFieldWithHiddenLabel,
  FileButton,
  FileField,
  PasswordField,
  PinField,
  SearchField,
  SelectField,
  SliderField,
  TextAreaField,
  TextField,
  ValueField,
} from '../../src/index.ts';
import { Reported, Specimen } from '../specimen.tsx';

/**
 * Shared by three of the selects. None of the values is 'cheque', and Selects relies on that.
 */
const MODES = [
  { value: 'cash', label: 'Cash' },
  { value: 'card', label: 'Card' },
  { value: 'upi', label: 'UPI' },
];

export function Fields() {
  return (
    <>
      <Specimen name="Text fields" className="grid max-w-2xl items-end gap-4 sm:grid-cols-2">
        <TextField label="Name" defaultValue="Asha Nair" />
        <TextField label="Name" placeholder="As on the ID card" />
        <TextField label="Phone" labelStyle="inline" inputMode="tel" defaultValue="98470 12345" />
        <TextField label="Age" labelStyle="hidden" placeholder="Age" className="w-24" />
        <TextField label="Address" labelStyle="hidden" placeholder="Fills its holder" />
        <TextField label="Patient number" defaultValue="P-2041" disabled />
        <TextAreaField label="Clinical notes" defaultValue="Fasting since 9 pm." className="sm:col-span-2" />
      </Specimen>
      <Specimen name="Value fields" className="grid w-72 gap-2 rounded-sheet border bg-paper p-3">
        <ValueField label="Haemoglobin" defaultValue="13.4" />
        <ValueField label="Glucose" defaultValue="186" outside />
        <ValueField label="Sodium" size="sm" defaultValue="140" />
        <ValueField label="Urea" defaultValue="62" outside readOnly />
        <ValueField label="Creatinine" defaultValue="0.9" readOnly />
        <ValueField label="HBsAg" words defaultValue="Non-reactive" />
        <ValueField label="Remarks" multiline defaultValue="Slightly haemolysed sample." />
      </Specimen>
      <Selects />
      <Specimen name="Search fields" className="grid w-96 gap-3">
        <SearchField label="Search patients" placeholder="Name, phone or number" defaultValue="nair" />
        <SearchField label="Search tests" placeholder="Search the catalog" size="md" />
        <div className="rounded-field bg-ground p-3">
          <SearchField label="Search everything" placeholder="Search (Ctrl+K)" tone="recessed" />
        </div>
        <SearchField label="Search a narrow list" placeholder="Narrow" className="w-40" />
      </Specimen>
      <File />
      <ByEye />
      <Secrets />
    </>
  );
}

function Selects() {
  // Deliberately outside MODES: the select begins with a value that matches none of its options,
  // as a stored record might after an option was dropped. Adding a 'cheque' option would remove
  // this case from the page.
  const [mode, setMode] = useState('cheque');
  const [category, setCategory] = useState('rent');
  // Collects the changes of two selects, Category and the one that stays on Cash. The latter has a
  // fixed value, so a pick there is logged while its value prop remains 'cash'.
  const [calls, setCalls] = useState<string[]>([]);
  return (
    <Specimen name="Select fields" className="grid max-w-2xl items-end gap-4 sm:grid-cols-2">
      <SelectField label="Payment mode" value={mode} options={MODES} onChange={setMode} />
      <SelectField
        label="Category"
        labelStyle="inline"
        value={category}
        options={[
          { value: '', label: 'Choose a category' },
          { value: 'rent', label: 'Rent' },
        ]}
        onChange={value => {
          // Category is stored as well as logged, so its select follows the pick. Choosing the
          // first option stores the empty string, which is an ordinary option value here and not a
          // missing one.
          setCategory(value);
          setCalls([...calls, value]);
        }}
      />
      <SelectField label="Stays on Cash" value="cash" options={MODES} onChange={value => setCalls([...calls, value])} />
      <SelectField
        label="Department"
        labelStyle="hidden"
        size="xs"
        className="w-40"
        value="card"
        options={MODES}
        onChange={() => {}}
      />
      <Reported calls={calls} />
    </Specimen>
  );
}

/**
 * As a value, the name File means this component throughout the module and hides the browser's own
 * File constructor.
 */
function File() {
  // Entries are file names, or null when FileField reports no file. FileButton's handler reads the
  // name directly, without that case. Both append to the same list, so their reports stand in the
  // order in which they came.
  const [calls, setCalls] = useState<(string | null)[]>([]);
  return (
    <Specimen name="File field" className="grid w-96 gap-2">
      <FileField
        label="Logo (PNG or JPEG, at most 1 MB)"
        accept="image/png,image/jpeg"
        onFile={file => setCalls([...calls, file?.name ?? null])}
      />
      <FileButton label="Replace logo" accept="image/png" onFile={file => setCalls([...calls, file.name])} />
      <Reported calls={calls} />
    </Specimen>
  );
}

function ByEye() {
  // Starts inside the slider's range of 0 to 60. The label is built from the same state, so moving
  // the slider to 20 makes it read 20 mm.
  const [depth, setDepth] = useState(14);
  // A hash and six hex digits, the form a browser's colour input works with.
  const [colour, setColour] = useState('#0b6b6b');
  return (
    <Specimen name="Slider and colour" className="grid w-72 gap-2">
      <SliderField label={`Depth · ${depth} mm`} value={depth} min={0} max={60} onChange={setDepth} />
      <ColourFieldWithHiddenLabel label="Any colour" value={colour} onChange={setColour} />
      <Reported calls={[depth, colour]} />
    </Specimen>
  );
}

function Secrets() {
  // Held here so that the button below the field can empty it from outside, which shows how the
  // field takes a change it did not cause itself.
  const [password, setPassword] = useState('');
  // The PIN is echoed by the Reported below; the password is left out of it.
  const [pin, setPin] = useState('');
  return (
    <Specimen name="Password and PIN" className="grid w-72 gap-4">
      <PasswordField label="Password" value={password} onChange={event => setPassword(event.target.value)} />
      <button type="button" onClick={() => setPassword('')} className="justify-self-start text-small text-accent underline">
        Clear from outside
      </button>
      <PinField label="PIN" value={pin} onChange={setPin} />
      <Reported calls={[pin]} />
    </Specimen>
  );
}
