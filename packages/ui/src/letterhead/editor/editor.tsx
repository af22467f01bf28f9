/*
 * Lays out the designer: panels for adding on the left, the page in the middle, and the properties
 * of the selection on the right. `useEditor` holds the design, the selection, the undo steps and
 * the saving; the panels and the page receive these and report edits through the same `change` and
 * `select`, so they stay in step. What is kept here is only how the user looks at the design. Much
 * of the remaining code keeps the keyboard focus in a useful place when the selection changes or a
 * button becomes disabled.
 */
import type { Image, LabDetails, LetterheadDetail } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { type LetterheadMeasure, letterheadTemplate } from '@orvane/templates';
import { Button, CheckboxField, classes, isFocusLost, Notice, Page, PillTabs, TextField } from '@orvane/ui-kit';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import { LoadProblem } from '../../records/load-problem.tsx';
import { useDraft } from '../../saving/use-draft.ts';
import { useLeaveGuard } from '../../saving/use-leave-guard.tsx';
import { NAME_MAX } from '../letterhead-list.ts';
import type { PictureUrl } from '../letterhead-paper.tsx';
import { FONTS_FAILED } from '../letterhead-problems.ts';
import { findElementIdsOverReport } from '../over-report.ts';
import { BackgroundPanel } from './background-panel.tsx';
import { Choice } from './controls.tsx';
import { DesignerPage, type Zoom } from './designer-page.tsx';
import { explainPrintedVersion, shortPrintedVersionText, wasVersionJustSaved } from './designer-status.ts';
import { ElementPanel } from './element-panel.tsx';
import { ElementsPanel } from './elements-panel.tsx';
import { focusHandle } from './page-marks.tsx';
import { PagePanel } from './page-panel.tsx';
import { type LetterheadEditor, useEditor } from './use-editor.ts';

/**
 * The values must be keys of `ZOOM`, from which the page reads its scale.
 */
const ZOOMS: readonly (readonly [Zoom, string])[] = [
  ['fit', 'Fit'],
  [75, '75 %'],
  [100, '100 %'],
];

const TABS = ['Elements', 'Background'] as const;

/**
 * Shared with the loading page, so the back button reads the same before and after the letterhead
 * arrives.
 */
export const BACK = 'All letterheads';

export type EditorProps = {
  api: Bridge;
  /**
   * The letterhead as it was loaded. It is the starting point; the current state is read from
   * `editor.detail`.
   */
  opened: LetterheadDetail;
  lab: LabDetails | null;
  logo: Image | null;
  /** Measures texts as the PDF does. Null while the fonts are loading. */
  measure: LetterheadMeasure | null;
  /**
   * Distinguishes a failure from fonts that are still loading, since `measure` is null in both
   * cases.
   */
  fontsFailed: boolean;
  onRetryFonts: () => void;
  pictureUrl: PictureUrl;
  /** The time zone of the lab. */
  timeZone: string;
  shell: ShellLink;
  onBack: () => void;
};

