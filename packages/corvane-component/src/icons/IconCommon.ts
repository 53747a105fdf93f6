import styled, { keyframes } from 'styled-components';

/** An inline box for an icon, free of what the surrounding text would do to it. */
export const IconCommon = styled.span`
  display: inline-block;
  color: inherit;
  font-style: normal;
  line-height: 0;
  text-align: center;
  text-transform: none;
  text-rendering: optimizeLegibility;
  vertical-align: middle;
  outline: none;
  -webkit-font-smoothing: antialiased;

  & > * {
    line-height: 1;
  }

  &::before {
    display: none;
  }

  svg {
    display: inline-block;
  }
`;

/** One full turn, for icons that show work going on. */
export const loadingCircle = keyframes`
  100% {
    transform: rotate(360deg);
  }
`;
