/*
 * Decides which form the mail navigation takes and builds the props for the layout. The stored
 * collapsed flag, overridden by a preview during a drag, selects between the full sidebar and its
 * collapsed form: an icon column in layout mode v1, a hover flyout otherwise. One collapse button
 * element is shared by these forms and handed to whichever place currently shows it. The restore
 * cache is created here and passed to both sidebar and icon column, so it outlives a switch
 * between them.
 */
import { CorVaneTooltip, IconButton, LazyPopup, SidebarIcon } from 'corvane-component';
import { type ComponentRef, memo, type Ref, useMemo, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { useFeatureSet, useLocalState } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  CollapsedNavigationWidth,
  DefaultNavigationWidth,
  MinNavigationWidth,
  type ModuleLayoutProps,
  NavigationCollapseTriggerWidth,
  useLayoutColumnWidthSetting,
} from '#web/layout/index.ts';
import { openStandaloneFileTransferStationTab } from '#web/modules/drive/index.ts';
import { MailSidebar } from '../navigation/MailSidebar.tsx';
import { useMailNavRestoreCache } from '../navigation/tree/restoreCache.ts';
import { type MailNavData, openMailAuditTab } from '../routes/index.ts';
import { CollapsedMailNavigation } from './CollapsedMailNavigation.tsx';
import { useFlyoutOutPanelHelper } from './useFlyoutOutPanelHelper.ts';
import type { RouterInfo } from './useRouterInfo.ts';

const collapsedStateKey = 'mail-navigation-collapsed';

/**
 * memo pays off only while the props keep their identity, which is why the collapse button below
 * is memoised.
 */
const Sidebar = memo(MailSidebar);

const Flyout = styled.div`
  position: absolute;
  z-index: 4;
  inset: 44px auto 8px 8px;
  display: flex;
  flex-direction: column;
  overflow: hidden;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundElevated};
  box-shadow: ${({ theme }) => theme.boxShadowM};
`;

function CollapseButton({
  isCollapsed,
  onClick,
  ...buttonProps
}: {
  ref: Ref<HTMLButtonElement>;
  isCollapsed: boolean;
  onClick: () => void;
  onPointerEnter?: () => void;
  onPointerLeave?: () => void;
}) {
  const { t } = useTranslation();
  // The tooltip's state is held here so that a click can close it while the pointer still rests on
  // the button.
  const [isTooltipOpen, setIsTooltipOpen] = useState(false);
  const title = t(isCollapsed ? 'mail.navigate.expand' : 'mail.navigate.fold');
  return (
    <LazyPopup
      opensOn="hover"
      renderPopup={(anchor) => (
        <CorVaneTooltip
          title={title}
          placement="right"
          open={isTooltipOpen}
          onOpenChange={setIsTooltipOpen}
        >
          {anchor}
        </CorVaneTooltip>
      )}
    >
      <IconButton
        {...buttonProps}
        hasTooltip
        size={24}
        title={title}
        icon={<SidebarIcon size={16} style={isCollapsed ? { scale: '-1 1' } : undefined} />}
        onClick={() => {
          onClick();
          setIsTooltipOpen(false);
        }}
      />
    </LazyPopup>
  );
}

