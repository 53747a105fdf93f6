import type { RefSelectProps, SelectProps } from 'antd';
import { DownArrowIcon } from 'corvane-component';
import type { RefAttributes } from 'react';
import { styled } from 'styled-components';
import { Select } from './Select.tsx';

const StyledSelect = styled(Select)`
  &&& {
    height: 32px;
    padding: 0 8px;
    border: 0;
    border-radius: 4px;
    background: transparent;
    box-shadow: none;
    line-height: 32px;
  }

  &&&:hover:not(.ant-select-disabled) {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &&&&.ant-select-open {
    outline: none;
    background: ${({ theme }) => theme.colorOverlayPress};
  }

  &:not(.ant-select-disabled) .ant-select-suffix {
    color: ${({ theme }) => theme.colorTextSecondary};
  }
`;

/** A select without a frame, for toolbars and lines of text. */
export function BorderlessSelect({
  suffixIcon,
  suffix = suffixIcon ?? <DownArrowIcon size={16} />,
  ...others
}: SelectProps & RefAttributes<RefSelectProps>) {
  return (
    <StyledSelect variant="borderless" popupMatchSelectWidth={false} {...others} suffix={suffix} />
  );
}
