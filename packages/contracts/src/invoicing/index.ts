export * from './contacts.ts';
export * from './invoices.ts';
export * from './setup.ts';
