import type { ComponentProps, MouseEvent, ReactNode } from 'react';
import { styled } from 'styled-components';
import { useRunningFn } from '../../hooks/useRunningFn.ts';
import { MoreIcon } from '../../icons/index.ts';
import { resetNativeButtonCss } from '../button/resetNativeButtonCss.ts';
import { CorVaneInputDropdown } from '../menu/CorVaneInputDropdown.tsx';
import { CorVaneMenuItem } from '../menu/menuEntries.tsx';
import { focusRingCss } from '../styles/focusRing.ts';
import { CorVaneTooltip } from '../tooltip/CorVaneTooltip.tsx';

export interface AttachmentAction {
  key: string;
  title: string;
  icon: ReactNode;
  /** The button stays busy until a returned promise settles. */
  onClick?: () => unknown;
  /** Present, even if empty, for an action that is not allowed. */
  disabled?: { tooltip?: string };
}

const ActionButton = styled.button<{ $isCompact?: boolean }>`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: flex;
  align-items: center;
  justify-content: center;
  width: ${({ $isCompact }) => ($isCompact ? 28 : 32)}px;
  height: ${({ $isCompact }) => ($isCompact ? 28 : 32)}px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  color: ${({ theme }) => theme.buttonColorDefaultText};
  cursor: pointer;

  &:hover:enabled {
    background: ${({ theme }) => theme.buttonColorDefaultHoverBackground};
  }

  &:disabled,
  &[aria-busy='true'] {
    color: ${({ theme }) => theme.buttonColorDefaultDisabledText};
    cursor: not-allowed;
  }

  &:disabled {
    pointer-events: none;
  }
`;

/** A disabled button lets clicks through; this keeps them from the card. */
const ClickShield = styled.span`
  display: inline-flex;
  cursor: not-allowed;
`;

const stopPropagation = (event: MouseEvent) => event.stopPropagation();

export interface AttachmentActionItemProps extends Omit<ComponentProps<'button'>, 'onClick'> {
  onClick?: (event: MouseEvent<HTMLButtonElement>) => unknown;
  isCompact?: boolean;
}

/** A square button that ignores clicks, but keeps the focus, for as long as its action runs. */
export function AttachmentActionItem({
  onClick,
  disabled,
  isCompact,
  ...others
}: AttachmentActionItemProps) {
  const [isRunning, run] = useRunningFn(async (event: MouseEvent<HTMLButtonElement>) =>
    onClick?.(event),
  );
  return (
    <ActionButton
      {...others}
      type="button"
      $isCompact={isCompact}
      disabled={disabled}
      aria-disabled={isRunning || undefined}
      aria-busy={isRunning}
      onClick={isRunning ? undefined : run}
    />
  );
}

const tooltipOf = ({ disabled, title }: AttachmentAction) => (disabled ? disabled.tooltip : title);

export function AttachmentActionButton({
  action,
  isCompact,
}: {
  action: AttachmentAction;
  isCompact?: boolean;
}) {
  return (
    <CorVaneTooltip title={tooltipOf(action)}>
      <ClickShield onClick={stopPropagation} onDoubleClick={stopPropagation}>
        <AttachmentActionItem
          aria-label={action.title}
          isCompact={isCompact}
          disabled={Boolean(action.disabled)}
          onClick={() => action.onClick?.()}
        >
          {action.icon}
        </AttachmentActionItem>
      </ClickShield>
    </CorVaneTooltip>
  );
}

export function AttachmentMoreMenu({
  actions,
  label,
  isCompact,
  onOpenChange,
}: {
  actions: readonly AttachmentAction[];
  label: string;
  isCompact?: boolean;
  onOpenChange: (isOpen: boolean) => void;
}) {
  const children = actions.map((action) => (
    <CorVaneMenuItem
      key={action.key}
      title={action.title}
      disabled={Boolean(action.disabled)}
      onClick={() => action.onClick?.()}
    >
      <CorVaneTooltip placement="right" title={tooltipOf(action)}>
        <div>{action.title}</div>
      </CorVaneTooltip>
    </CorVaneMenuItem>
  ));
  return (
    <ClickShield onClick={stopPropagation} onDoubleClick={stopPropagation}>
      <CorVaneInputDropdown
        autoFocus
        trigger={['click']}
        placement="bottomRight"
        menu={{ children }}
        onOpenChange={onOpenChange}
      >
        <ActionButton type="button" aria-label={label} aria-haspopup="menu" $isCompact={isCompact}>
          <MoreIcon size={16} />
        </ActionButton>
      </CorVaneInputDropdown>
    </ClickShield>
  );
}
