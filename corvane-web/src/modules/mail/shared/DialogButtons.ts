import { styled } from 'styled-components';

/** The last line of a dialog or card that brings its own buttons. */
export const DialogButtons = styled.div`
  display: flex;
  flex: none;
  justify-content: flex-end;
  gap: 8px;
  margin-top: 16px;
`;
