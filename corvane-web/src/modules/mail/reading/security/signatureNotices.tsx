import {
  AuthenticationLOutlinedIcon,
  CorVaneTooltip,
  focusRingCss,
  WarningIcon,
} from 'corvane-component';
import type { MailPerson } from 'corvane-request-routes';
import type { ParseKeys } from 'i18next';
import type { CSSProperties } from 'react';
import { styled } from 'styled-components';
import { Banner } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Badge = styled.span`
  ${focusRingCss}
  display: inline-flex;
  border-radius: 50%;
  color: ${({ theme }) => theme.colorSuccess};
`;

const Title = styled.div`
  font-weight: 600;
`;

const Divider = styled.hr`
  margin: 6px 0;
  border: 0;
  border-top: 1px solid;
  color: inherit;
  opacity: 0.25;
`;

export function DigitalSignatureVerifiedBadge({ email, name }: MailPerson) {
  const { t } = useTranslation();
  const title = t('mail.digital.signature.valid.title');
  return (
    <CorVaneTooltip
      placement="bottomLeft"
      arrow={false}
      title={
        <>
          <Title>{title}</Title>
          <Divider />
          {t('mail.digital.signature.valid.description', {
            name: name ? `${name}(${email})` : email,
          })}
        </>
      }
    >
      <Badge role="img" tabIndex={0} aria-label={title}>
        <AuthenticationLOutlinedIcon size={16} />
      </Badge>
    </CorVaneTooltip>
  );
}

const untrusted = 'mail.digital.signature.untrusted.title';
const failureTexts = new Map<string | undefined, [title: ParseKeys, description: ParseKeys]>([
  ['cert-untrusted', [untrusted, 'mail.digital.signature.untrusted.description']],
  ['cert-expired', [untrusted, 'mail.digital.signature.expired.description']],
  ['cert-revoked', [untrusted, 'mail.digital.signature.revoked.description']],
  [
    'not-valid',
    ['mail.digital.signature.failed.title', 'mail.digital.signature.failed.description'],
  ],
  [
    'bad-data',
    ['mail.digital.signature.malformed.title', 'mail.digital.signature.malformed.description'],
  ],
]);

export function DigitalSignatureVerifyFailureNotice({
  signStatus,
  style,
}: {
  signStatus?: string;
  style?: CSSProperties;
}) {
  const { t } = useTranslation();
  const texts = failureTexts.get(signStatus);
  if (!texts) return null;
  const [title, description] = texts;
  return (
    <Banner
      type="warning"
      style={style}
      icon={<WarningIcon size={20} />}
      message={
        <>
          <Title>{t(title)}</Title>
          {t(description)}
        </>
      }
    />
  );
}
