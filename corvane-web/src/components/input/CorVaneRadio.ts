import { Radio } from 'antd';
import { styled } from 'styled-components';

/** The kit's radio button. */
export const CorVaneRadio = styled(Radio)`
  .ant-radio {
    transform: scale(0.8);
  }

  .ant-radio:not(.ant-radio-checked, .ant-radio-disabled) {
    border-color: ${({ theme }) => theme.colorTextTertiary};
  }
`;
