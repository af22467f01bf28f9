import { request, singleArgument, withoutPayload } from './request.ts';

export interface TableFile {
  fileName: string;
  format: 'csv' | 'xlsx';
  columns: { label: string; align: 'left' | 'right' }[];
  rows: string[][];
}

export interface OpenedTableFile {
  name: string;
  rows: string[][];
}

/** `saved` is false if the user closed the save dialog without choosing a file. */
export interface Saved {
  saved: boolean;
}

export const files = {
  filesSaveTable: request('files:saveTable', singleArgument<TableFile>, 'saveTableFile').answers<Saved>(),
  filesOpenTable: request('files:openTable', withoutPayload, 'openTableFile').answers<OpenedTableFile | null>(),
};
