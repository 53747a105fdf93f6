import { Switch } from 'antd';
import { styled } from 'styled-components';

/** The kit's switch. */
export const CorVaneSwitch = styled(Switch)`
  &&.ant-switch-checked {
    background: ${({ theme }) => theme.switchColorCheckedDefault};
  }

  &&.ant-switch-checked:hover:not(.ant-switch-disabled) {
    background: ${({ theme }) => theme.switchColorCheckedHover};
  }
`;
