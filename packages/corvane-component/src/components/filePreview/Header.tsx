import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { useRunningFn } from '../../hooks/useRunningFn.ts';
import { IconButton } from '../button/IconButton.tsx';
import { textEllipsisCss } from '../styles/textEllipsis.ts';
import { CorVaneTooltip } from '../tooltip/CorVaneTooltip.tsx';

const Bar = styled.div`
  position: relative;
  z-index: 1;
  display: flex;
  flex: none;
  align-items: center;
  gap: 16px;
  width: 100%;
  height: 56px;
  background: ${({ theme }) => theme.previewHeaderColorBackground};
  color: ${({ theme }) => theme.previewHeaderColorText};
  -webkit-app-region: no-drag;
`;

const Title = styled.div`
  ${textEllipsisCss}
  margin-left: 24px;
  font-size: ${({ theme }) => theme.fontSizeXL};
`;

const Actions = styled.div`
  display: flex;
  flex: none;
  align-items: center;
  gap: 4px;
  margin: 0 16px 0 auto;
`;

export function Header({ title, actions }: { title: ReactNode; actions: ReactNode }) {
  return (
    <Bar>
      <Title>{title}</Title>
      <Actions>{actions}</Actions>
    </Bar>
  );
}

const HeaderButton = styled(IconButton)`
  && {
    color: inherit;
    outline-color: currentColor;
  }

  &&:hover:enabled {
    background: color-mix(in srgb, currentColor 16%, transparent);
  }

  &&:disabled,
  &&[aria-busy='true'] {
    opacity: 0.4;
  }
`;

export interface PreviewActionItemProps {
  title: string;
  icon: ReactNode;
  /** Further clicks are ignored until a returned promise settles. */
  onClick?: () => unknown;
  disabled?: boolean;
  disabledTooltip?: string;
}

export function PreviewActionItem({
  title,
  icon,
  onClick,
  disabled,
  disabledTooltip,
}: PreviewActionItemProps) {
  const [isRunning, run] = useRunningFn(async () => onClick?.());
  return (
    <CorVaneTooltip placement="bottom" title={(disabled && disabledTooltip) || title}>
      <HeaderButton
        hasTooltip
        size={36}
        title={title}
        icon={icon}
        disabled={disabled}
        // Disabling it would drop the focus, and with it the dialog's keys.
        aria-busy={isRunning}
        onClick={() => isRunning || run()}
      />
    </CorVaneTooltip>
  );
}
