import { Button } from 'antd';
import { styled } from 'styled-components';
import { CorVaneButtonCSS } from './CorVaneButtonCSS.ts';

/** The kit's button. */
export const CorVaneButton = styled(Button)`
  ${CorVaneButtonCSS}
`;
