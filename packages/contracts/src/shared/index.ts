export * from './fields.ts';
export * from './lab-details.ts';
export * from './pictures.ts';
export * from './text.ts';
