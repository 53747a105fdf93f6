import { Input, type InputProps, type InputRef } from 'antd';
import { SearchOutlinedIcon } from 'corvane-component';
import type { RefAttributes } from 'react';
import { styled } from 'styled-components';

/** A text input without a frame, for places that render their own. */
export const CorVaneInput = styled(Input)`
  &&&,
  &&& .ant-input,
  &&& .ant-input-affix-wrapper {
    height: 32px;
    border: 0;
    background: transparent;
    box-shadow: none;
    outline: none;
    font-size: ${({ theme }) => theme.fontSizeM};
  }

  && .ant-input-group-addon {
    padding: 0 0 0 8px;
    border: 0;
    background: none;
    font-size: ${({ theme }) => theme.fontSizeL};
  }

  &::-webkit-search-decoration,
  &::-webkit-search-cancel-button,
  ::-webkit-search-decoration,
  ::-webkit-search-cancel-button {
    display: none;
  }
`;

const SearchInput = styled(CorVaneInput)`
  &&& {
    padding: 0 7px;
    border-radius: 4px;
    background: ${({ theme }) => theme.colorBackgroundHoverPrimary};
  }

  &&& .ant-input {
    height: 30px;
    background: none;
    font-size: ${({ theme }) => theme.fontSizeL};
  }

  .ant-input-prefix {
    margin-inline-end: 8px;
    color: ${({ theme }) => theme.colorTextTertiary};
  }
`;

/** The search field of menus and selection popups. */
export function CorVaneMenuSearchInput(props: InputProps & RefAttributes<InputRef>) {
  return <SearchInput {...props} prefix={<SearchOutlinedIcon size={20} />} />;
}
