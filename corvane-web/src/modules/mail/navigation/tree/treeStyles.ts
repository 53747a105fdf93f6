/*
 * Styles a tree from its root through attribute selectors. The focus ring and the drag fade follow
 * attributes written straight into the elements, while the arrow turns with the aria-expanded that
 * an item renders. Child combinators limit the ring and the arrow to an item's own row, so an
 * expanded parent does not turn the arrows of its collapsed children.
 */
import { styled } from 'styled-components';

/**
 * An item at level 4 sets an indent of 32px here, so a drop line that inherits it starts at 32 +
 * 20 = 52px.
 */
const row = '[data-navigation-row-wrapper]';

/** Styles the marks that the tree writes into its items. */
export const TreeRoot = styled.div`
  user-select: none;

  [role='treeitem'] {
    outline: none;
  }

  > [role='treeitem'] + [role='treeitem'] {
    margin-top: 8px;
  }

  ${row} {
    position: relative;
    border-radius: ${({ theme }) => theme.radiusSecondary};
    cursor: pointer;
  }

  /* On the row's content, whose background would cover an outline of the row. */
  [data-focus-visible] > ${row} > * {
    border-radius: inherit;
    outline: 2px solid ${({ theme }) => theme.colorLinkPrimary};
    outline-offset: -2px;
  }

  [data-dragging] {
    opacity: 0.45;
  }

  [data-internal-drop-position='before']::after,
  [data-internal-drop-position='after']::after {
    content: '';
    position: absolute;
    inset-inline: calc(var(--indent, 0px) + 20px) 4px;
    height: 2px;
    border-radius: 1px;
    background: ${({ theme }) => theme.colorLinkPrimary};
  }

  [data-internal-drop-position='before']::after {
    top: 0;
  }

  [data-internal-drop-position='after']::after {
    bottom: 0;
  }

  [data-expand-toggle] {
    display: grid;
    flex: none;
    place-items: center;
    width: 20px;
    height: 100%;
    color: ${({ theme }) => theme.colorTextTertiary};

    &:hover {
      color: ${({ theme }) => theme.colorTextPrimary};
    }

    > * {
      transition: rotate 120ms;
    }
  }

  [aria-expanded='true'] > ${row} [data-expand-toggle] > * {
    rotate: 90deg;
  }
`;
