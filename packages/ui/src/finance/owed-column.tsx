// The last column in the ledgers of clients and vendors, with the balance after each entry.
import { fitCellFontSize, type TableColumn } from '@orvane/ui-kit';
import { formatRupees } from '../words/money-text.ts';
import { Dash } from './money-cells.tsx';
import { owedText } from './owed-text.ts';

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

/**
 * The balance as text. The longer text for an advance payment, such as "Advance ₹500", may wrap into two lines if the column is
 * narrow.
 */
const Owed = ({ paise }: { paise: number }) => (
  <strong style={{ fontSize: fitCellFontSize(formatRupees(Math.abs(paise))) }} className="block whitespace-normal tabular-nums">
    {owedText(paise)}
  </strong>
);
