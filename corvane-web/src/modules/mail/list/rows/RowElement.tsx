import type { ComponentProps } from 'react';
import { styled } from 'styled-components';

const Row = styled.div`
  position: relative;
  isolation: isolate;
  height: 100%;
  color: ${({ theme }) => theme.colorTextSecondary};
  cursor: default;

  > div {
    height: 100%;
  }

  > .highlight {
    position: absolute;
    z-index: -1;
    inset: 1px 6px;
    border-radius: ${({ theme }) => theme.radiusPrimary};
  }

  &[data-mail-id]:hover > .highlight,
  &[data-session-id]:hover > .highlight {
    background: ${({ theme }) => theme.colorBackgroundHoverPrimary};
  }

  &&&[aria-current='true'] > .highlight,
  &&&[data-checked='true'] > .highlight {
    background: ${({ theme }) => theme.colorPrimary3};
  }

  &[data-context='true'] > .highlight {
    box-shadow: inset 0 0 0 1px ${({ theme }) => theme.colorPrimary2};
  }

  :focus-visible &[data-cursor='true'] > .highlight {
    box-shadow: inset 0 0 0 2px ${({ theme }) => theme.colorPrimary};
  }

  @media (forced-colors: active) {
    &:is([aria-current='true'], [data-cursor='true']) > .highlight {
      border: 2px solid Highlight;
    }
  }
`;

/**
 * A row's states are attributes, so that all rows share one class. The highlight isn't a pseudo-element, for
 * which the browser would keep the row for screen readers while its list is hidden, but not the list: then
 * they don't find the way from one to the other any more.
 */
export const RowElement = ({ children, ...attributes }: ComponentProps<typeof Row>) => (
  <Row {...attributes}>
    <span className="highlight" />
    {children}
  </Row>
);
