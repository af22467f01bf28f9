import type { Place } from '../../look/page-slots.tsx';
import { ListImport } from './list-import.tsx';
import type { ListImporting } from './use-list-import.ts';

type OpenImportProps = {
  importing: ListImporting;
  /**
   * `side` is the element for the screen's third column. `saveSide` is the element for the buttons at the bottom of that column.
   */
  places: { side: Place; saveSide: Place };
};

/** Shows a file that the user wants to import, in place of the list's open record. */
export const OpenImportPane = ({ importing: { open, list, apply, close }, places }: OpenImportProps) =>
  open && (
    <ListImport
      {...open}
      {...open.answer}
      title={list.title}
      columns={list.columns}
      note={list.note}
      applyLabel={list.applyLabel(open.answer.changes)}
      side={places.side}
      stepsSide={places.saveSide}
      onApply={apply}
      onClose={close}
    />
  );
