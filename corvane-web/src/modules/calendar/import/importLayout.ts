import { styled } from 'styled-components';

export const Buttons = styled.div`
  display: flex;
  justify-content: flex-end;
  gap: 8px;
`;

export const Centered = styled.div`
  position: relative;
  display: flex;
  flex: 1;
  flex-direction: column;
  align-items: center;
  justify-content: center;
  gap: 8px;
  text-align: center;
  overflow-wrap: anywhere;
`;
