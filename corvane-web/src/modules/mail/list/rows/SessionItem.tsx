/*
 * Renders the rows of the conversation view: one for a whole conversation, one for a single mail
 * inside an expanded one. SessionItem takes the shared attributes and slots from useRow, adds
 * names, avatar, status icon and expand toggles, and hands the lot to MailListRowLayout.
 * SessionChildItem skips that layout and draws name, summary and time in a small grid of its own,
 * indented by the row geometry. Neither holds the expanded state; SessionItem gets it through its
 * props.
 */
import { textEllipsisCss } from 'corvane-component';
import type { IMailData } from 'corvane-core-sdk';
import { MailItemType, MailReplyForwardStatus } from 'corvane-interface';
import type { TFunction } from 'i18next';
import type { MouseEvent } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getDiscardedTitleKey, isDraft } from '../../commands/actionTarget.ts';
import { getSessionStatusRenderInfo } from '../../shared/status/statusRenderInfo.tsx';
import type { SessionItemData } from '../data/listItems.ts';
import { MailListRowLayout } from './MailListRowLayout.tsx';
import { RowElement } from './RowElement.tsx';
import { RowText } from './RowText.tsx';
import { getSessionDisplayInfoByOriginData, renderTime } from './rowDisplay.tsx';
import { getRowGeometry, nameColumnGrowth } from './rowGeometry.ts';
import { SessionChildrenCountNode, SessionExpandNode } from './sessionExpandControls.tsx';
import { type RowProps, type RowSettings, useRow } from './useRow.tsx';
import { useSyntheticName } from './useSyntheticName.ts';

/**
 * Encryption is checked first, so an encrypted mail shows the fixed notice even if it has a
 * summary. An empty summary gets a placeholder text.
 */
const describeText = (
  { summary, endToEndEncrypted }: Pick<IMailData, 'endToEndEncrypted' | 'summary'>,
  t: TFunction,
) =>
  endToEndEncrypted ? t('mail.e2e.encryption.summary') : summary || t('mail.session.summary.empty');

export interface SessionItemProps extends RowProps {
  session: SessionItemData;
  /** The folder that is listed. */
  folderId?: string;
  isExpand: boolean;
  onToggleExpand: () => void;
}

export function SessionItem(props: SessionItemProps) {
  const { session, folderId, isExpand, onToggleExpand, timeZone } = props;
  const { id, status, calendarMethod } = session;
  const type = MailItemType.session;
  const { t, attributes, layout, avatarSize } = useRow(props, session, {
    id,
    type,
    folderId,
    calendarMethod,
  });
  // Needs the avatar size that useRow worked out, hence the order of the two calls.
  const info = getSessionDisplayInfoByOriginData(session, { avatarSize, timeZone });
  // The hook returns an empty string if no participant has a name or address; the row then shows
  // the no-sender text.
  const names = useSyntheticName({
    displayInfos: info.displayInfos,
    skipRequestServerDisplayName: !props.useServerDisplayName,
  });
  const { icon, isReadMarker } = getSessionStatusRenderInfo({
    sessionId: id,
    folderId,
    isRead: info.isRead,
    isReplied: status === MailReplyForwardStatus.Replied,
    isForwarded: status === MailReplyForwardStatus.Forwarded,
    hideReadIcon: props.editStatus,
  });
  const expand = { isExpand, onToggleExpand };
  // The same limit as in SessionChildrenCountNode, which draws nothing below two mails: a
  // conversation of one has nothing to expand.
  const hasGutterToggle = props.layoutMode !== 'MultiLine' && info.totalCount > 1;
  return (
    <RowElement {...attributes} data-session-id={id}>
      <MailListRowLayout
        {...layout}
        mailStatusIconNode={icon}
        isStatusInName={!isReadMarker}
        mailAvatarNode={!props.hideAvatar && info.avatar}
        mailDisplayNameNode={<RowText text={names || t('mail.list.row.noSender')} />}
        mailSummaryNode={!props.hideSummary && <RowText text={describeText(session, t)} />}
        mailTimeNode={info.displayTime}
        countNode={<SessionChildrenCountNode {...expand} totalCount={info.totalCount} />}
        expandNode={hasGutterToggle && <SessionExpandNode {...expand} />}
      />
    </RowElement>
  );
}