/** The designer of one letterhead. Beside the page there are panels to add elements, and to edit the selected one. */
export function Editor(props: EditorProps) {
  const { api, opened, lab, logo, measure, fontsFailed, onRetryFonts, pictureUrl, timeZone, shell, onBack } = props;
  // The hook's result is also passed on whole to the actions and the background panel.
  const editor = useEditor({ api, opened, logo });
  const { detail, design, selected, busy, change, select } = editor;
  const [tab, setTab] = useState<(typeof TABS)[number]>('Elements');
  // The zoom and the sample report are not part of the design, so changing them creates no undo
  // step and no unsaved changes.
  const [zoom, setZoom] = useState<Zoom>('fit');
  const [preview, setPreview] = useState(false);
  const page = useRef<HTMLDivElement>(null);
  const panels = useRef<HTMLDivElement>(null);
  // Focuses the selected tab of the left panel, the first match in the document. It is there in
  // every state of the editor, unlike the fields of the right panel, which come and go with the
  // selection.
  const focusPanels = () => panels.current?.querySelector<HTMLElement>('[aria-selected=true]')?.focus();
  // If the button that opened this editor has disappeared, the side panel gets the focus.
  // biome-ignore lint/correctness/useExhaustiveDependencies: Runs only when the letterhead editor opens.
  useEffect(() => {
    // Leaves the focus alone if something still has it, so that opening the editor does not take
    // it away from the user.
    if (isFocusLost()) focusPanels();
  }, []);
  // A button such as "Undo" loses the focus when it becomes disabled. The focus then moves to the side panel.
  useLostFocus([busy, editor.unsaved, editor.canUndo, editor.canRedo].join(), focusPanels);

  // `guard` wraps leaving by the back button, `onDraft` receives whether there are unsaved
  // changes, and `dialog` must be rendered for the question to appear.
  const { onDraft, guard, dialog } = useLeaveGuard(shell);
  useDraft(onDraft, editor.unsaved);

  // Computed once for both side panels. Without `measure` the heights are unknown, so the list is
  // empty and nothing is flagged until the fonts have loaded.
  const overReport = useMemo(() => (measure ? findElementIdsOverReport(design, lab, measure) : []), [design, lab, measure]);

  // For a choice made in the list of elements: the focus moves on to the handle, so the arrow keys
  // and Delete act on the element at once.
  function pick(id: string) {
    select(id);
    focusHandle(page.current, id);
  }

  /** Selects a new element. If it is a text, its words are selected too, so that the next typed text replaces them. */
  function selectNew(id: string) {
    // Renders the selection immediately. Otherwise the panel of the new element would not exist
    // yet, and the next line would find no text field or that of the element selected before.
    flushSync(() => select(id));
    const words = panels.current?.querySelector('textarea');
    // Elements such as a line or a picture have no words, so selecting them is all there is to do.
    if (!words) return;
    words.focus();
    // A text with a field such as {lab.phone} isn't selected, because typing would then replace the field.
    words.setSelectionRange(words.value.includes('{') ? words.value.length : 0, words.value.length);
  }

  return (
    <Page
      title={detail.name}
      back={{ label: BACK, onBack: () => guard(onBack) }}
      toolbar={
        <>
          <TextField
            label="Name"
            labelStyle="inline"
            className="w-72"
            maxLength={NAME_MAX}
            value={editor.name}
            onChange={event => editor.setName(event.target.value)}
          />
          <Button size="sm" disabled={!editor.canUndo} onClick={editor.undo}>
            Undo
          </Button>
          <Button size="sm" disabled={!editor.canRedo} onClick={editor.redo}>
            Redo
          </Button>
          <Choice label="Zoom" value={zoom} options={ZOOMS} onChange={setZoom} />
          <CheckboxField label="Sample report" checked={preview} onChange={setPreview} />
        </>
      }
      actions={<Actions editor={editor} />}
    >
      <div className="flex h-full min-h-0 flex-col gap-2">
        <p className="text-small text-muted">{explainPrintedVersion({ ...detail, ...editor })}</p>
        {editor.problem && <Notice tone="problem">{editor.problem}</Notice>}
        <LoadProblem problem={fontsFailed ? FONTS_FAILED : null} onRetry={onRetryFonts} />
        {/* The gap is small, so that the page fits between the panels in a window 1024 px wide. */}
        <div ref={panels} className="flex min-h-0 flex-1 gap-2 xl:gap-3">
          <SidePane label="Add to the letterhead">
            <div>
              <PillTabs label="Panel" size="sm" tabs={TABS} active={tab} onChange={setTab} />
            </div>
            {tab === 'Elements' ? (
              <ElementsPanel
                design={design}
                overReport={overReport}
                busy={busy}
                onChange={change}
                onTemplate={template => {
                  // The null key makes the template an undo step of its own, so one “Undo” brings
                  // back the whole earlier design.
                  change(letterheadTemplate(template), null);
                  // The template replaces all elements, so the earlier selection no longer has a
                  // meaning.
                  select(null);
                }}
                onAdded={selectNew}
                onUpload={editor.addPicture}
                onPick={pick}
              />
            ) : (
              <BackgroundPanel {...editor} onChange={change} onMatch={editor.matchLogo} />
            )}
          </SidePane>
          <div ref={page} className="flex min-w-0 flex-1 overflow-auto px-1">
            {measure ? (
              <div className="m-auto">
                <DesignerPage
                  design={design}
                  lab={lab}
                  measure={measure}
                  pictureUrl={pictureUrl}
                  timeZone={timeZone}
                  selected={selected?.id ?? null}
                  zoom={zoom}
                  preview={preview}
                  onSelect={select}
                  onChange={change}
                />
              </div>
            ) : (
              !fontsFailed && <p className="text-small text-muted">Loading fonts…</p>
            )}
          </div>
          <SidePane label="Properties">
            {selected ? (
              <ElementPanel
                key={selected.id}
                design={design}
                el={selected}
                overReport={overReport.includes(selected.id)}
                busy={busy}
                onChange={change}
                onSelect={select}
                onReplace={file => editor.replacePicture(selected.id, file)}
              />
            ) : (
              <PagePanel
                design={design}
                inUse={detail.inUse}
                ticked={editor.ticked}
                busy={busy}
                overReport={overReport.length}
                onChange={change}
                onTick={editor.tick}
              />
            )}
          </SidePane>
        </div>
      </div>
      {dialog}
    </Page>
  );
}

/**
 * The width is fixed and does not shrink, so the page in the middle gives way when the window is
 * narrow. A long panel scrolls by itself without moving the page.
 */
function SidePane({ label, children }: { label: string; children: ReactNode }) {
  return (
    <section
      aria-label={label}
      className="flex w-55 shrink-0 flex-col gap-3 overflow-x-hidden overflow-y-auto rounded-sheet border bg-paper p-3 xl:w-74"
    >
      {children}
    </section>
  );
}

/**
 * Shows the status beside the two buttons that change it. Both are disabled while a request is
 * running, so a save and a use cannot overlap; beyond that, saving needs unsaved changes, and
 * using follows the editor's own `canUse`.
 */
function Actions({ editor }: { editor: LetterheadEditor }) {
  // The version and its uses come from the letterhead, `saved` and `unsaved` from the editor. The
  // editor is spread last, so its value counts where both have a field of the same name.
  const standing = { ...editor.detail, ...editor };
  return (
    <>
      <span
        role="status"
        aria-label="Letterhead status"
        title={explainPrintedVersion(standing)}
        className={classes('text-small', wasVersionJustSaved(editor) ? 'font-bold text-ok' : 'text-muted')}
      >
        {shortPrintedVersionText(standing)}
      </span>
      <Button size="sm" disabled={editor.busy || !editor.unsaved} onClick={editor.saveDraft}>
        Save draft
      </Button>
      <Button size="sm" variant="primary" disabled={editor.busy || !editor.canUse} onClick={editor.putInUse}>
        Use this
      </Button>
    </>
  );
}
