import { ErrorFilledIcon, InfoIcon, SuccessIcon, WarningIcon } from 'corvane-component';
import type { ComponentProps, ReactNode } from 'react';
import { styled } from 'styled-components';

const kinds = {
  info: { Icon: InfoIcon, color: 'colorLinkPrimary' },
  success: { Icon: SuccessIcon, color: 'colorSuccess' },
  warning: { Icon: WarningIcon, color: 'colorWarning' },
  error: { Icon: ErrorFilledIcon, color: 'colorError' },
} as const;

type BannerType = keyof typeof kinds;

const Strip = styled.div<{ $type: BannerType }>`
  --accent: ${({ theme, $type }) => theme[kinds[$type].color]};
  display: flex;
  align-items: flex-start;
  gap: 8px;
  padding: 8px 12px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  background: color-mix(in srgb, var(--accent) 12%, transparent);
  color: ${({ theme }) => theme.colorTextPrimary};
  line-height: 24px;
`;

const Side = styled.span`
  display: flex;
  flex: none;
  align-items: center;
  gap: 8px;
  height: 24px;
`;

const Body = styled.div`
  flex: 1;
  min-width: 0;
  overflow-wrap: anywhere;
`;

export interface BannerProps extends ComponentProps<'div'> {
  type?: BannerType;
  /** Replaces the type's icon; `false` shows none. */
  icon?: ReactNode;
  message: ReactNode;
  /** Small buttons at the right end. */
  action?: ReactNode;
}

/** A tinted notice inside a view. */
export function Banner({ type = 'info', icon, message, action, ...others }: BannerProps) {
  const { Icon } = kinds[type];
  return (
    <Strip {...others} $type={type}>
      {icon !== false && (
        <Side style={{ color: 'var(--accent)' }}>{icon ?? <Icon size={16} />}</Side>
      )}
      <Body>{message}</Body>
      {action && <Side>{action}</Side>}
    </Strip>
  );
}
