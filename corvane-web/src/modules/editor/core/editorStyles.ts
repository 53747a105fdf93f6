/*
 * Lays the editor out as a column: a header that stays in view above an area that scrolls the mail
 * body. The body's box also restyles markup inside the mail, partly only while an attribute such
 * as `data-long` is set on it, so its selectors depend on what is written there. A separate
 * invisible box spans the window as the boundary for popovers.
 */
import { BODY_PART_OVERLAP, BODY_PART_SELECTOR, TABLE_SCROLL_CLASS_NAME } from 'editor-content';
import { styled } from 'styled-components';
import { STICKY_TOOLBAR_Z_INDEX } from '../popovers/panelStyles.ts';
import { spellingMarksStyle } from './spellingMarks.ts';

/**
 * The zero minimums let it become smaller than its content in a flex parent, so that a long body
 * scrolls in EditorArea instead of stretching the editor.
 */
export const Container = styled.div`
  position: relative;
  display: flex;
  flex-direction: column;
  min-width: 0;
  min-height: 0;
  background: ${({ theme }) => theme.colorBackgroundContainer};
`;

/**
 * Inherits its background, so the parent needs an opaque one, or the text would show through while
 * it scrolls beneath.
 */
export const StickyHeader = styled.div`
  position: sticky;
  top: 0;
  z-index: ${STICKY_TOOLBAR_Z_INDEX};
  flex: none;
  min-height: 41px;
  border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
  background: inherit;
`;

/**
 * Being positioned, it is what absolutely positioned menus inside it are placed against. Without
 * `--editor-min-height`, it is at least 160px high.
 */
export const EditorArea = styled.div`
  position: relative;
  display: flex;
  flex: 1 1 auto;
  flex-direction: column;
  min-height: var(--editor-min-height, 160px);
  overflow: auto;
`;

/**
 * Fills a taller area but doesn't shrink, so a long body overflows and scrolls. With `data-long`,
 * a part that was never rendered counts as 1000px high, and afterwards as high as it last was.
 * Lists need `!important` because the core's flex display is an inline style.
 */
export const ContentRoot = styled.div`
  flex: 1 0 auto;
  padding: 12px 16px;
  outline: 0;
  /* Keeps positioned mail content from covering the application around it. */
  contain: layout;
  color: ${({ theme }) => theme.colorTextPrimary};
  font-family: system-ui;
  line-height: 1.5;
  word-break: normal;
  overflow-wrap: break-word;

  &[data-painting='true'] {
    cursor: copy;
  }

  /* Lays out only the parts in view. It clips what is wider, which short mails can do without. */
  &[data-long] :is(blockquote, ${BODY_PART_SELECTOR}) {
    content-visibility: auto;
    contain-intrinsic-size: auto 1000px;
  }

  &[data-long] ${BODY_PART_SELECTOR} {
    margin-top: calc(-1 * var(${BODY_PART_OVERLAP}));
  }

  ${spellingMarksStyle}

  a[href] {
    color: ${({ theme }) => theme.colorTextLink};
    text-decoration: underline;
  }

  /*
   * The core makes flex boxes of aligned lists, in which a click beside the text puts the caret
   * into another item. These blocks look exactly the same.
   */
  :is(ol, ul)[style*='flex-direction: column'] {
    display: flow-root !important;

    > li {
      display: flow-root list-item;
    }

    /* Keeps its place, but no longer takes the clicks at the other end of its line. */
    > li::marker {
      line-height: 0;
    }

    > li[style*='align-self: start'] {
      justify-self: start;
    }

    > li[style*='align-self: center'] {
      justify-self: center;
    }

    > li[style*='align-self: end'] {
      justify-self: end;
    }
  }

  .${TABLE_SCROLL_CLASS_NAME} {
    max-width: 100%;
    /* Text that is higher than its line would otherwise bring up a scroll bar, which covers it. */
    overflow: auto hidden;
  }

  /* A scroll box would clip a floating table, and clear the text beside it. */
  .${TABLE_SCROLL_CLASS_NAME}:has(
      > table:is([align='left'], [align='right'], [style*='float: left'], [style*='float: right'])
    ) {
    display: contents;
  }

  [data-template-variable] {
    border-radius: ${({ theme }) => theme.radiusTertiary};
    background: ${({ theme }) => theme.colorPrimary3};
    box-shadow: 0 0 0 2px ${({ theme }) => theme.colorPrimary3};
  }
`;

/** Popovers may use the whole window, however small the editor is. */
export const PopoverBoundary = styled.div`
  position: fixed;
  inset: 0;
  visibility: hidden;
`;
