import { AttachmentIcon, useUnescapedTFunction } from 'corvane-component';
import { type BasicError, deserializeResult } from 'corvane-err-utils';
import { convertFileSizeToDisplayString, dayjs } from 'corvane-utils';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { styled } from 'styled-components';
import type { PreviewEmlPageParams } from '#common/pageParams/index.ts';
import { ErrorMessage, Result, SpinLoading } from '#web/components/index.ts';
import { norvo } from '../../norvo.ts';
import { MailBody } from './MailBody.tsx';
import { type PreviewedMail, readMail } from './readMail.ts';

const Frame = styled.main<{ $attachmentsFirst: boolean }>`
  display: flex;
  flex-direction: column;
  height: 100vh;
  background: ${({ theme }) => theme.colorBackgroundDefault};

  footer {
    order: ${({ $attachmentsFirst }) => ($attachmentsFirst ? 0 : 2)};
  }

  iframe {
    order: 1;
  }
`;

const Header = styled.header`
  flex: none;
  /* Many recipients leave the mail its room. */
  max-height: 40vh;
  overflow-y: auto;
  box-sizing: border-box;
  padding: 20px 24px 16px;
  border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};

  h1 {
    margin: 0 0 8px;
    font-size: ${({ theme }) => theme.fontSizeXL};
    font-weight: 600;
    line-height: 26px;
    overflow-wrap: anywhere;
  }

  p {
    margin: 0;
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: 13px;
    overflow-wrap: anywhere;
  }

  span {
    color: ${({ theme }) => theme.colorTextTertiary};
  }
`;

const Attachments = styled.footer`
  flex: none;
  max-height: 30vh;
  overflow-y: auto;
  box-sizing: border-box;
  padding: 12px 24px;
  border: solid ${({ theme }) => theme.colorLineLight};
  border-width: 1px 0;

  ul {
    display: flex;
    flex-wrap: wrap;
    gap: 8px;
    margin: 8px 0 0;
    padding: 0;
    list-style: none;
  }

  li {
    display: flex;
    gap: 6px;
    align-items: center;
    padding: 4px 10px;
    border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
    border-radius: ${({ theme }) => theme.radiusSecondary};
    font-size: 13px;
  }
`;

/** Shows the mail of a file. */
export function PreviewPage({ displayConfig }: Pick<PreviewEmlPageParams, 'displayConfig'>) {
  const t = useUnescapedTFunction(useTranslation().t);
  const [mail, setMail] = useState<PreviewedMail>();
  const [error, setError] = useState<BasicError>();

  useEffect(() => {
    async function open() {
      const content = deserializeResult(await norvo.previewEml.readFile());
      if (content.isErr()) setError(content.value);
      else setMail(await readMail(new Uint8Array(content.value)));
    }
    open().catch((thrown) => setError({ code: 'MAIL_FILE_UNREADABLE', reason: String(thrown) }));
  }, []);

  if (error) {
    const title = <ErrorMessage message={t('previewEml.failed')} code={error.code} t={t} />;
    return <Result type="exception" title={title} />;
  }
  if (!mail) return <SpinLoading />;

  const { subject, date, html, attachments, ...people } = mail;
  return (
    <Frame $attachmentsFirst={displayConfig.attachmentPosition === 'TOP'}>
      <Header>
        <h1>{subject || t('previewEml.subject.none')}</h1>
        {(['from', 'to', 'cc'] as const).map(
          (role) =>
            people[role] && (
              <p key={role}>
                <span>{t(`previewEml.${role}`)}</span> {people[role]}
              </p>
            ),
        )}
        {date !== undefined && (
          <p>{dayjs.safeTz(date, displayConfig.timeZone).format('dddd D MMMM YYYY, HH:mm')}</p>
        )}
      </Header>
      <MailBody html={html} />
      {attachments.length > 0 && (
        <Attachments>
          {t('previewEml.attachments', { count: attachments.length })}
          <ul>
            {attachments.map(({ name, size }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: names can repeat, and the list never changes.
              <li key={index}>
                <AttachmentIcon /> {name} ({convertFileSizeToDisplayString(size)})
              </li>
            ))}
          </ul>
        </Attachments>
      )}
    </Frame>
  );
}
