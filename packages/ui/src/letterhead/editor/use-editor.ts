// The state of a letterhead in the designer: its design with the undo history, and the requests that save it and put it in use.
import {
  type Image,
  LETTERHEAD_LOGO,
  type LetterheadDesign,
  type LetterheadDetail,
  type LetterheadUses,
  unknownFields,
} from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { useRef, useState } from 'react';
import { equalIgnoringEmptyFields } from '../../records/equal-ignoring-empty-fields.ts';
import { problemText } from '../../records/office-problems.ts';
import { useAttempt } from '../../saving/use-attempt.ts';
import { codeOf } from '../../words/refusal.ts';
import { createSetLetterheadUsesRequest, USES, type Use } from '../letterhead-list.ts';
import { LETTERHEAD_PROBLEMS } from '../letterhead-problems.ts';
import type { Saved } from './designer-status.ts';
import { type EditingState, edit, markSaved, redo, startEditing, undo } from './history.ts';
import { usePicturesAndLogoColours } from './use-pictures-and-logo-colours.ts';

const overtakenWords = (who: string, hasTyping: boolean) =>
  `${who} saved another design of this letterhead${
    hasTyping ? ', so yours is not saved yet. Save again to replace theirs with yours.' : '. This page now shows it.'
  }`;

const NONE_TICKED: LetterheadUses = { reports: false, invoices: false };

const savedOf = ({ hasDraft }: LetterheadDetail): Saved => (hasDraft ? 'draft' : 'none');

/**
 * A state with a ref, `latest`, that always has the newest value. Code after an `await` must read `latest`, because `value` may
 * be outdated by then.
 */
function useLatest<Value>(first: () => Value) {
  const [value, setValue] = useState(first);
  const latest = useRef(value);
  function put(next: Value) {
    latest.current = next;
    setValue(next);
  }
  return { value, latest, put };
}