/**
 * The children are styled by position, so they must stay exactly three, in the order name,
 * summary, time. The areas then move the time up beside the name and give the summary the second
 * row. The unread rules match only while the grid is a direct child of the element with
 * data-unread.
 */
const ChildGrid = styled.div`
  display: grid;
  grid-template: 'name time' auto 'summary summary' auto / minmax(0, 1fr) auto;
  align-content: center;
  column-gap: 8px;
  margin-inline-end: 18px;
  padding-inline-start: 12px;
  border-inline-start: 2px solid ${({ theme }) => theme.colorBorderSecondary};
  font-size: 13px;
  line-height: 16px;

  > * {
    ${textEllipsisCss}
  }

  > :first-child {
    grid-area: name;
    color: ${({ theme }) => theme.colorTextPrimary};
  }

  > :nth-child(2) {
    grid-area: summary;
    color: ${({ theme }) => theme.colorTextTertiary};
  }

  > :last-child {
    grid-area: time;
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }

  [data-unread='true'] > & {
    border-color: ${({ theme }) => theme.colorLinkPrimary};
  }

  [data-unread='true'] > & > :first-child {
    font-weight: 600;
  }
`;

/** One mail of an expanded conversation. */
export function SessionChildItem({
  sessionId,
  mail,
  settings,
  selected,
  contextChecked,
  cursorElementId,
  onClick,
  onDoubleClick,
}: {
  sessionId: string;
  mail: IMailData;
  settings: RowSettings;
  selected: boolean;
  contextChecked: boolean;
  cursorElementId?: string;
  onClick: (event: MouseEvent) => void;
  onDoubleClick: () => void;
}) {
  const { t } = useTranslation();
  // Edit mode is passed on so that, in the new layout, the indent makes room for the checkbox even
  // when avatars are hidden.
  const { contentInset, childNameColumnWidth } = getRowGeometry(settings, settings.editStatus);
  const name = useSyntheticName({
    displayInfos: [mail.from],
    skipRequestServerDisplayName: !settings.useServerDisplayName,
  });
  // The draft label wins over the discarded one; with neither, the summary stands alone.
  const markKey = isDraft(mail) ? 'mail.session.draft' : getDiscardedTitleKey(mail);
  const summary = (markKey ? t(markKey) + t('common.colon') : '') + describeText(mail, t);
  // Undefined keeps ChildGrid's two-row template; the inline string overrides it with a single
  // row. With the new layout, standard density and an avatar, contentInset is 76 and
  // childNameColumnWidth 202 - 76 = 126, so the name gets 144px plus the growth: 0 in a window up
  // to 1280px wide, 48px at 1600px, 96px from 1920px.
  const gridTemplate =
    settings.layoutMode === 'MultiLine'
      ? undefined
      : `'name summary time' / calc(${childNameColumnWidth + 18}px + ${nameColumnGrowth}) minmax(0, 1fr) auto`;
  return (
    <RowElement
      role="cell"
      id={cursorElementId}
      aria-current={selected}
      data-session-id={sessionId}
      data-mail-id={mail.mailId}
      data-unread={!mail.read}
      data-context={contextChecked}
      data-cursor={cursorElementId !== undefined}
      draggable={settings.draggable}
      onClick={onClick}
      onDoubleClick={onDoubleClick}
    >
      <ChildGrid style={{ marginInlineStart: contentInset, gridTemplate }}>
        <RowText text={name || t('mail.list.row.noSender')} />
        <RowText text={summary} />
        {renderTime(mail.timestamp, settings.timeZone)}
      </ChildGrid>
    </RowElement>
  );
}
