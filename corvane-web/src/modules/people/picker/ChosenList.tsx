import {
  AddWithcircleFilledIcon,
  IconButton,
  LazyTooltipText,
  textEllipsisCss,
} from 'corvane-component';
import { type MouseEvent, type ReactNode, useRef } from 'react';
import { Virtuoso } from 'react-virtuoso';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ColumnHint, pickerRowHeight } from './pickerLayout.ts';

const Row = styled.div`
  display: flex;
  align-items: center;
  gap: 8px;
  height: ${pickerRowHeight}px;
  margin: 0 8px;
  padding: 0 4px 0 8px;
  border-radius: ${({ theme }) => theme.radiusSecondary};

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  > span {
    ${textEllipsisCss}
    flex: 1;
  }

  svg {
    flex: none;
    color: ${({ theme }) => theme.colorTextTertiary};
  }
`;

/** One entry of a result box. */
export function ChosenRow({
  name,
  tooltip = name,
  icon,
  removeIcon = <AddWithcircleFilledIcon size={12} style={{ rotate: '45deg' }} />,
  onRemove,
}: {
  name: string;
  tooltip?: string;
  icon?: ReactNode;
  removeIcon?: ReactNode;
  onRemove: () => void;
}) {
  const { t } = useTranslation();
  return (
    <Row>
      {icon}
      <LazyTooltipText renderTitle={() => tooltip}>{name}</LazyTooltipText>
      <IconButton
        size={24}
        title={t('misctext.remove')}
        aria-description={name}
        icon={removeIcon}
        onClick={onRemove}
      />
    </Row>
  );
}

/** The entries of a result box. It scrolls to each new one. */
export function ChosenList<Item>({
  items,
  emptyText,
  getKey,
  renderItem,
}: {
  items: readonly Item[];
  emptyText: string;
  getKey: (item: Item) => string;
  renderItem: (item: Item) => ReactNode;
}) {
  const frame = useRef<HTMLDivElement>(null);

  // A remove button disappears with its row, and would take the focus out of the dialog.
  function passFocusOn({ target }: MouseEvent) {
    const row = target instanceof Element && target.closest('button')?.closest('[data-index]');
    if (!row) return;
    const neighbour = (row.nextElementSibling ?? row.previousElementSibling)?.querySelector(
      'button',
    );
    (neighbour ?? frame.current)?.focus({ preventScroll: true });
  }

  return (
    <div
      ref={frame}
      tabIndex={-1}
      style={{ height: '100%', outline: 'none' }}
      onClickCapture={passFocusOn}
    >
      {items.length === 0 ? (
        <ColumnHint>{emptyText}</ColumnHint>
      ) : (
        <Virtuoso
          data={items}
          tabIndex={-1}
          fixedItemHeight={pickerRowHeight}
          increaseViewportBy={2 * pickerRowHeight}
          followOutput={() => 'auto'}
          computeItemKey={(_, item) => getKey(item)}
          itemContent={(_, item) => renderItem(item)}
        />
      )}
    </div>
  );
}
