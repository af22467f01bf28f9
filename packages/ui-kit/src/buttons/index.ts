export { Button, type ButtonProps, type ButtonVariant } from './button.tsx';
export * from './control-looks.ts';
