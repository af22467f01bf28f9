export { Table, Td, type TdProps, Th } from './table.tsx';
