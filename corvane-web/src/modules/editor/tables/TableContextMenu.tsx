/*
 * Shows the table context menu as a popover at the pointer and closes it again on outside input.
 * After each render that changes the position, the session or the clipboard error, a layout effect
 * opens the box, measures it, clamps it to the window and installs the document listeners.
 * Choosing an item goes through dispatchTableMenuKey to the commands in session.tableMenu. A
 * failed clipboard command leaves the menu open with an alert below the entries.
 */
import { Menu, type MenuRef } from 'antd';
import { useLayoutEffect, useRef } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { EditorView } from '../core/editorContext.ts';
import { useEditorUi } from '../core/useEditorUi.ts';
import { floatingPanelCss, keepEditorFocus } from '../popovers/panelStyles.ts';
import { buildTableMenuItems, dispatchTableMenuKey } from './tableMenuItems.tsx';

/** In the top layer: a fixed element would be placed, and cut off, by the tab around the editor. */
const Box = styled.div`
  ${floatingPanelCss}
  position: fixed;
  inset: auto;
  width: 208px;
  margin: 0;
  padding: 0;
  overflow: visible;

  && .ant-menu-root {
    border: 0;
    background: none;
  }

  && .ant-menu-item,
  && .ant-menu-submenu-title {
    height: 28px;
    margin-block: 0;
    padding-inline-start: 12px;
    line-height: 28px;
  }

  && .ant-menu {
    padding-block: 4px;
  }

  && .ant-menu-item-divider {
    margin-block: 4px;
  }

  && .ant-menu-item-group-title {
    padding: 4px 8px;
  }
`;

const Failure = styled.div`
  padding: 4px 16px 8px;
  color: ${({ theme }) => theme.colorTextError};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

export function TableContextMenu({ x, y, clipboardError }: NonNullable<EditorView['tableMenu']>) {
  const { t } = useTranslation();
  const { session, view } = useEditorUi();
  const box = useRef<HTMLDivElement>(null);
  const menu = useRef<MenuRef>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a failure makes the menu taller
  useLayoutEffect(() => {
    const element = box.current;
    if (!element) return;
    element.showPopover();
    // The box has no size until the popover is shown, so measuring must follow showPopover. A box
    // 210 pixels wide opened at x 1300 in a window of 1400 gets left 1190, and the outer maximum
    // keeps a box larger than the window at 0.
    element.style.left = `${Math.max(0, Math.min(x, innerWidth - element.offsetWidth))}px`;
    element.style.top = `${Math.max(0, Math.min(y, innerHeight - element.offsetHeight))}px`;

    const { onClose } = session.tableMenu;
    // Submenus are mounted in the box through getPopupContainer, so clicks and keys in them count
    // as inside.
    const isInside = ({ target }: Event) => target instanceof Node && element.contains(target);
    const closeIfOutside = (event: Event) => {
      if (!isInside(event)) onClose();
    };
    const onKeyDown = (event: KeyboardEvent) => {
      // The editor keeps the focus while the menu opens, so the first vertical arrow moves the
      // focus into the menu. Other keys pressed outside close it and still reach their target.
      const entersMenu = !isInside(event) && (event.key === 'ArrowDown' || event.key === 'ArrowUp');
      if (!entersMenu && event.key !== 'Escape') return closeIfOutside(event);
      event.preventDefault();
      event.stopPropagation();
      // Scrolling on focus would trigger the scroll listener and close the menu.
      if (entersMenu) return menu.current?.focus({ preventScroll: true });
      session.editor.focus();
      onClose();
    };
    const listening = new AbortController();
    // Scroll events of inner elements don't bubble, so they reach the document in the capture
    // phase alone.
    const options = { capture: true, signal: listening.signal };
    document.addEventListener('mousedown', closeIfOutside, options);
    document.addEventListener('scroll', closeIfOutside, options);
    document.addEventListener('keydown', onKeyDown, options);
    return () => listening.abort();
  }, [x, y, clipboardError, session]);

  return (
    <Box
      ref={box}
      popover="manual"
      onMouseDown={keepEditorFocus}
      onContextMenu={(event) => event.preventDefault()}
    >
      <Menu
        ref={menu}
        aria-label={t('editor.rooster.toolbar.tableButton')}
        mode="vertical"
        selectable={false}
        items={buildTableMenuItems(t, session.tableMenu, Boolean(view.format.canMergeTableCell))}
        getPopupContainer={() => box.current ?? document.body}
        onClick={({ key, domEvent }) => {
          // The Enter that chose the item must not reach the body, which gets the focus now.
          domEvent.preventDefault();
          dispatchTableMenuKey(key, session.tableMenu);
        }}
      />
      {clipboardError && (
        <Failure role="alert">{t(`editor.rooster.table.${clipboardError}Failed`)}</Failure>
      )}
    </Box>
  );
}
