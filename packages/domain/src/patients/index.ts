export * from './age.ts';
export * from './birth.ts';
export * from './entry.ts';
export * from './patient.ts';
export * from './phone.ts';
export * from './same-name.ts';
export * from './search-form.ts';
export * from './spell-as-typed.ts';
