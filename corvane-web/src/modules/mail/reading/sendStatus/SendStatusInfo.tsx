import type { DeliveryAndReadStatus } from 'corvane-request-routes';
import type { ParseKeys } from 'i18next';
import { styled } from 'styled-components';
import { useFeatureSet, useIsMyAddress } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { usePeopleDetail } from '#web/modules/people/index.ts';
import { LinkButton } from '../../shared/LinkButton.ts';

type Status = Partial<DeliveryAndReadStatus>;
type Look = { key: ParseKeys; tone?: 'read' | 'failed' };

const Text = styled.span`
  color: ${({ theme }) => theme.colorTextSecondary};

  &[data-tone='read'] {
    color: ${({ theme }) => theme.colorTextSuccess};
  }

  &[data-tone='failed'] {
    color: ${({ theme }) => theme.colorTextError};
  }
`;

const deliveryLooks = new Map<string | undefined, Look>([
  ['POSTING', { key: 'mail.poststatus.posting' }],
  ['QUARANTINED', { key: 'mail.poststatus.inQuarantine' }],
  ['BOUNCED', { key: 'mail.poststatus.rejected', tone: 'failed' }],
  ['DELIVERIED', { key: 'mail.poststatus.delievered' }],
  ['DELIVERY_UNKNOWN', { key: 'mail.poststatus.unknown' }],
  ['APPROVAL_WAITING', { key: 'mail.poststatus.wait.approval' }],
  ['APPROVAL_REJECTED', { key: 'mail.poststatus.mailgroup.rejected', tone: 'failed' }],
]);

function getLook({ deliveryStatus, readStatus }: Status, isTracking?: boolean): Look | undefined {
  if (readStatus === 'UNREAD')
    return { key: isTracking ? 'misctext.mail.unread' : 'mail.poststatus.unread' };
  if (readStatus === 'READ') {
    return { key: isTracking ? 'misctext.mail.read' : 'mail.poststatus.read', tone: 'read' };
  }
  return deliveryLooks.get(deliveryStatus);
}

export function SendStatusInfo(status: Status) {
  const { t } = useTranslation();
  const look = getLook(status, useFeatureSet().showMailTracking);
  return look && <Text data-tone={look.tone}>{t(look.key)}</Text>;
}

const mailGroupScopes = ['mailGroup'] as const;

export function MailGroupSendStatusContent({
  mailGroupEmail: email,
  onViewDetail,
  ...status
}: Status & { mailGroupEmail: string; onViewDetail: () => void }) {
  const { t } = useTranslation();
  const isMyAddress = useIsMyAddress();
  const result = usePeopleDetail({ email, scopes: mailGroupScopes })?.mailGroupInfoRes;
  const group = result?.isOk() ? result.value : undefined;
  const maySeeMembers =
    group &&
    isMyAddress &&
    (!group.memberOnlyVisibleToAdmin || group.admins?.some((admin) => isMyAddress(admin.email)));
  return (
    <>
      <SendStatusInfo {...status} />
      {maySeeMembers && (
        <LinkButton onClick={onViewDetail}>{t('mailsession.status.show.detail')}</LinkButton>
      )}
    </>
  );
}
