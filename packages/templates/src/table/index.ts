export { build, type Figure, figures, type TableMeta } from './build.ts';
export * from './client-statement.ts';
export * from './collection-statement.ts';
export { placeColumns } from './columns.ts';
export * from './day-book.ts';
export {
  allowedBy,
  countedDiscount,
  DISCOUNT_STATUS,
  discountsByPerson,
  discountsTable,
  type PersonDiscounts,
} from './discounts.ts';
export * from './file-name.ts';
export * from './formats.ts';
export * from './layout.ts';
export * from './outlab-costs.ts';
export * from './outlab-statement.ts';
export * from './outstanding.ts';
export * from './paid-out.ts';
export * from './refunds.ts';
export { type RowBlock, rowBlock } from './rows.ts';
export * from './sales.ts';
export * from './turnaround.ts';
