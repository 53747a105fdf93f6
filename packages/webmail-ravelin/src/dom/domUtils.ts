export * from './classNames.ts';
export * from './edit.ts';
export * from './find.ts';
export * from './focus.ts';
export * from './geometry.ts';
export * from './listeners.ts';
export {
  getStyle,
  hide,
  isShown,
  type StyleValue,
  setStyle,
  setStyles,
  show,
  transTextAlign,
  transUnitToPx,
} from './styles.ts';
