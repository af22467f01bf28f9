export { Dialog, type DialogProps, useDialogHeldOpen } from './dialog.tsx';
export { useDialogOpening } from './dialog-opening.ts';
export { FormDialog, type FormDialogProps } from './form-dialog.tsx';
export { FormFoot } from './form-foot.tsx';
export { keyHint } from './key-hint.ts';
export { sendByEnter } from './send-by-enter.ts';