/** The navigation in its current form: the sidebar, a column of icons, or a flyout. */
export function useNavigationColumn(
  { navType, navId, mailboxType, accountId: mailboxId }: RouterInfo,
  routeAccountId: string | undefined,
  handleNavItemClick: (target: MailNavData) => void,
) {
  const hasIconColumn = useFeatureSet().moduleLayoutMode === 'v1';
  const { navigationWidth = DefaultNavigationWidth, updateNavigationWidth } =
    useLayoutColumnWidthSetting();
  const { value: isStoredCollapsed = false, setValue: updateMailNavCollapsedStatus } =
    useLocalState(collapsedStateKey);
  const [isCollapsedInDrag, setIsCollapsedInDrag] = useState<boolean>();
  // An undefined preview means that no drag is under way. With ?? a preview of false still wins:
  // if the stored flag is true and the drag has widened the column, the result is false and the
  // sidebar shows.
  const isCollapsed = (hasIconColumn ? isCollapsedInDrag : undefined) ?? isStoredCollapsed;
  const hasFlyout = isCollapsed && !hasIconColumn;
  const flyout = useFlyoutOutPanelHelper({
    enabled: hasFlyout,
    triggerLeaveDelayCloseTimeoutMs: 300,
  });
  const sidebarRef = useRef<ComponentRef<typeof MailSidebar>>(null);
  const restoreCache = useMailNavRestoreCache();

  // The hook returns a new object on each render, but these two members are stable. Depending on
  // flyout itself would rebuild the button every time.
  const { triggerProps, close: closeFlyout } = flyout;
  // A ref rather than state, because it must survive the swap of one button for another without
  // causing a render.
  const hasToggled = useRef(false);
  const collapseButton = useMemo(() => {
    /** The button that takes the pressed one's place takes its focus, too. */
    function takeFocus(button: HTMLButtonElement | null) {
      // React also calls this with null when a button goes away. The flag keeps a button that
      // merely appears, as on first load, from grabbing the focus.
      if (!button || !hasToggled.current) return;
      hasToggled.current = false;
      // After the commit: taking the focus lays the page out, and later rows would change it again.
      queueMicrotask(() => button.focus());
    }
    function toggle() {
      hasToggled.current = true;
      updateMailNavCollapsedStatus(!isCollapsed);
      // Only collapsing into flyout mode goes on from here. The sidebar is still mounted at this
      // point, so its ref can close the autocomplete, and the flyout starts out closed.
      if (isCollapsed || hasIconColumn) return;
      sidebarRef.current?.closeAutoComplete();
      closeFlyout();
    }
    return (
      <CollapseButton
        {...(hasFlyout && triggerProps)}
        ref={takeFocus}
        isCollapsed={isCollapsed}
        onClick={toggle}
      />
    );
  }, [
    isCollapsed,
    hasIconColumn,
    hasFlyout,
    triggerProps,
    closeFlyout,
    updateMailNavCollapsedStatus,
  ]);

  // Serves as both the column and the flyout's content. In flyout mode it has no collapse button,
  // since that one is handed out as flyoutTrigger. For an imported mailbox the account comes from
  // the decoded path, otherwise from the route's accountId.
  const navigationSidebar = (
    <Sidebar
      ref={sidebarRef}
      restoreCache={restoreCache}
      selectedNavType={navType}
      selectedNavId={navId}
      selectedMailboxType={mailboxType}
      selectedAccountId={mailboxType ? mailboxId : routeAccountId}
      onNavItemClick={handleNavItemClick}
      collapseButton={hasFlyout ? undefined : collapseButton}
    />
  );
  const iconColumn = hasIconColumn && (
    <CollapsedMailNavigation
      selectedNavType={navType}
      selectedNavId={navId}
      selectedAccountId={routeAccountId}
      restoreCache={restoreCache}
      selectedImported={mailboxType && { mailboxId, folderId: navId }}
      onNavItemClick={handleNavItemClick}
      onOpenFileTransferStation={openStandaloneFileTransferStationTab}
      onOpenMailAudit={openMailAuditTab}
      collapseButton={collapseButton}
    />
  );

  // Stores the outcome and clears the preview, so that isCollapsed follows the stored flag again.
  function endDrag(collapsed: boolean) {
    updateMailNavCollapsedStatus(collapsed);
    setIsCollapsedInDrag(undefined);
  }
  // The width depends on the stored flag, not on the preview, so it doesn't switch between the two
  // settings in the middle of a drag. Without an icon column, a collapsed navigation is false and
  // the column is empty.
  const layoutProps: ModuleLayoutProps = {
    navigation: isCollapsed ? iconColumn : navigationSidebar,
    navigationWidth: isStoredCollapsed ? CollapsedNavigationWidth : navigationWidth,
    navigationCollapseDrag: {
      minExpandedWidth: MinNavigationWidth,
      collapseAt: NavigationCollapseTriggerWidth,
      collapsedWidth: CollapsedNavigationWidth,
      exitDragOnCollapse: !hasIconColumn,
    },
    onNavigationCollapsedPreview: setIsCollapsedInDrag,
    onNavigationCollapsedChange: endDrag,
    // A width is reported for an expanded column, so the collapsed flag is cleared along with
    // storing it.
    onNavigationWidthChange(width) {
      endDrag(false);
      void updateNavigationWidth(width);
    },
  };
  return {
    layoutProps,
    /** Belongs in the list's header while there is no navigation column. */
    flyoutTrigger: hasFlyout ? collapseButton : undefined,
    flyoutPanel: flyout.isOpen && (
      <Flyout {...flyout.panelProps} style={{ width: navigationWidth }}>
        {navigationSidebar}
      </Flyout>
    ),
  };
}
