/*
 * Renders sample checkbox groups, choice groups, filter pills, pill tabs and set pills from the
 * library, with made-up data. Components that hold choices keep them in their own React state and
 * feed the same value and setter to several variants, so a click in one variant shows in its
 * siblings too. Where a Reported stands beside them, it receives the current state, which makes
 * the effect of a click readable on the page. Nothing is shared between the sections except
 * constants, and nothing outlives a reload.
 */
import { useState } from 'react';
import { CheckboxField, CheckboxGroup, ChoiceGroup, FilterPills, PillMenu, PillTabs, SetPill } from '../../src/index.ts';
import { Reported, Specimen } from '../specimen.tsx';

/**
 * The three options differ in what they carry: a note, a note with a detail, and a disabledReason
 * alone. Keep that spread when editing, since both role groups in Ticks draw on this one list.
 */
const ROLES = [
  { value: 'a', label: 'Front desk', note: 'Registers patients and takes payments' },
  { value: 'b', label: 'Bench', note: 'Enters results', detail: 'lab-tests.enter' },
  { value: 'c', label: 'Owner', disabledReason: 'Only an owner can give this role.' },
];

export function Choices() {
  return (
    <>
      <Ticks />
      <OneOf />
      <Pills />
      <Tabs />
      <Specimen name="Set pills">
        <SetPill label="Doctor" value="Dr Kurian" onOpen={() => {}} onClear={() => {}} />
        <SetPill label="Discount" value="10%" onOpen={() => {}} />
      </Specimen>
    </>
  );
}

function Ticks() {
  // Starts with 'c', the option that has a disabledReason, so the groups show a choice that is
  // both ticked and barred. The values here must match those in ROLES.
  const [roles, setRoles] = useState(['c']);
  const [tags, setTags] = useState(['vip']);
  // Drives the first letterhead checkbox only. The second has a fixed checked prop, so it stays
  // ticked whatever this state says.
  const [blank, setBlank] = useState(true);
  return (
    <Specimen name="Checkbox groups" className="grid gap-5">
      <CheckboxGroup legend="Roles" options={ROLES} selected={roles} onChange={setRoles} />
      <Reported calls={[roles]} />
      <CheckboxGroup legend="Roles in three columns" columns={3} options={ROLES} selected={roles} onChange={setRoles} />
      <CheckboxGroup
        legend="Tags"
        labelStyle="inline"
        options={[
          { value: 'vip', label: 'VIP' },
          { value: 'home', label: 'Home visit' },
          { value: 'old', label: 'Old tag', disabledReason: 'No longer used' },
        ]}
        selected={tags}
        onChange={setTags}
      />
      <div className="flex gap-5">
        <CheckboxField label="Without letterhead" checked={blank} onChange={setBlank} />
        <CheckboxField label="Without letterhead, while printing" checked disabled onChange={setBlank} />
      </div>
    </Specimen>
  );
}

function OneOf() {
  // One value feeds the three groups, which differ only in legend and labelStyle; picking Male in
  // one moves them all.
  const [sex, setSex] = useState('female');
  const options = [
    { value: 'female', label: 'Female' },
    { value: 'male', label: 'Male' },
    { value: 'other', label: 'Other' },
  ];
  return (
    <Specimen name="Choice groups" className="grid justify-items-start gap-4">
      <ChoiceGroup legend="Sex" value={sex} options={options} onChange={setSex} />
      <ChoiceGroup legend="Sex, on one line" labelStyle="inline" value={sex} options={options} onChange={setSex} />
      <ChoiceGroup legend="Sex, unlabelled" labelStyle="hidden" value={sex} options={options} onChange={setSex} />
    </Specimen>
  );
}

function Pills() {
  // Null means that no pill is active. Starting from 'late', an id in items, gives the page one
  // active pill on load.
  const [status, setStatus] = useState<string | null>('late');
  const [urgency, setUrgency] = useState<string | null>(null);
  const [place, setPlace] = useState<string | null>(null);
  // The digits value is 3 throughout because the largest count, 128, has three digits, while 7 has
  // only one. A larger count such as 1280 would call for raising it on each item.
  const items = [
    { id: 'all', label: 'All', count: 128, digits: 3 },
    { id: 'late', label: 'Late', count: 7, digits: 3, title: 'Late (L)', keys: 'L' },
    { id: 'ready', label: 'Ready', count: 41, digits: 3 },
  ];
  // Each section carries its own active id and setter, so a choice of time leaves the choice of
  // place alone. The id 'late' also occurs among the status pills without a clash, because the two
  // live in separate states. The last section has no options, to show that case.
  const sections = [
    {
      label: 'Time',
      options: [
        { id: 'late', label: 'Late', count: 7 },
        { id: 'soon', label: 'Due soon', count: 12 },
      ],
      active: urgency,
      onChange: setUrgency,
    },
    {
      label: 'Where it runs',
      options: [
        { id: 'here', label: 'Here' },
        { id: 'out', label: 'Sent out' },
      ],
      active: place,
      onChange: setPlace,
    },
    { label: 'Nothing to choose', options: [], active: null, onChange: () => {} },
  ];
  return (
    <Specimen name="Filter pills" className="grid gap-3">
      <div className="flex gap-2">
        <FilterPills label="Status" items={items} active={status} onChange={setStatus} />
        <PillMenu label="More filters" sections={sections} align="start" />
      </div>
      <Reported calls={[status, urgency, place]} />
      <div className="flex gap-1">
        <FilterPills label="Status, small" size="sm" items={items} active={status} onChange={setStatus} />
        <PillMenu label="More filters, small" size="sm" sections={sections} />
      </div>
    </Specimen>
  );
}

function Tabs() {
  // Tabs are identified by their visible text. Renaming 'Prices' or 'History' therefore means
  // changing marked or the key in counts as well, and renaming 'Details' means changing this
  // initial value.
  const [tab, setTab] = useState('Details');
  const shared = {
    tabs: ['Details', 'Prices', 'History'],
    active: tab,
    onChange: setTab,
    marked: ['Prices'],
    counts: { History: 12 },
  };
  return (
    <Specimen name="Pill tabs" className="grid justify-items-start gap-4">
      <PillTabs label="Test" {...shared} />
      <PillTabs label="Test, small" size="sm" {...shared} />
      <PillTabs label="Test, underlined" look="underline" {...shared} />
    </Specimen>
  );
}
