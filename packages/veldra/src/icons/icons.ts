/*
 * Defines icon components by handing names, view boxes and path data to `createSvgIcon`. The pure
 * marks let a bundler drop the icons that nobody imports.
 */
import { createSvgIcon } from './createSvgIcon.tsx';

/**
 * Runs counterclockwise, while the symbols appended to it run clockwise. Under SVG's default fill
 * rule the two cancel out, so a symbol shows as a hole. A new symbol must keep that direction.
 */
const disc = 'M512 64a448 448 0 1 0 0 896 448 448 0 0 0 0-896z';

/**
 * Spins only with `spin`, as its name isn't exactly `loading`.
 */
export const CircleLoadingBetaNormal = /* @__PURE__ */ createSvgIcon({
  name: 'circle-loading-beta',
  viewBox: '0 0 1024 1024',
  path: 'M512 96a416 416 0 1 1-416 416 35 35 0 0 1 70 0 346 346 0 1 0 346-346 35 35 0 0 1 0-70z',
});

/**
 * The path is a list of one because `pathColors` has no effect on a plain string.
 */
export const TemplateCloseNormal = /* @__PURE__ */ createSvgIcon({
  name: 'template-close',
  viewBox: '0 0 20 20',
  path: ['M4.7 5.4l0.7-0.7 9.9 9.9-0.7 0.7zM14.6 4.7l0.7 0.7-9.9 9.9-0.7-0.7z'],
  pathColors: ['#171A1D'],
});

export const ReportFillNormal = /* @__PURE__ */ createSvgIcon({
  name: 'report-fill',
  viewBox: '0 0 1024 1024',
  path: `${disc}M472 448h80v288h-80zM512 284a52 52 0 1 1 0 104 52 52 0 0 1 0-104z`,
});

export const CheckboxFillNormal = /* @__PURE__ */ createSvgIcon({
  name: 'checkbox-fill',
  viewBox: '0 0 1024 1024',
  path: `${disc}M304 520l56-56 104 104 200-200 56 56-256 256z`,
});

export const RoundcloseThickNormal = /* @__PURE__ */ createSvgIcon({
  name: 'roundclose-thick',
  viewBox: '0 0 1024 1024',
  path: `${disc}M512 456l112-112 56 56-112 112 112 112-56 56-112-112-112 112-56-56 112-112-112-112 56-56z`,
});

export const WarnFillNormal = /* @__PURE__ */ createSvgIcon({
  name: 'warn-fill',
  viewBox: '0 0 1024 1024',
  path: 'M546 148l390 672a40 40 0 0 1-34 60H122a40 40 0 0 1-34-60L478 148a40 40 0 0 1 68 0zM472 380v240h80V380zM512 690a44 44 0 1 0 0 88 44 44 0 0 0 0-88z',
});
