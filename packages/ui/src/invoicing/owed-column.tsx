// The last column of a client's ledger and of a vendor's: what is owed after each line.
import { cellFigureSize, type TableColumn } from '@orvane/ui-kit';
import { Dash } from '../finance/money-cells.tsx';
import { formatRupees } from '../words/money-text.ts';
import { owedText } from './owed-text.ts';

/** Without a balance the cell stays empty. */
export const owedColumn = <Row extends { balancePaise?: number | undefined }>(key: string, header: string): TableColumn<Row> => ({
  key,
  header,
  align: 'end',
  width: '6.5rem',
  cell: ({ balancePaise }) => {
    if (balancePaise === undefined) return null;
    return balancePaise === 0 ? <Dash /> : <Owed paise={balancePaise} />;
  },
  text: ({ balancePaise }) => {
    if (balancePaise === undefined) return '';
    return balancePaise === 0 ? '—' : owedText(balancePaise);
  },
});

/** An advance takes two lines where the column is too narrow for its words. */
const Owed = ({ paise }: { paise: number }) => (
  <strong style={{ fontSize: cellFigureSize(formatRupees(Math.abs(paise))) }} className="block whitespace-normal tabular-nums">
    {owedText(paise)}
  </strong>
);
