import { styled } from 'styled-components';

/** Centres its content in the whole available space. */
export const CenteredArea = styled.div`
  display: grid;
  place-content: safe center;
  box-sizing: border-box;
  height: 100%;
  padding: 24px;
  overflow: auto;
  overflow-wrap: anywhere;
`;
