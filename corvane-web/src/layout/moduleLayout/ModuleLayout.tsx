import { focusContainer, IconButton, LeftArrowLOutlinedIcon } from 'corvane-component';
import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import { css, keyframes, styled } from 'styled-components';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ColumnResizer } from './ColumnResizer.tsx';
import {
  DefaultListWidth,
  DefaultNavigationWidth,
  ListWidthRange,
  MinListWidth,
  NavigationWidthRange,
  SupportCollapsedNavigationWidthRange,
} from './columnWidths.ts';
import {
  NAVIGATION_SNAP_ANIMATE_MS,
  type NavigationDragOptions,
  useNavigationDrag,
} from './useNavigationDrag.ts';
import { useSlidePanelOutsideClick } from './useSlidePanelOutsideClick.ts';

const MinDetailWidth = 320;

const divider = css`
  border-right: 1px solid ${({ theme }) => theme.colorBorderFourth};
`;

const Base = styled.div`
  position: relative;
  isolation: isolate;
  display: flex;
  width: 100%;
  height: 100%;
  overflow: clip;
`;

const Column = styled.div`
  position: relative;
  box-sizing: border-box;
  height: 100%;
`;

/** Containment keeps a change inside one column from laying out the others. */
const Content = styled.div`
  position: relative;
  display: flex;
  flex-direction: column;
  width: 100%;
  height: 100%;
  overflow: clip;
  contain: size;
`;

const Navigation = styled(Column)<{ $isFlat: boolean }>`
  flex: none;

  ${({ $isFlat, theme }) =>
    $isFlat &&
    css`
      ${divider}
      background: color-mix(in srgb, ${theme.colorBackgroundSecondary} 84%, transparent);
    `}
`;

const shrink = keyframes`
  to {
    width: 0;
  }
`;

const CollapseSpacer = styled.div`
  flex: none;
  animation: ${shrink} ${NAVIGATION_SNAP_ANIMATE_MS}ms ease-out forwards;
`;

const Sheet = styled.div<{ $isFlat: boolean }>`
  position: relative;
  display: flex;
  flex: 1;
  min-width: 0;
  overflow: clip;
  border-radius: ${({ $isFlat, theme }) => ($isFlat ? 0 : theme.radiusPrimary)};
  background: ${({ theme }) => theme.colorBackgroundContainer};
`;

const List = styled(Column)<{ $isBesideDetail: boolean }>`
  outline: none;
  flex: ${({ $isBesideDetail }) => ($isBesideDetail ? '0 1 auto' : '1')};
  min-width: ${({ $isBesideDetail }) => ($isBesideDetail ? MinListWidth : 0)}px;
  ${({ $isBesideDetail }) => $isBesideDetail && divider}
`;

const slideIn = keyframes`
  from {
    translate: 24px;
    opacity: 0;
  }
`;

const Detail = styled(Column)<{ $slides: boolean }>`
  flex: 1;
  min-width: ${MinDetailWidth}px;

  ${({ $slides, theme }) =>
    $slides &&
    css`
      position: absolute;
      z-index: 3;
      inset: 0 0 0 auto;
      width: min(100%, max(64%, 560px));
      background: ${theme.colorBackgroundContainer};
      box-shadow: ${theme.boxShadowM};

      @media (prefers-reduced-motion: no-preference) {
        animation: ${slideIn} 120ms ease-out;
      }
    `}
`;

const BackBar = styled.div`
  flex: none;
  padding: 8px 8px 0;
`;

export interface ModuleLayoutProps extends NavigationDragOptions {
  navigation?: ReactNode;
  /** Fills the remaining width unless a detail column stands beside it. */
  list?: ReactNode;
  detail?: ReactNode;
  /** With "slide", `detail` covers part of the list for as long as it is given. */
  detailMode?: 'column' | 'slide';
  navigationWidth?: number;
  listWidth?: number;
  /** Without it, the list cannot be resized. */
  onListWidthChange?: (width: number) => void;
  onSlidePanelHide?: () => void;
  /** Whether `detail` shows an item. Where two columns don't fit, it slides over the list then. */
  hasOpenItem?: boolean;
  /** For a `detail` without a close button: shows a way back where it covers the list. */
  onBack?: () => void;
  isCloseSlidePanelWhenClickList?: boolean;
  className?: string;
}

