import { CorVaneButton } from 'corvane-component';
import { Fragment } from 'react';
import { useTranslation } from 'react-i18next';
import { styled } from 'styled-components';
import type { ComposeMailParams, MailRecipient } from '#common/bridge/app.ts';

const Card = styled.section`
  margin-bottom: 24px;
  padding: 20px 24px;
  border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
  border-radius: ${({ theme }) => theme.radiusPrimary};

  h2 {
    margin: 0 0 12px;
    font-size: ${({ theme }) => theme.fontSizeL};
    font-weight: 600;
  }

  dl {
    display: grid;
    grid-template-columns: max-content 1fr;
    gap: 4px 16px;
    margin: 0 0 16px;
  }

  dt {
    color: ${({ theme }) => theme.colorTextTertiary};
  }

  dd {
    margin: 0;
    overflow-wrap: anywhere;
  }
`;

const describe = (recipients: readonly MailRecipient[] = []) =>
  recipients.map(({ email }) => email).join(', ');

/** Shows the new mail that a link outside the application requests. */
export function NewMailRequest({ mail, onClose }: { mail: ComposeMailParams; onClose(): void }) {
  const { t } = useTranslation();
  const fields = [
    ['desktop.home.newMail.to', describe(mail.to)],
    ['desktop.home.newMail.cc', describe(mail.cc)],
    ['desktop.home.newMail.subject', mail.subject],
  ] as const;
  return (
    <Card aria-label={t('desktop.home.newMail')}>
      <h2>{t('desktop.home.newMail')}</h2>
      <dl>
        {fields.map(
          ([name, value]) =>
            value && (
              <Fragment key={name}>
                <dt>{t(name)}</dt>
                <dd>{value}</dd>
              </Fragment>
            ),
        )}
      </dl>
      <CorVaneButton onClick={onClose}>{t('misctext.close')}</CorVaneButton>
    </Card>
  );
}
