export { createVeldraIcon, type VeldraIconProps } from './createVeldraIcon.tsx';
export { IconSvg } from './IconSvg.tsx';
export * from './veldraIcons.ts';
