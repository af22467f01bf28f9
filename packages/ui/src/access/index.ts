export * from './brand-mark.tsx';
export * from './centred-card.tsx';
export * from './this-computer.ts';
export * from './unsaved-typing.ts';
export * from './use-leave-guard.tsx';
