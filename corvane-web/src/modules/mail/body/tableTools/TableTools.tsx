import {
  CopyLOutlinedIcon,
  CorVaneMenuItem,
  IconButton,
  RightArrowOutlinedIcon,
  SettingIcon,
  SheetLOutlinedIcon,
  TextStyleButton,
  useContextMenu,
} from 'corvane-component';
import { toPagePosition } from 'mail-html-renderer';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { styled } from 'styled-components';
import {
  getMailTableHoverGroup,
  useApp,
  useCoreSDK,
  useLocalState,
  useUserAgent,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { UserTrackingId } from '#web/service/tracking/index.ts';
import { getAssociatedIframe } from '../getAssociatedIframe.ts';
import {
  attachTableSelection,
  type TableSelectionHandle,
  type TableToolState,
} from './attachTableSelection.ts';

const Toolbar = styled.div`
  position: fixed;
  display: flex;
  align-items: center;
  padding: 2px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  background: ${({ theme }) => theme.colorBackgroundElevated};
  box-shadow: ${({ theme }) => theme.boxShadowM};
  visibility: hidden;
`;

const ToolButton = styled(TextStyleButton)`
  display: flex;
  align-items: center;
  gap: 4px;
  height: 28px;
  padding: 0 8px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  color: ${({ theme }) => theme.colorTextPrimary};
  font-size: ${({ theme }) => theme.fontSizeS};
  white-space: nowrap;

  &[aria-pressed='true'] {
    background: ${({ theme }) => theme.colorOverlayPress};
    color: ${({ theme }) => theme.colorLinkPrimary};
  }
`;

/** Attaches the table selection tool to a rendered body and renders its toolbar. */
export function TableTools({ root }: { root: HTMLElement }) {
  const { t } = useTranslation();
  const { logSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const { openSetting } = useApp().settings;
  const { openContextMenu, contextMenuHolder } = useContextMenu();
  const hasHoverDelay = getMailTableHoverGroup(useUserSetting('email')) !== 'immediate';
  const { value: isCollapsed, setValue: setCollapsed } = useLocalState(
    'mail-table-tools-collapsed',
  );
  const [state, setState] = useState<TableToolState>();
  const [isCapturing, setCapturing] = useState(false);
  const toolbarRef = useRef<HTMLDivElement>(null);
  const tool = useRef<TableSelectionHandle>(undefined);

  function record(event: keyof typeof UserTrackingId.MailTableTools, detail?: object) {
    const logKey = UserTrackingId.MailTableTools[event];
    logSDK.record({ logKey, logType: 'CLK', c1: detail && JSON.stringify(detail) });
  }

  function copy(source: string) {
    if (!tool.current?.copy(source)) message.error(t('mail.body.table.copyFailed'));
  }

  const showCopied = useEffectEvent((size: { rows: number; columns: number }) => {
    message.success(t('mail.body.table.copied', { count: size.rows * size.columns }));
  });
  const showMenu = useEffectEvent((event: MouseEvent, frame: Element) =>
    openContextMenu(
      {
        ...toPagePosition(event, frame),
        target: frame,
        preventDefault: () => event.preventDefault(),
      },
      {
        items: (
          <CorVaneMenuItem key="copy" onClick={() => copy('menu')}>
            {t('mail.body.table.copySelection')}
          </CorVaneMenuItem>
        ),
      },
    ),
  );

  useEffect(() => {
    const frame = getAssociatedIframe(root);
    if (!frame || !toolbarRef.current) return;
    tool.current = attachTableSelection({
      frame,
      root,
      toolbar: toolbarRef.current,
      hasHoverDelay,
      onCaptureChange: setCapturing,
      onChange: setState,
      onContextMenu: (event) => showMenu(event, frame),
      onCopied: (size) => showCopied(size),
    });
    return tool.current.dispose;
  }, [root, hasHoverDelay]);

  function toggleCollapsed() {
    setCollapsed(!isCollapsed);
    record(isCollapsed ? 'Expand' : 'Collapse');
  }

  function toggleCapture() {
    tool.current?.toggleCapture();
    record('Capture', { enabled: !isCapturing });
  }

  function openSettings() {
    tool.current?.close();
    openSetting?.({ menuId: 'mail-table-tools' });
    record('Setting');
  }

  const tools = (
    <>
      <ToolButton aria-pressed={isCapturing} onClick={toggleCapture}>
        <SheetLOutlinedIcon size={16} />
        {t('mail.body.table.select')}
      </ToolButton>
      <ToolButton onClick={() => copy('toolbar')}>
        <CopyLOutlinedIcon size={16} />
        {t(state?.hasSelection ? 'mail.body.table.copySelection' : 'mail.body.table.copyTable')}
      </ToolButton>
      {openSetting && (
        <IconButton
          size={28}
          title={t('mail.body.table.settings')}
          icon={<SettingIcon size={16} />}
          onClick={openSettings}
        />
      )}
    </>
  );
  const ToggleIcon = isCollapsed ? SheetLOutlinedIcon : RightArrowOutlinedIcon;
  return createPortal(
    <>
      <Toolbar ref={toolbarRef} role="toolbar" aria-label={t('mail.body.table.tools')}>
        {state && !isCollapsed && tools}
        {state && (
          <IconButton
            size={28}
            title={t(isCollapsed ? 'mail.body.table.expand' : 'mail.body.table.collapse')}
            icon={<ToggleIcon size={16} />}
            aria-expanded={!isCollapsed}
            onClick={toggleCollapsed}
          />
        )}
      </Toolbar>
      {contextMenuHolder}
    </>,
    document.body,
  );
}
