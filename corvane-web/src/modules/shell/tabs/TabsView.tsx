import { textEllipsisCss } from 'corvane-component';
import { type KeyboardEvent, useLayoutEffect, useRef, type WheelEvent } from 'react';
import { css, styled } from 'styled-components';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { TabInfo, TabsState } from '#web/service/tabs/index.ts';
import type { TabDraggable } from './dragOut/DraggableTabItems.tsx';
import { TabItem } from './TabItem.tsx';
import { getTabElementIds } from './tabElementIds.ts';
import { getTabDefinition } from './webmailTabs.ts';

const itemWidth = 184;
const variants = { v1: 'v1', 'v2-pallwick': 'v2', 'v2-vertical-tabs': 'vertical' } as const;

const List = styled.div<{ $isVertical: boolean }>`
  display: flex;
  flex: 1;
  align-self: stretch;
  min-width: 0;
  min-height: 0;
  padding: 0 8px;
  overflow: auto;
  scrollbar-width: none;
  ${({ $isVertical }) =>
    $isVertical &&
    css`
      flex-direction: column;
      gap: 2px;
      border-radius: ${({ theme }) => theme.radiusPrimary};
    `}
`;

const TitleIcon = styled.span`
  display: flex;
  flex: none;

  [aria-selected='true'] > & {
    color: ${({ theme }) => theme.colorLink};
  }
`;

const TitleText = styled.span`
  ${textEllipsisCss}
`;

export type TabsViewProps = TabsState & {
  focus: (key: string) => void;
  remove: (key: string) => void;
  /** Returns how a tab can be dragged out of the bar, if it can. */
  getDraggable?: (tab: TabInfo) => TabDraggable | undefined;
};

/** The list of tabs. They shrink to fit and then scroll. */
export function TabsView({ tabInfos, focusedTabKey, focus, remove, getDraggable }: TabsViewProps) {
  const { t } = useTranslation();
  const variant = variants[useFeatureSet().moduleLayoutMode];
  const isVertical = variant === 'vertical';
  const isKeyboardNavigation = useRef(false);

  useLayoutEffect(() => {
    const tab = document.getElementById(getTabElementIds(focusedTabKey ?? '').tabId);
    if (isKeyboardNavigation.current) tab?.focus({ preventScroll: true });
    isKeyboardNavigation.current = false;
    // In the next frame, because scrolling now would force an extra layout of the new view.
    const frame = requestAnimationFrame(() =>
      tab?.parentElement?.scrollIntoView({ block: 'nearest', inline: 'nearest' }),
    );
    return () => cancelAnimationFrame(frame);
  }, [focusedTabKey]);

  function onKeyDown(event: KeyboardEvent) {
    if (event.altKey || event.ctrlKey || event.metaKey) return;
    const index = tabInfos.findIndex(({ key }) => key === focusedTabKey);
    if (event.key === 'Delete') isKeyboardNavigation.current = tabInfos[index]?.closable === true;
    const targetIndex = {
      [isVertical ? 'ArrowUp' : 'ArrowLeft']: index - 1,
      [isVertical ? 'ArrowDown' : 'ArrowRight']: (index + 1) % tabInfos.length,
      Home: 0,
      End: -1,
    }[event.key];
    const target = targetIndex === undefined ? undefined : tabInfos.at(targetIndex);
    if (!target || target.key === focusedTabKey) return;
    event.preventDefault();
    isKeyboardNavigation.current = true;
    focus(target.key);
  }

  function onWheel(event: WheelEvent) {
    if (!isVertical) event.currentTarget.scrollLeft += event.deltaY;
  }

  return (
    <List
      role="tablist"
      aria-label={t('shell.tabs')}
      aria-orientation={isVertical ? 'vertical' : 'horizontal'}
      $isVertical={isVertical}
      onKeyDown={onKeyDown}
      onWheel={onWheel}
    >
      {tabInfos.map((tab) => (
        <TabItem
          key={tab.key}
          tabKey={tab.key}
          title={<TabTitleContent tab={tab} />}
          variant={variant}
          itemWidth={itemWidth}
          isFocused={tab.key === focusedTabKey}
          onFocus={() => focus(tab.key)}
          onClose={tab.closable ? () => remove(tab.key) : undefined}
          draggable={getDraggable?.(tab)}
        />
      ))}
    </List>
  );
}

function TabTitleContent({ tab: { moduleType, title } }: { tab: TabInfo }) {
  const { t } = useTranslation();
  const { Icon, titleKey } = getTabDefinition(moduleType);
  const text = title?.text || t(titleKey);
  return (
    <>
      <TitleIcon aria-hidden>{title?.icon ?? <Icon size={16} />}</TitleIcon>
      <TitleText title={typeof text === 'string' ? text : undefined}>{text}</TitleText>
    </>
  );
}
