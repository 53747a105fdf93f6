/*
 * Draws the two buttons that open and close a conversation: a bare arrow, and a badge with the
 * number of mails plus the arrow. Both get their behaviour from useToggle and keep no state; a
 * click only calls onToggleExpand, and the new isExpand has to come back through the props.
 */
import { DownArrowIcon, RightArrowIcon, resetNativeButtonCss } from 'corvane-component';
import type { MouseEvent } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { autoLogTarget } from '#web/service/tracking/index.ts';

const Toggle = styled.button`
  ${resetNativeButtonCss}
  display: inline-flex;
  flex: none;
  align-items: center;
  height: 18px;
  border-radius: 9px;
  color: ${({ theme }) => theme.colorTextSecondary};

  &:hover {
    background: ${({ theme }) => theme.colorOverlayPress};
  }
`;

const Badge = styled(Toggle)`
  gap: 1px;
  padding: 0 3px 0 7px;
  background: ${({ theme }) => theme.colorOverlayHover};
  font-size: 11px;
  font-weight: 500;
`;

type ExpandProps = { isExpand: boolean; onToggleExpand: () => void };

function useToggle({ isExpand, onToggleExpand }: ExpandProps) {
  const { t } = useTranslation();
  const Arrow = isExpand ? DownArrowIcon : RightArrowIcon;
  const buttonProps = {
    ...autoLogTarget({ itemKey: 'mail-list-session-expand-toggle-button' }),
    type: 'button',
    // The left and right arrow keys do the same for the current row.
    tabIndex: -1,
    'aria-label': t(isExpand ? 'misctext.collapse' : 'misctext.expand'),
    'aria-expanded': isExpand,
    // Stopped here, or the click would bubble to the row and count as a click on the conversation
    // too.
    onClick(event: MouseEvent) {
      event.preventDefault();
      event.stopPropagation();
      onToggleExpand();
    },
  } as const;
  return { buttonProps, arrow: <Arrow size={12} /> };
}

export function SessionExpandNode(props: ExpandProps) {
  const { buttonProps, arrow } = useToggle(props);
  return <Toggle {...buttonProps}>{arrow}</Toggle>;
}

export function SessionChildrenCountNode(props: ExpandProps & { totalCount?: number }) {
  const { buttonProps, arrow } = useToggle(props);
  // Must follow the hook call: React needs the same hooks on each render, even when totalCount
  // grows from 1 to 2.
  if ((props.totalCount ?? 0) < 2) return null;
  // The label after the spread replaces the shared one. Since aria-label overrides the button's
  // text for screen readers, the count has to be in it.
  return (
    <Badge {...buttonProps} aria-label={`${buttonProps['aria-label']}, ${props.totalCount}`}>
      {props.totalCount}
      {arrow}
    </Badge>
  );
}
