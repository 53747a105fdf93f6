import { css } from 'styled-components';

/**
 * Makes room in a table narrower than `width`: its cells with `data-wide-only` go, and whatever has
 * `data-narrow-only` in the other cells shows their content instead.
 */
export const narrowTableCss = (width: number) => css`
  container-type: inline-size;

  [data-narrow-only] {
    display: none;
  }

  @container (max-width: ${width}px) {
    [data-wide-only='true'] {
      display: none;
    }

    [data-narrow-only] {
      display: revert;
    }
  }
`;
