/*
 * Holds the styled building blocks that the event views share: the two-column grid, notes,
 * warnings, the subject and text buttons.
 */
import { focusRingCss, resetNativeButtonCss } from 'corvane-component';
import { styled } from 'styled-components';

/** The longest label decides how wide the column of labels is. */
export const Fields = styled.div`
  display: grid;
  grid-template-columns: minmax(60px, auto) 1fr;
  gap: 4px 8px;

  > * {
    grid-column: 1 / -1;
  }
`;

export const Note = styled.span`
  color: ${({ theme }) => theme.colorTextSecondary};
`;

export const Warning = styled.p`
  margin: 0;
  color: ${({ theme }) => theme.colorTextWarn};
`;

/**
 * `min-width: 0` lets a long subject shrink and wrap beside the buttons of a flex header instead
 * of pushing them out.
 */
export const Subject = styled.h2`
  flex: 1;
  min-width: 0;
  margin: 0;
  color: ${({ theme }) => theme.colorTextPrimary};
  font-size: ${({ theme }) => theme.fontSizeL};
  font-weight: 600;
  line-height: 24px;
  overflow-wrap: anywhere;
  user-select: text;
`;

/**
 * Looks like a link but is a button, for actions without an address. The fixed type keeps it from
 * submitting a form around it.
 */
export const TextLink = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  color: ${({ theme }) => theme.colorLinkPrimary};

  &:hover {
    text-decoration: underline;
  }
`;
