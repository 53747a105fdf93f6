import {
  AttachmentIcon,
  CheckCircleFilledIcon,
  EditLOutlinedIcon,
  MarkCheckedIcon,
  textEllipsisCss,
} from 'corvane-component';
import type { SessionMail } from 'corvane-core-sdk';
import { styled, useTheme } from 'styled-components';
import { MailAvatarV2 } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getDiscardedTitleKey, isDraft } from '../../commands/index.ts';
import { MailTime } from '../header/MailTime.tsx';
import { getMailFlagByTagList } from '../menus/flagState.ts';
import { placeholderHeights } from './SessionMailContent.tsx';

const Row = styled.div`
  position: relative;
  display: flex;
  align-items: center;
  gap: 8px;
  height: ${placeholderHeights.collapsed}px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
  white-space: nowrap;

  /* Centres the small avatar in the column of the cards' large ones. */
  > :first-child {
    margin: 0 10px 0 6px;
  }
`;

const Sender = styled.bdi`
  ${textEllipsisCss}
  flex: none;
  max-width: 32%;
  color: ${({ theme }) => theme.colorTextPrimary};
  font-size: ${({ theme }) => theme.fontSizeM};
`;

const Preview = styled.span`
  ${textEllipsisCss}
  flex: 1;
  font-size: 13px;
`;

const UnreadDot = styled.span`
  position: absolute;
  left: -10px;
  width: 6px;
  height: 6px;
  border-radius: 50%;
  background: ${({ theme }) => theme.colorPrimary};
`;

/** A collapsed mail on one line. */
export function SessionMailSummaryItem({ mail }: { mail: SessionMail }) {
  const { t } = useTranslation();
  const theme = useTheme();
  const { displayName, displayEmail } = mail.from;
  const discardedKey = getDiscardedTitleKey(mail);
  const flag = getMailFlagByTagList(mail.tagList);
  return (
    <Row>
      <MailAvatarV2 size={28} displayName={displayName} displayEmail={displayEmail} />
      {!mail.read && <UnreadDot role="img" aria-label={t('misctext.mail.unread')} />}
      <Sender style={mail.read ? undefined : { fontWeight: 600 }}>
        {displayName || displayEmail}
      </Sender>
      {isDraft(mail) && (
        <span style={{ color: theme.colorTextError }}>{t('mail.session.draft')}</span>
      )}
      {discardedKey && <span>{t(discardedKey)}</span>}
      <Preview>{mail.endToEndEncrypted ? t('mail.e2e.encryption.summary') : mail.summary}</Preview>
      {flag === 'follow-up' && <MarkCheckedIcon size={14} style={{ color: theme.colorError }} />}
      {flag === 'complete' && (
        <CheckCircleFilledIcon size={14} style={{ color: theme.colorSuccess }} />
      )}
      {Boolean(mail.attachList.length || mail.bigAttachList?.length) && (
        <AttachmentIcon size={14} />
      )}
      <MailTime timestamp={mail.timestamp} />
      {isDraft(mail) && <EditLOutlinedIcon size={16} role="img" aria-label={t('misctext.edit')} />}
    </Row>
  );
}
