import type { TableColumn } from '@orvane/ui-kit';
import { formatRupees } from '../words/money-text.ts';
import { moneyCell } from './money-cells.tsx';

type MoneyColumn<Row> = Partial<TableColumn<Row>> & Pick<TableColumn<Row>, 'key' | 'header'> & { paise: (row: Row) => number };

/** A table column of amounts that sorts by amount. Any of its properties can be overridden. */
export const moneyColumn = <Row,>({ paise, ...column }: MoneyColumn<Row>): TableColumn<Row> => ({
  align: 'end',
  cell: row => moneyCell(paise(row)),
  text: row => formatRupees(paise(row)),
  sortValue: paise,
  ...column,
});
