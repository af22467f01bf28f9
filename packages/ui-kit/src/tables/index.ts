export type { MoneyTint, SortValue, TableColumn, TableEditRow, TableSort, TableTotals } from './columns.ts';
export { DataTable, type DataTableProps, type TableLoading } from './data-table.tsx';
export { orderRows } from './row-order.ts';
export { Table, Td, type TdProps, Th } from './table.tsx';
