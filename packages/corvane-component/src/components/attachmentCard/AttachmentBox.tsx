import {
  type ComponentProps,
  type DragEvent,
  type MouseEvent,
  type ReactNode,
  useState,
} from 'react';
import { styled } from 'styled-components';
import { strictShouldHandleMouseEvent } from '../../utils/strictShouldHandleMouseEvent.ts';
import { resetNativeButtonCss } from '../button/resetNativeButtonCss.ts';
import { focusRingCss } from '../styles/focusRing.ts';
import { textEllipsisCss } from '../styles/textEllipsis.ts';
import { CorVaneOverflowTooltipText } from '../tooltip/CorVaneOverflowTooltipText.tsx';
import {
  type AttachmentAction,
  AttachmentActionButton,
  AttachmentMoreMenu,
} from './attachmentActions.tsx';
import { ThumbnailImage } from './ThumbnailImage.tsx';

/** Two columns that share a narrow width; from 548 px on, as many of 266 px as fit. */
export const AttachmentCardListContainer = styled.div`
  display: grid;
  grid-template-columns: repeat(auto-fill, min(266px, (100% - 16px) / 2));
  gap: 16px;
  padding-bottom: 8px;
`;

/** Holds a card's action buttons over its right end. */
export const OperationContainer = styled.div`
  position: absolute;
  top: 0;
  right: 0;
  display: flex;
  align-items: center;
  justify-content: flex-end;
  height: 100%;
  padding: 0 11px 0 16px;
  border-radius: inherit;
  background: linear-gradient(to right, transparent, var(--card-fill, transparent) 16px);
  opacity: 0;
  pointer-events: none;

  > * {
    pointer-events: auto;
  }

  &:hover,
  &:has(:focus-visible, [aria-busy='true']),
  &[data-menu-open='true'] {
    opacity: 1;
  }
`;

const Card = styled.div<{ $isCompact?: boolean }>`
  --card-fill: ${({ theme }) => theme.colorBackgroundContainerSecondary};
  position: relative;
  box-sizing: border-box;
  min-width: 0;
  height: ${({ $isCompact }) => ($isCompact ? 40 : 56)}px;
  border: 1px solid ${({ theme }) => theme.colorBorderFourth};
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: var(--card-fill);

  &:hover {
    border-color: ${({ theme }) => theme.colorBorderPrimary};
  }

  &:hover ${OperationContainer} {
    opacity: 1;
  }
`;

const Main = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  box-sizing: border-box;
  display: flex;
  align-items: center;
  gap: 8px;
  width: 100%;
  height: 100%;
  padding: 0 12px 0 8px;
  border-radius: inherit;
  color: ${({ theme }) => theme.colorTextPrimary};
  text-align: start;
  user-select: text;
`;

const Texts = styled.span<{ $isCompact?: boolean }>`
  display: grid;
  flex: 1;
  grid-template-columns: minmax(0, 1fr) ${({ $isCompact }) => ($isCompact ? 'auto' : '')};
  align-items: baseline;
  column-gap: 8px;
  min-width: 0;
  line-height: 20px;
`;

const Description = styled.span`
  ${textEllipsisCss}
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
  line-height: 16px;
`;

export interface AttachmentBoxProps extends Omit<ComponentProps<'div'>, 'children' | 'onClick'> {
  name: ReactNode;
  /** The size, and labels such as the expiry. */
  description?: ReactNode;
  thumbnailSrc?: string;
  fallbackIcon: ReactNode;
  isCompact?: boolean;
  /** Shown as buttons. */
  actions?: readonly AttachmentAction[];
  moreMenu?: { label: string; actions: readonly AttachmentAction[] };
  /** The card's main action. A double click runs it once. */
  onClick?: () => unknown;
}

const isRepeated = (event: MouseEvent) => event.detail > 1;

/** An attachment's card. With `onDragStart` it can be dragged. */
export function AttachmentBox({
  name,
  description,
  thumbnailSrc,
  fallbackIcon,
  isCompact,
  actions = [],
  moreMenu,
  onClick,
  onDragStart,
  ...others
}: AttachmentBoxProps) {
  const [isMenuOpen, setIsMenuOpen] = useState(false);

  function startDrag(event: DragEvent<HTMLDivElement>) {
    if (event.currentTarget.ownerDocument.getSelection()?.toString()) {
      event.preventDefault();
      return;
    }
    event.dataTransfer.effectAllowed = 'copy';
    onDragStart?.(event);
  }

  return (
    <Card
      draggable={Boolean(onDragStart)}
      {...others}
      $isCompact={isCompact}
      onDragStart={startDrag}
    >
      <Main
        type="button"
        // A double click would select a word, and the next click would only clear that selection.
        onMouseDown={(event) => isRepeated(event) && event.preventDefault()}
        onClick={(event) =>
          !isRepeated(event) && strictShouldHandleMouseEvent(event) && onClick?.()
        }
      >
        <ThumbnailImage src={thumbnailSrc} fallbackIcon={fallbackIcon} isCompact={isCompact} />
        <Texts $isCompact={isCompact}>
          <CorVaneOverflowTooltipText>{name}</CorVaneOverflowTooltipText>
          {description && <Description>{description}</Description>}
        </Texts>
      </Main>
      <OperationContainer data-menu-open={isMenuOpen}>
        {actions.map((action) => (
          <AttachmentActionButton key={action.key} action={action} isCompact={isCompact} />
        ))}
        {moreMenu && moreMenu.actions.length > 0 && (
          <AttachmentMoreMenu {...moreMenu} isCompact={isCompact} onOpenChange={setIsMenuOpen} />
        )}
      </OperationContainer>
    </Card>
  );
}
