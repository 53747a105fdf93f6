import { styled } from 'styled-components';

/** The frame of the search box. `$elevated` lifts it off the header while it is in use. */
export const SearchTrigger = styled.div<{ $elevated: boolean }>`
  box-sizing: border-box;
  display: flex;
  align-items: center;
  gap: 8px;
  width: 100%;
  height: 32px;
  padding: 0 3px 0 10px;
  overflow: clip;
  border: 1px solid ${({ theme }) => theme.globalSearchBorderColor};
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme, $elevated }) =>
    $elevated ? theme.colorBackgroundElevated : theme.globalSearchBackground};
  color: ${({ theme, $elevated }) =>
    $elevated ? theme.colorTextSecondary : theme.globalSearchIconColor};
  app-region: no-drag;

  &:hover {
    background: ${({ theme, $elevated }) => !$elevated && theme.globalSearchBackgroundHover};
  }

  &:has(input:focus) {
    border-color: ${({ theme }) => theme.globalSearchBorderColorActive};
  }

  input {
    flex: 1;
    min-width: 48px;
    height: 100%;
    padding: 0;
    border: 0;
    outline: 0;
    background: none;
    color: ${({ theme, $elevated }) =>
      $elevated ? theme.colorTextPrimary : theme.globalSearchTextActive};
    font: inherit;
    text-overflow: ellipsis;
  }

  input::-webkit-search-cancel-button {
    display: none;
  }

  input::placeholder {
    color: ${({ theme, $elevated }) =>
      $elevated ? theme.colorTextTertiary : theme.globalSearchTextDefault};
  }

  && button {
    color: inherit;
  }
`;
