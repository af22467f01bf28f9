/*
 * Lists a lab's computers and runs the changes to them. Each change goes to the server first, and
 * `reload` then fetches the list again, so the table shows what the server holds. An activation
 * code travels from `AddComputer` through `code` to `CodeDialog` and is dropped when that closes.
 * Invoice codes are edited in the row through `edit`. Blocking, unblocking and retiring each
 * become a `ChangeConfirmation`, which one shared dialog asks and runs.
 */
import type { LabComputer, LabComputerActivationCodeResponse } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { DataTable, IconButton, Notice, Page, RowMenu } from '@orvane/ui-kit';
import { useEffect, useState } from 'react';
import { CodeIcon } from '../../look/action-icons.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { useLabTimeZone } from '../../reading/lab-time-zone.ts';
import { capitalLetterHandlers } from '../../records/capital-letter-handlers.ts';
import { CellText } from '../../records/cells.tsx';
import { type ChangeConfirmation, ConfirmChange } from '../../records/confirm-change.tsx';
import { AddButton } from '../../records/inline-list.tsx';
import { ReadState } from '../../records/read-state.tsx';
import { useAdminData } from '../../records/use-admin-data.ts';
import { useInlineEdit } from '../../records/use-inline-edit.tsx';
import { useSecretShownAfterDialog } from '../use-secret-shown-after-dialog.ts';
import { AddComputer } from './add-computer.tsx';
import { AppUpdates } from './app-updates.tsx';
import { CodeDialog } from './code-dialog.tsx';
import { labComputerColumns } from './lab-computer-columns.tsx';
import { CODE_PROBLEMS, describeComputer, invoiceCodeError, isRetired, nameOf, readInvoiceCode } from './lab-computers.ts';

/**
 * Equals the longest invoice code that passes the check, so a fifth character can't be typed.
 */
const CODE_MAX = 4;

export type LabComputersScreenProps = {
  api: Bridge;
  loggedInOffline: boolean;
  shell: ShellLink;
  /**
   * The lab whose data the user sees on screens that load from the server. Users with access to several labs can choose another
   * lab than the one to which this computer belongs. Null if the user isn't logged in online.
   */
  actingLabId: string | null;
};

