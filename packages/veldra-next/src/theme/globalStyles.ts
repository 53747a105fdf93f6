import { createGlobalStyle } from 'styled-components';
import { COLOR_TABLE, type ColorScope, type ColorTable, loopColors } from './colors.ts';
import {
  CLASSIC_BORDER_RADIUS_VARS,
  CLASSIC_BOX_SHADOW_VARS,
  MODERN_BORDER_RADIUS_VARS,
  MODERN_BOX_SHADOW_VARS,
  type Variable,
} from './tokens.ts';

/** The declarations of one look and mode, in the order in which they stand in the style sheet. */
export function listThemeVariables(
  colors: ColorTable,
  radii: readonly Variable[],
  shadows: readonly Variable[],
  mode: ColorScope,
): Variable[] {
  const variables: Variable[] = [];
  loopColors(colors, (_name, scope, value, variable) => {
    if (scope !== 'COMMON' && scope !== mode) return;
    variables.push([variable, value]);
    // Styles written for the kit's first release leave the number out.
    if (variable.includes('_10_')) variables.push([variable.replace('_10_', '_'), value]);
  });
  return [...variables, ...radii, ...shadows];
}

/** Returns a component that puts the variables on the page while it is mounted. */
export function createThemeGlobalStyle(...theme: Parameters<typeof listThemeVariables>) {
  const declarations = listThemeVariables(...theme)
    .map(([name, value]) => `${name}: ${value};`)
    .join('\n');
  return createGlobalStyle`
    :root {
      ${declarations}
    }

    @supports (top: constant(safe-area-inset-top)) {
      :root {
        --sat: constant(safe-area-inset-top);
      }
    }

    @supports (top: env(safe-area-inset-top)) {
      :root {
        --sat: env(safe-area-inset-top);
      }
    }

    .vlx-modal h4 {
      margin-top: revert;
      margin-bottom: revert;
    }

    svg.vlx-hit-area {
      position: absolute;
      top: 0;
      left: 0;
      width: 1px;
      height: 1px;
      overflow: visible;
      pointer-events: none;

      path {
        fill: transparent;
        stroke: transparent;
        stroke-width: 2px;
        pointer-events: auto;
      }
    }
  `;
}

const classic = [CLASSIC_BORDER_RADIUS_VARS, CLASSIC_BOX_SHADOW_VARS] as const;
const modern = [MODERN_BORDER_RADIUS_VARS, MODERN_BOX_SHADOW_VARS] as const;

export const ClassicThemeLightGlobalStyle = createThemeGlobalStyle(
  COLOR_TABLE,
  ...classic,
  'LIGHT',
);
export const ClassicThemeDarkGlobalStyle = createThemeGlobalStyle(COLOR_TABLE, ...classic, 'DARK');
export const ModernThemeLightGlobalStyle = createThemeGlobalStyle(COLOR_TABLE, ...modern, 'LIGHT');
export const ModernThemeDarkGlobalStyle = createThemeGlobalStyle(COLOR_TABLE, ...modern, 'DARK');

/** How popups come and go. Whoever opens one sets the class. */
export const PopAnimationGlobalStyle = createGlobalStyle`
  @keyframes vlx-pop {
    from {
      opacity: 0;
      scale: 0.96;
    }
  }

  @media (prefers-reduced-motion: no-preference) {
    .vlx-pop-enter {
      animation: vlx-pop 120ms ease-out;
    }

    .vlx-pop-leave {
      animation: vlx-pop 80ms ease-in reverse forwards;
    }
  }
`;