/** Whether the element has no room for the list and the detail side by side. */
function useIsNarrow(ref: RefObject<HTMLElement | null>): boolean {
  const [isNarrow, setIsNarrow] = useState(false);
  useEffect(() => {
    if (!ref.current) return;
    const observer = new ResizeObserver(([entry]) => {
      const width = entry?.contentRect.width;
      // A hidden tab has no size.
      if (width) setIsNarrow(width < MinListWidth + MinDetailWidth);
    });
    observer.observe(ref.current);
    return () => observer.disconnect();
  }, [ref]);
  return isNarrow;
}

/** A module's navigation, list and detail columns. Dragging re-renders none of their content. */
export function ModuleLayout({
  navigation,
  list,
  detail: givenDetail,
  detailMode = 'column',
  navigationWidth = DefaultNavigationWidth,
  listWidth = DefaultListWidth,
  onListWidthChange,
  onSlidePanelHide,
  hasOpenItem,
  onBack,
  isCloseSlidePanelWhenClickList = false,
  className,
  ...dragOptions
}: ModuleLayoutProps) {
  const { t } = useTranslation();
  const isFlat = useFeatureSet().moduleLayoutMode === 'v1';
  const drag = useNavigationDrag(navigationWidth, dragOptions);
  const collapseDrag = dragOptions.navigationCollapseDrag;
  const [previewListWidth, setPreviewListWidth] = useState<number>();
  const listRef = useRef<HTMLDivElement>(null);
  const panelRef = useRef<HTMLDivElement>(null);

  const sheetRef = useRef<HTMLDivElement>(null);
  const isFolded = useIsNarrow(sheetRef) && hasOpenItem !== undefined;
  const detail = (!isFolded || hasOpenItem) && givenDetail;
  const slides = Boolean(list && detail) && (detailMode === 'slide' || isFolded);
  const isBesideDetail = Boolean(detail) && !slides;
  const shownListWidth = previewListWidth ?? listWidth;
  useSlidePanelOutsideClick({
    // A narrow window only lacks the room for two columns: there, an item stays open as in a column.
    isOpen: slides && detailMode === 'slide',
    panelRef,
    listRef,
    closesOnListClick: isCloseSlidePanelWhenClickList,
    onHide: onSlidePanelHide,
  });

  const transition = drag.isSnapping ? `width ${NAVIGATION_SNAP_ANIMATE_MS}ms ease-out` : undefined;
  return (
    <Base className={className}>
      {navigation && (
        <Navigation $isFlat={isFlat} style={{ width: drag.width, transition }}>
          <Content>{navigation}</Content>
          {dragOptions.onNavigationWidthChange && (
            <ColumnResizer
              label={t('layout.resize.navigation')}
              width={drag.width}
              range={collapseDrag ? SupportCollapsedNavigationWidthRange : NavigationWidthRange}
              minStepWidth={collapseDrag?.minExpandedWidth}
              onDrag={drag.onDrag}
              onDragEnd={drag.onDragEnd}
            />
          )}
        </Navigation>
      )}
      {drag.spacerWidth !== undefined && <CollapseSpacer style={{ width: drag.spacerWidth }} />}
      <Sheet ref={sheetRef} $isFlat={isFlat}>
        {list && (
          <List
            ref={listRef}
            $isBesideDetail={isBesideDetail}
            style={{ width: isBesideDetail ? shownListWidth : undefined }}
          >
            <Content>{list}</Content>
            {isBesideDetail && onListWidthChange && (
              <ColumnResizer
                label={t('layout.resize.list')}
                width={shownListWidth}
                range={ListWidthRange}
                onDrag={(width) => setPreviewListWidth(width)}
                onDragEnd={(width) => {
                  setPreviewListWidth(undefined);
                  onListWidthChange(width);
                }}
              />
            )}
          </List>
        )}
        {detail && (
          <Detail ref={panelRef} $slides={slides}>
            <Content>
              {isFolded && onBack && (
                <BackBar>
                  <IconButton
                    title={t('misctext.back')}
                    icon={<LeftArrowLOutlinedIcon size={16} />}
                    onClick={() => {
                      // The button goes away.
                      focusContainer(listRef.current);
                      onBack();
                    }}
                  />
                </BackBar>
              )}
              {detail}
            </Content>
          </Detail>
        )}
      </Sheet>
    </Base>
  );
}
