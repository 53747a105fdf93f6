import { styled } from 'styled-components';

/** Frames the text field; it drops the control's own styling. */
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

  &&& .ant-select {
    flex: auto;
    min-width: 0;
    border: 0;
    background: none;
    box-shadow: none;
  }

  input {
    width: 100%;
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

/** Holds the suggestions. */
export const SuggestionPanel = styled.div`
  header {
    margin-bottom: 4px;
    padding: 4px 12px 8px;
    border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }
`;
