import {
  CorVaneMenuItem,
  DownArrowIcon,
  focusRingCss,
  openContextMenu,
  RightArrowIcon,
  resetNativeButtonCss,
  textEllipsisCss,
} from 'corvane-component';
import type { MouseEvent } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { formatCount } from '#web/utils/index.ts';
import type { ListGroup } from '../data/listItems.ts';

export const GroupHeaderHeight = 32;

const Button = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: flex;
  align-items: center;
  gap: 7px;
  width: calc(100% - 12px);
  height: 28px;
  margin: 4px 6px 0;
  padding: 0 12px 0 7px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  outline-offset: -2px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};

  &:hover {
    background: ${({ theme }) => theme.colorBackgroundHoverPrimary};
  }

  > * {
    flex: none;
  }

  > b {
    ${textEllipsisCss}
    flex: 0 1 auto;
    color: ${({ theme }) => theme.colorTextSecondary};
    font-weight: 600;
  }
`;

export function GroupHeader({
  group: { label, total, collapsed },
  onToggle,
  onToggleAll,
}: {
  group: ListGroup<unknown>;
  onToggle: () => void;
  onToggleAll: () => void;
}) {
  const { t } = useTranslation();
  const Arrow = collapsed ? RightArrowIcon : DownArrowIcon;
  const text = label.slice(0, 400) || t('mail.list.group.unnamed');
  const openMenu = (event: MouseEvent) =>
    openContextMenu(event, {
      items: [
        <CorVaneMenuItem
          key="toggleAll"
          title={t('mail.list.group.toggleAll')}
          onClick={onToggleAll}
        />,
        <CorVaneMenuItem
          key="toggle"
          title={t(collapsed ? 'misctext.expand' : 'misctext.collapse')}
          onClick={onToggle}
        />,
      ],
    });
  return (
    // biome-ignore lint/a11y: the list has the focus, and is virtual.
    <div role="cell">
      <Button type="button" aria-expanded={!collapsed} onClick={onToggle} onContextMenu={openMenu}>
        <Arrow size={12} />
        <b title={text}>{text}</b> {total !== undefined && <span>{formatCount(total)}</span>}
      </Button>
    </div>
  );
}
