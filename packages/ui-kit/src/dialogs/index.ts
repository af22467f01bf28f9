export { Dialog, type DialogProps, useKeepDialogOpen } from './dialog.tsx';
export { useOnDialogOpened } from './dialog-opening.ts';
export { FormDialog, type FormDialogProps } from './form-dialog.tsx';
export { FormFoot } from './form-foot.tsx';
export { keyHint } from './key-hint.ts';
export { submitOnEnter } from './submit-on-enter.ts';
