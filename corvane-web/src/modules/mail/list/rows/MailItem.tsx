/*
 * Renders one mail as a list row. useRow supplies the attributes of the row element and the basic
 * layout props, getMailDisplayInfoByOriginData the name, avatar and time, and
 * getMailStatusRenderInfo the status icon. MailItem combines them in a MailListRowLayout,
 * optionally inside the AI hover card. When there are highlight keywords, the person that matches
 * them can take the place of the usual name and avatar.
 */
import { MailItemNameShowMode, MailItemType } from 'corvane-interface';
import { isSameEmail } from 'corvane-spec';
import type { TFunction } from 'i18next';
import type { ReactNode } from 'react';
import { MailAvatarV2 } from '#web/components/index.ts';
import { useFeatureSet } from '#web/hooks/index.ts';
import { autoLogTarget } from '#web/service/tracking/index.ts';
import { UnreadDot } from '../../shared/status/ReadStatus.tsx';
import { getMailStatusRenderInfo } from '../../shared/status/statusRenderInfo.tsx';
import type { MailRowData } from '../data/listItems.ts';
import { AiHoverCard } from './AiHoverCard.tsx';
import { AvatarWithCard } from './AvatarWithCard.tsx';
import { MailListRowLayout } from './MailListRowLayout.tsx';
import { RowElement } from './RowElement.tsx';
import { MarkedSummary, RowText } from './RowText.tsx';
import {
  getHighlightedName,
  getMailDisplayInfoByOriginData,
  resolveHighlightSyntheticName,
} from './rowDisplay.tsx';
import { type RowProps, useRow } from './useRow.tsx';
import { useSyntheticName } from './useSyntheticName.ts';

export interface MailItemProps extends RowProps {
  data: MailRowData;
  /** For lists that span several folders. */
  renderListItemFolderNode?: (folderId: string) => ReactNode;
}

function renderSummary(mail: MailRowData, t: TFunction) {
  // This check comes first, so an end-to-end encrypted mail shows the fixed text even if it
  // carries a summary.
  if (mail.endToEndEncrypted) return <RowText text={t('mail.e2e.encryption.summary')} />;
  if (mail.encMarkedSummary) return <MarkedSummary html={mail.encMarkedSummary} />;
  return <RowText text={mail.summary || t('mail.session.summary.empty')} />;
}

export function MailItem(props: MailItemProps) {
  const { data: mail, nameShowMode = MailItemNameShowMode.FROM, highlightKeywords = [] } = props;
  const { mailId, folderId, read } = mail;
  const { aiMailItemTooltipEnabled, enableV2MailAvatarComponent } = useFeatureSet();
  const calendarMethod = mail.calendar?.method;
  const { t, attributes, layout, avatarSize } = useRow(props, mail, {
    id: mailId,
    type: MailItemType.mail,
    folderId,
    calendarMethod,
  });

  const { timeZone } = props;
  const info = getMailDisplayInfoByOriginData({ ...mail, nameShowMode, avatarSize, timeZone });
  // The server is asked for a name only if the list wants that and there is an address to look up.
  const finalDisplayName = useSyntheticName({
    displayInfos: [{ displayEmail: info.displayEmail ?? '', displayName: info.syntheticName }],
    skipRequestServerDisplayName: !props.useServerDisplayName || !info.displayEmail,
  });
  const hit =
    enableV2MailAvatarComponent && highlightKeywords.length > 0
      ? resolveHighlightSyntheticName(mail, highlightKeywords)
      : undefined;
  // The field that matched a keyword outranks the list's mode. A mail with no recipients falls
  // back to FROM, so in a list that shows another field it gets its sender's name and no prefix.
  const nameType = hit?.type ?? (mail.to?.length ? nameShowMode : MailItemNameShowMode.FROM);
  const hitName = hit && getHighlightedName(hit, highlightKeywords);
  // With `||`, an empty name falls through to the next choice just as a missing one does.
  const name = hitName || finalDisplayName || t('mail.list.row.noSender');
  // The translation key is built from the type, so each type other than the sender needs a text
  // under mail.list.row.
  const prefix = nameType === 'from' ? '' : `${t(`mail.list.row.${nameType}`)} `;
  // Built from the matching person, so that the picture and the people card agree with the
  // highlighted name.
  const avatar = hit ? (
    <AvatarWithCard address={hit.displayEmail} displayName={hit.displayName}>
      <MailAvatarV2 size={avatarSize} {...hit} />
    </AvatarWithCard>
  ) : (
    info.avatar
  );

  // An invitation's icon is among the marks at the row's end.
  const status = getMailStatusRenderInfo({
    ...mail,
    isRead: read,
    isSystemMail: props.systemAccounts?.some((email) => isSameEmail(email, mail.from?.email)),
    isTimingSend: mail.timingSendTime !== undefined,
    hideReadIcon: props.editStatus,
  });
  const folderNode = props.renderListItemFolderNode?.(folderId);
  // Props after the spread replace what useRow put in the same slots, which is why the tags slot
  // has to pass layout.mailTagsNode on beside the folder. A timestamp of 0 leaves the time empty.
  const content = (
    <MailListRowLayout
      {...layout}
      mailStatusIconNode={props.isReadOnly ? !read && <UnreadDot /> : status.icon}
      isStatusInName={!status.isReadMarker}
      mailAvatarNode={!props.hideAvatar && avatar}
      mailDisplayNameNode={<RowText text={prefix + name} keywords={highlightKeywords} />}
      mailSummaryNode={!props.hideSummary && renderSummary(mail, t)}
      mailTimeNode={mail.timestamp !== 0 && info.displayTime}
      mailTagsNode={
        (folderNode || layout.mailTagsNode) && (
          <>
            {folderNode}
            {layout.mailTagsNode}
          </>
        )
      }
    />
  );
  // Spreading false adds no attributes, so read mails and read-only lists carry no tracking.
  const tracking =
    !read &&
    !props.isReadOnly &&
    autoLogTarget({ itemKey: 'mail-list-mail-item', exp: true, clk: false, c1: mailId });
  return (
    <RowElement {...attributes} {...tracking} data-mail-id={mailId}>
      {aiMailItemTooltipEnabled ? <AiHoverCard mail={mail}>{content}</AiHoverCard> : content}
    </RowElement>
  );
}