export function useEditor({ api, opened, logo }: { api: Bridge; opened: LetterheadDetail; logo: Image | null }) {
  const { id } = opened;
  const detail = useLatest(() => opened);
  const history = useLatest<EditingState>(() => startEditing(opened.document));
  const name = useLatest(() => opened.name);
  /**
   * The last design that the server returned, and any designs sent after that. If the server has a design that isn't in this
   * list, someone else has saved it.
   */
  const known = useRef([opened.document]);
  const [saved, setSaved] = useState(() => savedOf(opened));
  const [selected, select] = useState<string | null>(null);
  const [ticked, setTicked] = useState(NONE_TICKED);
  const requests = useAttempt(error => problemText(error, LETTERHEAD_PROBLEMS));
  const { run, busy, problem, setProblem } = requests;

  const design = history.value.design;
  const wantedName = () => {
    const wanted = name.latest.current.trim();
    return wanted === '' || wanted === detail.latest.current.name ? null : wanted;
  };
  const nameChanged = wantedName() !== null;

  function change(next: LetterheadDesign, key: string | null) {
    if (next !== history.latest.current.design) history.put(edit(history.latest.current, next, key, Date.now()));
  }
  const learn = (news: Partial<LetterheadDetail>) => detail.put({ ...detail.latest.current, ...news });
  const learnUse = ({ currentVersion, versions, hasDraft, inUse }: LetterheadDetail) =>
    learn({ currentVersion, versions, hasDraft, inUse });

  /**
   * Checks the fields in all texts, such as {lab.phone}. If a field is unknown, selects the text element that contains it, shows
   * a message and returns false.
   */
  function checkFields(): boolean {
    for (const el of history.latest.current.design.elements) {
      const [unknown] = el.kind === 'text' ? unknownFields(el.text) : [];
      if (unknown === undefined) continue;
      setProblem(`Unknown field {${unknown}}: pick one from the chips.`);
      select(el.id);
      return false;
    }
    return true;
  }

  async function saveName() {
    const wanted = wantedName();
    if (wanted !== null) learn({ name: (await api.changeLetterhead(id, { name: wanted })).name });
  }

  /**
   * Call this before saving. If someone else has saved a newer design of this letterhead, tells the user and returns true. Each
   * newer design is reported only once. If the user has no unsaved changes, the newer design is shown at once. Otherwise, the
   * user's own design stays, and replaces the newer one if the user saves again.
   */
  async function tellOfNewer(): Promise<boolean> {
    const newer = await api.getLetterhead(id);
    const { document, draftSavedBy, versions } = newer;
    if (known.current.some(design => equalIgnoringEmptyFields(design, document))) return false;
    known.current = [document];
    learnUse(newer);
    setSaved(savedOf(newer));
    const now = history.latest.current;
    if (!now.dirty) history.put(markSaved(edit(now, document, null, Date.now())));
    setProblem(overtakenWords(draftSavedBy ?? versions[0]?.savedBy ?? 'Someone else', now.dirty));
    return true;
  }

  async function sendDraft() {
    const sent = history.latest.current.design;
    // Remembers the draft before sending it. If the response is lost, the saved draft isn't mistaken for another user's change.
    known.current = [...known.current, sent];
    known.current = [(await api.saveLetterheadDraft(id, sent)).document];
    if (history.latest.current.design === sent) history.put(markSaved(history.latest.current));
    learn({ hasDraft: true });
    setSaved('draft');
  }

  async function makeVersion() {
    let used: LetterheadDetail;
    try {
      // biome-ignore lint/correctness/useHookAtTopLevel: `useLetterhead` is a request, not a hook.
      used = await api.useLetterhead(id);
    } catch (error) {
      if (codeOf(error) !== 'NO_DRAFT') throw error;
      // There is no draft any more. Another user has already put it in use, or an earlier request did so but its response was
      // lost.
      used = await api.getLetterhead(id);
    }
    learnUse(used);
    setSaved('used');
  }

  async function switchUses(wanted: readonly Use[]) {
    // Loads the list again. Since this letterhead was opened, another user may have changed which letterheads are in use.
    const { letterheads: before } = await api.listLetterheads();
    const { letterheads } = await api.setLetterheadUses(createSetLetterheadUsesRequest(before, id, use => wanted.includes(use)));
    const { inUse } = detail.latest.current;
    const added = {
      reports: inUse.reports || wanted.includes('reports'),
      invoices: inUse.invoices || wanted.includes('invoices'),
    };
    learn({ inUse: letterheads.find(one => one.id === id)?.inUse ?? added });
    setSaved('used');
  }

  function saveDraft() {
    if (busy || !checkFields()) return;
    run(async () => {
      await saveName();
      if (history.latest.current.dirty && !(await tellOfNewer())) await sendDraft();
    });
  }

  function putInUse() {
    if (busy || !checkFields()) return;
    run(async () => {
      await saveName();
      if (await tellOfNewer()) return;
      if (history.latest.current.dirty) await sendDraft();
      if (detail.latest.current.hasDraft) await makeVersion();
      const wanted = USES.filter(use => ticked[use] && !detail.latest.current.inUse[use]);
      if (wanted.length > 0) await switchUses(wanted);
      setTicked(NONE_TICKED);
    });
  }

  const pictures = usePicturesAndLogoColours({
    api,
    logo,
    designNow: () => history.latest.current.design,
    change,
    select,
    requests,
  });

  const unsaved = history.value.dirty || nameChanged;
  const anyTicked = USES.some(use => ticked[use]);
  return {
    detail: detail.value,
    design,
    name: name.value,
    setName: name.put,
    saved,
    unsaved,
    canUse: unsaved || detail.value.hasDraft || anyTicked,
    change,
    canUndo: history.value.past.length > 0,
    canRedo: history.value.future.length > 0,
    undo: () => history.put(undo(history.latest.current)),
    redo: () => history.put(redo(history.latest.current)),
    selected: design.elements.find(el => el.id === selected) ?? null,
    select,
    ticked,
    tick: (use: Use) => setTicked(before => ({ ...before, [use]: !before[use] })),
    hasLogo: logo !== null && design.elements.some(el => el.kind === 'picture' && el.assetId === LETTERHEAD_LOGO),
    ...pictures,
    saveDraft,
    putInUse,
    busy,
    problem,
  };
}

export type LetterheadEditor = ReturnType<typeof useEditor>;
