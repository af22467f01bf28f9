import { itself, nothing, request } from './request.ts';

/** A table to be saved as a file of its own. */
export interface TableFile {
  fileName: string;
  format: 'csv' | 'xlsx';
  columns: { label: string; align: 'left' | 'right' }[];
  rows: string[][];
}

/** The rows of the file that the person chose. */
export interface OpenedTableFile {
  name: string;
  rows: string[][];
}

/** False when the person closed the dialog. */
export interface Saved {
  saved: boolean;
}

export const files = {
  filesSaveTable: request('files:saveTable', itself<TableFile>, 'saveTableFile').answers<Saved>(),
  filesOpenTable: request('files:openTable', nothing, 'openTableFile').answers<OpenedTableFile | null>(),
};
