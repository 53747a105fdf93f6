/*
 * Keeps each colour as a pair, from which both the references that styles use and the dark style
 * sheet are built. A reference carries the light colour as its fallback, so light mode needs no
 * style sheet. Mounting `DarkGlobalStyle` defines the variables and recolours the page without the
 * styles changing.
 */
import { createGlobalStyle } from 'styled-components';

/**
 * `satisfies` checks the pairs but keeps the exact keys, from which `VeldraTheme` is made.
 */
const colors = {
  primaryColor: ['#0089FF', '#3D9EFF'],
  primaryHoverColor: ['rgb(57,163,255)', '#66B4FF'],
  primaryPressColor: ['rgb(0,101,213)', '#8CC6FF'],
  primaryFill: ['rgba(0, 137, 255, 0.12)', 'rgba(61, 158, 255, 0.2)'],
  primaryBorder: ['rgba(0, 137, 255, 0.48)', 'rgba(61, 158, 255, 0.56)'],
  buttonNormalBorderColor: ['rgba(23, 26, 29, 0.2)', 'rgba(255, 255, 255, 0.24)'],
  buttonNormalDisabledBorderColor: ['rgba(23, 26, 29, 0.12)', 'rgba(255, 255, 255, 0.12)'],
  disabledText: ['rgba(23,26,29,0.24)', 'rgba(255, 255, 255, 0.28)'],
  disabledFill: ['#B9BEC4', '#5C6269'],
  text: ['#171A1D', '#E8EAED'],
  secondaryText: ['rgba(23, 26, 29, 0.6)', 'rgba(255, 255, 255, 0.64)'],
  background: ['#FFFFFF', '#2A2E33'],
  hoverFill: ['rgba(23, 26, 29, 0.06)', 'rgba(255, 255, 255, 0.08)'],
  line: ['rgba(23, 26, 29, 0.1)', 'rgba(255, 255, 255, 0.12)'],
  mask: ['rgba(0, 0, 0, 0.4)', 'rgba(0, 0, 0, 0.56)'],
  tooltipBackground: ['#2F3338', '#4A5058'],
  colorBlue1: ['#0089FF', '#3D9EFF'],
  colorGreen1: ['#15BC83', '#34CF99'],
  colorRed1: ['#FF5219', '#FF7A4D'],
  colorOrange1: ['#FF9200', '#FFAB3D'],
} satisfies Record<string, readonly [light: string, dark: string]>;

export type VeldraTheme = Readonly<Record<keyof typeof colors, string>>;
export type ColorKey = keyof VeldraTheme;

/**
 * Shared by the references and the definitions, whose names must agree.
 */
const toVariable = (name: string) => `--vl-${name}`;

/** References to the colours. They are the light ones where no `VeldraProvider` sets others. */
export const theme = Object.fromEntries(
  Object.entries(colors).map(([name, [light]]) => [name, `var(${toVariable(name)}, ${light})`]),
) as VeldraTheme;

/**
 * For `text` it writes `--vl-text: #E8EAED;`, which wins over the fallback in `var(--vl-text,
 * #171A1D)`. Being on `:root`, it also reaches popups outside the provider's elements.
 */
export const DarkGlobalStyle = createGlobalStyle`
  :root {
    ${Object.entries(colors)
      .map(([name, [, dark]]) => `${toVariable(name)}: ${dark};`)
      .join('\n')}
  }
`;
