import { styled } from 'styled-components';

/** A row's states are attributes, so that all rows share one class. */
export const RowElement = styled.div`
  position: relative;
  isolation: isolate;
  height: 100%;
  color: ${({ theme }) => theme.colorTextSecondary};
  cursor: default;

  > div {
    height: 100%;
  }

  /* The highlight. */
  &::before {
    content: '';
    position: absolute;
    z-index: -1;
    inset: 1px 6px;
    border-radius: ${({ theme }) => theme.radiusPrimary};
  }

  &[data-mail-id]:hover::before,
  &[data-session-id]:hover::before {
    background: ${({ theme }) => theme.colorBackgroundHoverPrimary};
  }

  &&&[aria-current='true']::before,
  &&&[data-checked='true']::before {
    background: ${({ theme }) => theme.colorPrimary3};
  }

  &[data-context='true']::before {
    box-shadow: inset 0 0 0 1px ${({ theme }) => theme.colorPrimary2};
  }

  :focus-visible &[data-cursor='true']::before {
    box-shadow: inset 0 0 0 2px ${({ theme }) => theme.colorPrimary};
  }

  @media (forced-colors: active) {
    &:is([aria-current='true'], [data-cursor='true'])::before {
      border: 2px solid Highlight;
    }
  }
`;
