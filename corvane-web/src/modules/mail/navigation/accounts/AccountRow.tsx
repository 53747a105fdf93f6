/*
 * Draws the heading of an account as two sibling buttons: a wide one that expands or collapses the
 * navigation, and a small one that opens the capacity panel. They are siblings because HTML allows
 * no button inside a button, and so a click on the small one doesn't toggle the section. The
 * expanded state belongs to the parent, the panel's open state to the row. Unread count and
 * new-mail dot come from useAccountRowCount.
 */
import {
  DownArrowOutlinedIcon,
  focusRingCss,
  LazyPopup,
  MoreIcon,
  resetNativeButtonCss,
} from 'corvane-component';
import { type ReactNode, useState } from 'react';
import { styled } from 'styled-components';
import { WithoutArrowPopover } from '#web/components/index.ts';
import { type DesktopAccountInfo, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { AccountInitials } from '#web/modules/accounts/index.ts';
import { getTipsNumString } from '#web/utils/strings.ts';
import { OverflowTooltipText } from '../rows/OverflowTooltipText.tsx';
import { Count, RedDot, RowButton } from '../rows/rowParts.ts';
import { useAccountRowCount } from './useAccountRowCount.ts';

/**
 * Used twice below, for the button's width and for the gap that opens next to the arrow, so that
 * both change together.
 */
const MORE_BUTTON_WIDTH = 24;

const Toggle = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: flex;
  align-items: center;
  width: 100%;
  height: 36px;
  padding-inline: 4px 2px;
  border-radius: inherit;
  outline-offset: -2px;
  color: ${({ theme }) => theme.colorTextPrimary};
  font-weight: 600;
  text-align: start;
`;

/**
 * The dot is placed against this box, which is why the avatar is positioned; the selector needs
 * the dot as a direct child.
 */
const Avatar = styled.span`
  position: relative;
  margin-inline-end: 8px;

  > ${RedDot} {
    position: absolute;
    inset-block-start: 0;
    inset-inline-end: -1px;
  }
`;

/**
 * The arrow turns by the aria-expanded of its parent button, so it must stay a direct child of the
 * toggle.
 */
const ExpandIcon = styled.span`
  display: grid;
  flex: none;
  margin-inline: 4px 6px;
  color: ${({ theme }) => theme.colorTextTertiary};
  transition: rotate 120ms;

  [aria-expanded='false'] > & {
    rotate: -90deg;
  }
`;

/**
 * The more button lies over the toggle, 24px from the row's end: 2px padding, 6px margin, 12px
 * arrow and 4px margin add up to that. On hover the arrow's start margin grows from 4px to 28px,
 * which clears the 24px the button takes, and the count gives way. The button is hidden by
 * opacity, not display, so the keyboard can still reach it, and focus then reveals it.
 */
const Row = styled.div`
  position: relative;
  border-radius: ${({ theme }) => theme.radiusSecondary};

  > ${RowButton} {
    position: absolute;
    top: 6px;
    inset-inline-end: 24px;
    width: ${MORE_BUTTON_WIDTH}px;
    opacity: 0;
  }

  &:is(:hover, :has(:focus-visible), [data-menu-open]) {
    background: ${({ theme }) => theme.colorOverlayHover};

    [data-account-row-unread-count] {
      display: none;
    }

    /* It stays where the user points at it. */
    ${ExpandIcon} {
      margin-inline-start: ${4 + MORE_BUTTON_WIDTH}px;
    }

    > ${RowButton} {
      opacity: 1;
    }
  }
`;

export interface AccountRowProps {
  account: DesktopAccountInfo;
  isExpanded: boolean;
  onToggle: () => void;
  capacityPanel: ReactNode;
}

/** The heading of one account's navigation. */
export function AccountRow({ account, isExpanded, onToggle, capacityPanel }: AccountRowProps) {
  const { t } = useTranslation();
  // Until a first value arrives there is no count, so the row shows neither a number nor a
  // description.
  const { count, hasNewMail } = useAccountRowCount(account.accountId);
  const { disableNewMailNotification } = useFeatureSet();
  // Kept here and not in the popover, because the row must also stay highlighted while the panel
  // is open and the pointer has left the row.
  const [isCapacityOpen, setIsCapacityOpen] = useState(false);
  const countText = getTipsNumString(count);

  // The style matches the mere presence of data-menu-open, and React would write false out as
  // "false"; undefined drops the attribute. The toggle's aria-label replaces its content for
  // screen readers, so the unread count is repeated in aria-description.
  return (
    <Row data-menu-open={isCapacityOpen || undefined}>
      <Toggle
        aria-expanded={isExpanded}
        aria-label={account.email}
        aria-description={count ? t('mail.nav.count.unread', { number: count }) : undefined}
        onClick={onToggle}
      >
        <Avatar>
          <AccountInitials account={account} size={22} />
          {hasNewMail && !disableNewMailNotification && <RedDot data-testid="new-mail-red-dot" />}
        </Avatar>
        <OverflowTooltipText showTooltipWhenOverflow style={{ flex: 1 }}>
          {account.email}
        </OverflowTooltipText>
        {countText && (
          <Count data-account-row-unread-count data-count-type="unread">
            {countText}
          </Count>
        )}
        <ExpandIcon aria-hidden>
          <DownArrowOutlinedIcon size={12} />
        </ExpandIcon>
      </Toggle>
      <LazyPopup
        opensOn="click"
        renderPopup={(anchor) => (
          <WithoutArrowPopover
            trigger="click"
            placement="bottomRight"
            destroyOnHidden
            open={isCapacityOpen}
            onOpenChange={setIsCapacityOpen}
            content={capacityPanel}
          >
            {anchor}
          </WithoutArrowPopover>
        )}
      >
        <RowButton
          aria-label={`${t('mail.nav.account.capacity')}, ${account.email}`}
          aria-expanded={isCapacityOpen}
        >
          <MoreIcon size={16} />
        </RowButton>
      </LazyPopup>
    </Row>
  );
}