export function LabComputersScreen({ api, loggedInOffline, shell, actingLabId }: LabComputersScreenProps) {
  const read = useAdminData(shell, loggedInOffline, api.listLabComputers);
  const { data, canChange, reload, noteFailure } = read;
  // Falls back to UTC while the lab's time zone isn't known. Dates near midnight can then be a day
  // off: 20:00 UTC on 1 April is already 01:30 on 2 April at UTC+5:30.
  const timeZone = useLabTimeZone(api) ?? 'UTC';
  const [isAdding, setAdding] = useState(false);
  // While the add dialog is open, a new code is kept back. It is shown once `isAdding` is false.
  const code = useSecretShownAfterDialog<LabComputerActivationCodeResponse>(isAdding);
  const [isCodeOut, setCodeOut] = useState(false);
  // A new computer is added to the list only when someone enters its activation code on it. So after a code was created, the list
  // is reloaded with each sync.
  const { onSynced } = shell;
  // `onSynced` returns the function that ends the subscription, and React calls it when the screen
  // closes or a dependency changes. Before any code was made there is nothing to wait for, so
  // nothing is subscribed.
  useEffect(() => (isCodeOut ? onSynced(reload) : undefined), [isCodeOut, onSynced, reload]);
  const [confirmation, setConfirmation] = useState<ChangeConfirmation | null>(null);

  const edit = useInlineEdit<{ code: string }>({
    canChange,
    onDraft: shell.reportDraft,
    onFailure: noteFailure,
    problems: CODE_PROBLEMS,
  });
  // Looked up again in the current list, so the row's label follows a reload. If the computer is
  // no longer listed, no editor is drawn.
  const edited = data?.labComputers.find(({ id }) => id === edit.open?.key);
  const rowEdit =
    edited &&
    edit.draft &&
    edit.rowEdit({
      label: `Invoice code for ${nameOf(edited)}`,
      cells: {
        code: (
          <CellText
            label="Invoice code"
            value={edit.draft.code}
            maxLength={CODE_MAX}
            placeholder="None"
            spellCheck={false}
            className="w-24 font-mono"
            {...capitalLetterHandlers(code => edit.set({ code }))}
          />
        ),
      },
      // `readInvoiceCode` turns the checked draft into what is sent, with null for a blank one,
      // which removes the code.
      onSave: () =>
        edit.save(
          draft => invoiceCodeError(draft.code),
          draft => api.setInvoiceCode(edited.id, readInvoiceCode(draft.code)),
          reload,
        ),
    });

  // Builds the buttons of one row. A retired computer gets none, because retiring can't be undone.
  function actions(computer: LabComputer) {
    if (isRetired(computer)) return null;
    const name = nameOf(computer);
    const block = computer.blockedAt === null ? blockOf(computer, api) : unblockOf(computer, api);
    // Offers either blocking or unblocking, then retiring unless the row is the computer in use.
    // That one therefore gets just “Block”, while another unblocked computer gets “Block” and
    // “Retire”.
    const asked = [block, ...(computer.id === data?.ownLabComputerId ? [] : [retireOf(computer, api)])];
    return (
      <span className="inline-flex gap-1">
        <IconButton
          icon={<CodeIcon />}
          label="Set invoice code"
          name={`Set invoice code of ${name}`}
          collapse="always"
          disabled={!canChange}
          onClick={() => edit.begin(computer.id, { code: computer.invoiceCode ?? '' })}
        />
        <RowMenu
          label={`More actions for ${name}`}
          items={asked.map(one => ({
            label: one.confirmLabel,
            disabled: !canChange,
            // Only opens the question. The request is sent when the user confirms it.
            onSelect: () => setConfirmation(one),
          }))}
        />
      </span>
    );
  }

  // The invoice code column appears if at least one computer has the field, even with null. Null
  // is a computer without a code, while undefined throughout means that the server sends no codes.
  return (
    <Page
      title="Computers"
      actions={
        data && (
          <AddButton disabled={!canChange} onClick={() => setAdding(true)}>
            Add computer
          </AddButton>
        )
      }
    >
      <div className="grid gap-3">
        <ReadState read={read} loggedInOffline={loggedInOffline} what="Computers" />
        {data && (
          <>
            <DataTable
              label="Computers"
              columns={labComputerColumns(
                data.labComputers.some(({ invoiceCode }) => invoiceCode !== undefined),
                timeZone,
                data.minAppVersion,
              )}
              rows={data.labComputers}
              rowKey={({ id }) => id}
              empty="No computers yet."
              actions={actions}
              fill={false}
              {...(rowEdit && { edit: rowEdit })}
            />
            {rowEdit && edit.draft?.code.trim() === '' && (
              <Notice tone="problem">Saved empty, this computer can’t make invoices.</Notice>
            )}
            <AppUpdates data={data} timeZone={timeZone} />
          </>
        )}
      </div>
      {isAdding && (
        <AddComputer
          api={api}
          actingLabId={actingLabId}
          onClose={() => setAdding(false)}
          onMade={made => {
            // The code is kept in this component before the dialog that received it is removed,
            // because it can't be fetched again.
            code.take(made);
            setAdding(false);
          }}
          onFailure={noteFailure}
        />
      )}
      <CodeDialog
        code={code.shown}
        onClose={() => {
          // Drops the code first, then turns on reloading with each sync for as long as the screen
          // stays open. The immediate reload covers a code that was already entered on the new
          // computer while the dialog was open.
          code.forget();
          setCodeOut(true);
          reload();
        }}
      />
      <ConfirmChange
        confirmation={confirmation}
        onClose={() => setConfirmation(null)}
        onDone={reload}
        onDraft={shell.reportDraft}
        onFailure={noteFailure}
      />
    </Page>
  );
}

/**
 * The only one of the three that asks for a reason, which is sent with the request.
 */
const blockOf = (computer: LabComputer, api: Pick<Bridge, 'blockLabComputer'>): ChangeConfirmation => ({
  title: `Block ${nameOf(computer)}?`,
  about: describeComputer(computer),
  explanation:
    'It stops syncing at once, and nobody can log in online on it. People who have used it before can go on working on it offline, for some days. Their changes stay on it until it is unblocked.',
  confirmLabel: 'Block',
  needsReason: true,
  run: reason => api.blockLabComputer(computer.id, reason),
});

const unblockOf = (computer: LabComputer, api: Pick<Bridge, 'unblockLabComputer'>): ChangeConfirmation => ({
  title: `Unblock ${nameOf(computer)}?`,
  explanation: 'It can sync again. People on it log in again.',
  confirmLabel: 'Unblock',
  needsReason: false,
  run: () => api.unblockLabComputer(computer.id),
});

/**
 * The title names no computer, since several can share a name. `about` identifies it instead, for
 * example “Bench · Invoice code R3 · Added 2 Apr 2026”.
 */
const retireOf = (computer: LabComputer, api: Pick<Bridge, 'retireLabComputer'>): ChangeConfirmation => ({
  title: 'Retire this computer?',
  about: describeComputer(computer),
  explanation: 'It can never sync again, and anything it has not sent is lost.',
  confirmLabel: 'Retire',
  needsReason: false,
  run: () => api.retireLabComputer(computer.id),
});
