import { styled } from 'styled-components';

/** Stands on the body's first line. */
export const Placeholder = styled.div`
  position: absolute;
  inset: 12px 16px auto;
  color: ${({ theme }) => theme.colorTextTertiary};
  line-height: 1.5;
  pointer-events: none;
`;
