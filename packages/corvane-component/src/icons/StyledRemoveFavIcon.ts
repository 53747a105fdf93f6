import styled from 'styled-components';
import { RemoveFavIcon } from './drawn/kitIcons.ts';

/** The star of a favourite. */
export const StyledRemoveFavIcon = styled(RemoveFavIcon)`
  color: ${({ theme }) => theme.colorWarning};
`;
