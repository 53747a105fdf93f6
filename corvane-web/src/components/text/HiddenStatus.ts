import { styled } from 'styled-components';

/** For screen readers, which say each text that it gets. They would miss those of an element that is new. */
export const HiddenStatus = styled.div.attrs({ 'aria-live': 'polite' })`
  position: absolute;
  width: 1px;
  height: 1px;
  overflow: hidden;
  clip-path: inset(50%);
`;
