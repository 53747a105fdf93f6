import type { IMailData } from 'corvane-request-routes';
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import { styled } from 'styled-components';
import type { PrintedText } from '#common/bridge/printMail.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PlainTextRenderer, useDisplayableBody } from '#web/modules/mail/index.ts';
import { headerItem, rcptItem, renderMeetingRows, renderRecipientRows } from './headerRows.tsx';
import { PrintBody } from './PrintBody.tsx';

const Subject = styled.h1`
  margin: 0 0 12px;
  font-size: 20px;
  font-weight: 600;
  line-height: 28px;
  overflow-wrap: anywhere;
`;

const Rows = styled.dl`
  display: grid;
  grid-template-columns: minmax(88px, max-content) 1fr;
  gap: 4px 16px;
  margin: 0 0 16px;
  padding-bottom: 16px;
  border-bottom: 1px solid ${({ theme }) => theme.colorBorderPrimary};
  font-size: 13px;

  > div {
    display: contents;
  }

  dt {
    color: ${({ theme }) => theme.colorTextSecondary};
  }

  dd {
    margin: 0;
    overflow-wrap: anywhere;
  }

  dd > span:not(:last-child)::after {
    content: '; ';
  }
`;

/** One mail, laid out for paper. */
export function MailPrintContent({
  mail,
  openedText,
  apiHost,
  timeZone,
}: {
  mail: IMailData;
  /** What the user has opened with a password. */
  openedText?: PrintedText;
  apiHost: string;
  timeZone: SafeTimeZoneInfo;
}) {
  const { t } = useTranslation();
  // Nobody can type a password on paper.
  const isLocked = mail.clientExtraInfo?.['x-tervix-action-type'] === 'inputPassword';
  const isUndecrypted = mail.decryptionFailureCode !== undefined;
  const reason = isLocked
    ? t('print.passwordProtected')
    : isUndecrypted && t('print.encryptionFailed');
  const loadedText = reason
    ? { body: reason, isHtml: false }
    : { body: mail.body ?? '', isHtml: mail.html };
  const text = openedText ?? loadedText;
  const { body, isHtml } = useDisplayableBody(text.body, text.isHtml);
  const formatTime = (time: number) =>
    dayjs.safeTz(time, timeZone).format(t('datetime.calendar.full'));
  const meetingRows = renderMeetingRows(mail, { t, formatTime });
  const files = [
    ...(mail.attachList ?? []).filter(({ contentId }) => !contentId),
    ...(mail.bigAttachList ?? []),
  ];

  return (
    <article>
      <Subject>{mail.subject || t('misctext.subject.none')}</Subject>
      <Rows>
        {headerItem(t('print.from'), rcptItem(mail.from.displayName, mail.from.displayEmail, true))}
        {renderRecipientRows(mail, { t, formatTime })}
        {files.length > 0 &&
          headerItem(t('print.attachments'), files.map(({ fileName }) => fileName).join('; '))}
      </Rows>
      {meetingRows && <Rows>{meetingRows}</Rows>}
      {isHtml ? (
        <PrintBody html={body} apiHost={apiHost} />
      ) : (
        <PlainTextRenderer text={body} enableConvertEmailAndUriToLinks />
      )}
    </article>
  );
}
