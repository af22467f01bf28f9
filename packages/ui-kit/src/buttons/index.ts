export { Button, type ButtonProps, type ButtonVariant } from './button.tsx';
export {
  BOX_LOOK,
  CONTROL_HEIGHT,
  type ControlSize,
  FIELD_RADIUS,
  INLINE_CONTROL,
  INLINE_LABEL,
  INLINE_ROW,
  STACKED_BOX,
  STACKED_LABEL,
} from './control-looks.ts';
export { IconButton, type IconButtonProps } from './icon-button.tsx';
export { MainActions, type MainActionsProps, mainButton, sideButton } from './main-actions.tsx';
