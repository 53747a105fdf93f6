/*
 * Lays out a field of wrapping tags with an edit input among them, plus the marks that show where
 * something would be inserted or dropped. State reaches the rules through attributes such as
 * aria-selected, data-drop-place, data-editing and data-open. Two shared lengths, the gap between
 * tags and the width of an empty input, tie paddings and negative margins together, so changing
 * one of these sums means changing its counterpart in another element.
 */
import { css, styled } from 'styled-components';
import { AddressField } from '../addressInput/addressInputStyles.ts';
import { focusRingCss } from '../styles/focusRing.ts';
import { textEllipsisCss } from '../styles/textEllipsis.ts';

/**
 * The drop mark is 2px wide and starts 8 / 2 - 1 = 3px behind its tag, which centres it in this
 * gap. The edit control reaches 7px into the gap and so ends 1px before the next tag.
 */
const TagGap = 8;
const EmptyInputWidth = 12;

/** Solid, because a tag that swells lies over what is beside it. */
const tint = (colour: string, percentage: number, ground: string) =>
  `color-mix(in srgb, ${colour} ${percentage}%, ${ground})`;

/** The line that shows where something new would stand. */
const insertionMarkCss = css`
  position: absolute;
  width: 2px;
  height: 24px;
  border-radius: 1px;
  background: ${({ theme }) => theme.colorLinkPrimary};
  content: '';
`;

/** Part of the field's style: a styled component for each of a thousand tags would cost too much. */
const tagCss = css`
  --tag-fill: ${({ theme }) => theme.colorBackgroundTagPrimary};
  position: relative;
  box-sizing: border-box;
  display: flex;
  align-items: center;
  gap: 4px;
  max-width: min(100%, 280px);
  height: 24px;
  padding: 0 8px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  background: var(--tag-fill);
  cursor: default;
  ${focusRingCss}

  &[aria-invalid='true'] {
    --tag-fill: ${({ theme }) => tint(theme.colorError, 10, theme.colorBackgroundContainer)};
    color: ${({ theme }) => theme.colorTextError};
  }

  &:hover {
    background: ${({ theme }) => tint(theme.colorTextPrimary, 6, 'var(--tag-fill)')};
  }

  &[aria-selected='true'] {
    --tag-fill: ${({ theme }) => theme.colorBackgroundTagActivePrimary};
    color: ${({ theme }) => theme.colorTagActivePrimary};
  }

  &[data-drop-place]::after {
    left: calc(100% + ${TagGap / 2 - 1}px);
    ${insertionMarkCss}
  }
`;

/**
 * The right padding of 12 + 8 = 20px is the room that an input behind the last tag takes back with
 * its negative margin. A single line of 24px tags with 4px above and below fills the minimum
 * height exactly.
 */
export const Field = styled.div`
  position: relative;
  box-sizing: border-box;
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 6px ${TagGap}px;
  min-height: 32px;
  padding: 4px ${EmptyInputWidth + TagGap}px 4px 0;
  color: ${({ theme }) => theme.colorTextPrimary};
  font-size: ${({ theme }) => theme.fontSizeM};
  line-height: 24px;
  cursor: text;
  user-select: none;

  [data-mailbox] {
    ${tagCss}
  }

  [data-mailbox-name] {
    display: block;
    min-width: 0;
    ${textEllipsisCss}
  }

  &[aria-readonly='true'] {
    color: ${({ theme }) => theme.colorTextSecondary};
    cursor: default;
  }
`;

/** Groups the cells for a screen reader; it has no box of its own. */
export const Row = styled.div`
  display: contents;
`;

/** Lets a tag swell into the gap behind it, so that nothing moves and no name gets covered. */
export const EditControl = styled.span`
  position: absolute;
  z-index: 1;
  top: 0;
  left: calc(100% - 6px);
  display: flex;
  align-items: center;
  justify-content: center;
  width: ${6 + TagGap - 1}px;
  height: 100%;
  border-radius: 0 4px 4px 0;
  background: inherit;
  cursor: pointer;
`;

/**
 * Behind a full line, the 8px gap, the 12px input and the margin of -20px add up to 0, so the
 * empty input doesn't wrap. The data-editing rule has the same specificity as :last-child and must
 * stay after it to win. With an inline width, strict containment ignores the size of the content,
 * so the address field needs its fixed height to keep from collapsing.
 */
export const InputCell = styled.div`
  box-sizing: border-box;
  min-width: 0;
  max-width: 100%;
  user-select: text;

  /* An empty input finds room at the end of a full line, in the field's padding. */
  &:last-child {
    margin-right: -${EmptyInputWidth + TagGap}px;
  }

  /* A tag that is being edited keeps its shape. */
  &[data-editing] {
    margin-right: 0;
    padding: 0 8px;
    border-radius: ${({ theme }) => theme.radiusTertiary};
    box-shadow: inset 0 0 0 1px ${({ theme }) => theme.colorLinkPrimary};
  }

  ${AddressField} {
    height: 24px;
    border: 0;
    background: none;
  }

  input {
    box-sizing: border-box;
    min-width: ${EmptyInputWidth}px;
    max-width: 100%;
    padding: 0;
    field-sizing: content;
  }

  /* While the width stays, a key that is typed lays out nothing but this box. */
  &[style*='width'] {
    ${AddressField} {
      contain: strict;
    }

    input {
      field-sizing: fixed;
    }
  }
`;

export const Summary = styled.div`
  display: flex;
  flex-wrap: wrap;
  gap: 0 ${TagGap}px;
  white-space: nowrap;
  color: ${({ theme }) => theme.colorTextSecondary};

  button {
    color: ${({ theme }) => theme.colorTextLink};
  }
`;

/**
 * Shared, so that the strip and the spacer open and close in step.
 */
const quickChange = css`
  transition: width 0.075s ease-out;
`;

/**
 * Closed, it reaches 6px to either side of the left edge that it is positioned against. Open, it
 * runs from -6px to 15px, which is where the opened spacer lets the first tag begin, and its mark
 * stands at -6 + 9 = 3px.
 */
export const InsertionStrip = styled.div`
  position: absolute;
  z-index: 1;
  top: 0;
  left: -6px;
  width: 12px;
  height: 32px;
  ${quickChange}

  &[data-open] {
    width: 21px;
  }

  &[data-open]::after {
    top: 4px;
    left: 9px;
    ${insertionMarkCss}
  }
`;

/**
 * The negative margin cancels the flex gap behind it: the first tag starts at 0 while this is
 * closed and at 15px while it is open.
 */
export const InsertionSpacer = styled.div`
  width: 0;
  margin-right: -${TagGap}px;
  ${quickChange}

  &[data-open] {
    width: 15px;
  }
`;
