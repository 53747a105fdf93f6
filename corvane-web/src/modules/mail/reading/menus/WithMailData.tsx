import { useContextMenu } from 'corvane-component';
import type { MailDetail } from 'corvane-core-sdk';
import type { MouseEvent, ReactNode } from 'react';
import type { MailMenuActions } from '../../commands/index.ts';
import { EventShield } from '../../shared/EventShield.tsx';
import type { HeaderActionItem } from '../header/HeaderActions.tsx';
import { type FlagState, getMailFlagByTagList } from './flagState.ts';
import { getPrimaryActions } from './useCardCommands.tsx';

function hasTextSelection(target: Element): boolean {
  const frameDocument = target instanceof HTMLIFrameElement ? target.contentDocument : null;
  return [target.ownerDocument, frameDocument].some((page) => page?.getSelection()?.toString());
}

/** Wraps a loaded mail in its context menu, and hosts the dialogs of its commands. */
export function WithMailData({
  mailData,
  commands,
  getMenuItems,
  children,
}: {
  mailData: MailDetail;
  commands: MailMenuActions;
  getMenuItems: () => ReactNode;
  children: (mail: { commandList: HeaderActionItem[]; flag: FlagState }) => ReactNode;
}) {
  const { openContextMenu, contextMenuHolder } = useContextMenu();

  function handleContextMenu(event: MouseEvent) {
    const { target } = event;
    if (event.defaultPrevented || !(target instanceof Element) || hasTextSelection(target)) return;
    const layer = target.closest('[role="dialog"], [role="tooltip"]');
    // A card may itself be shown in a popup window.
    if (layer && !layer.contains(event.currentTarget)) return;
    event.stopPropagation();
    openContextMenu(event, { items: getMenuItems(), withInput: true });
  }

  const flag = getMailFlagByTagList(mailData.tagList);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the more button offers the same menu.
    <div data-flag={flag} onContextMenu={handleContextMenu}>
      {children({ commandList: getPrimaryActions(commands, { quickReply: false }), flag })}
      <EventShield>
        {contextMenuHolder}
        {commands.contextHolder}
      </EventShield>
    </div>
  );
}
