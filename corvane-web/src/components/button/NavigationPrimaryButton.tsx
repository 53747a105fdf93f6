import type { ButtonProps } from 'antd';
import { CorVaneButton } from 'corvane-component';
import { styled } from 'styled-components';

const WideButton = styled(CorVaneButton)`
  &&& {
    gap: 8px;
    width: 100%;
    min-width: 36px;
    height: 36px;
    border-radius: ${({ theme }) => theme.radiusPrimary};
  }

  &&&.ant-btn-icon-only {
    width: 36px;
  }
`;

/** The main action at the top of a navigation column; square when it has only an `icon`. */
export function NavigationPrimaryButton(props: ButtonProps) {
  return <WideButton type="primary" {...props} />;
}
