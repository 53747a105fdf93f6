import { styled } from 'styled-components';

/** Frames the text field. */
export const AddressField = styled.div`
  box-sizing: border-box;
  display: flex;
  align-items: center;
  height: 32px;
  border: 1px solid ${({ theme }) => theme.colorBorderPrimary};
  border-radius: ${({ theme }) => theme.radiusSecondary};
  background: ${({ theme }) => theme.colorBackgroundContainer};

  &:focus-within {
    border-color: ${({ theme }) => theme.colorLinkPrimary};
  }

  input {
    flex: auto;
    width: 100%;
    min-width: 0;
    padding: 0 11px;
    border: 0;
    outline: none;
    background: none;
    color: ${({ theme }) => theme.colorTextPrimary};
    font: inherit;
    line-height: 24px;
  }

  input::placeholder {
    color: ${({ theme }) => theme.colorTextTertiary};
  }
`;
