import { css } from 'styled-components';

/** Takes away the browser's own look of a button. */
export const resetNativeButtonCss = css`
  margin: 0;
  padding: 0;
  border: 0;
  background: none;
  color: inherit;
  font: inherit;
  text-align: inherit;
  appearance: none;
  cursor: pointer;
`;
