import { CheckOutlinedIcon, CloseIcon, IconButton, useRunningFn } from 'corvane-component';
import type { MailGroupApplyEntry } from 'corvane-request-routes';
import { convertTimeStampToCorvaneDateTime, type SafeTimeZoneInfo } from 'corvane-utils';
import { styled } from 'styled-components';
import { useCoreSDK, useShowError, useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PeopleTable, type TableColumn } from '../tab/PeopleTable.tsx';

const Kind = styled.span<{ $isExit: boolean }>`
  color: ${({ theme, $isExit }) => ($isExit ? theme.colorTextError : theme.colorTextSuccess)};
`;

function formatRequestTime(timeStamp: number, zone: SafeTimeZoneInfo): string {
  const { y, m, d, hr, min } = convertTimeStampToCorvaneDateTime({ ...zone, timeStamp });
  const pad = (part: number) => String(part).padStart(2, '0');
  return `${y}-${pad(m)}-${pad(d)} ${pad(hr)}:${pad(min)}`;
}

function Decision(props: { mailGroupEmail: string; request: MailGroupApplyEntry }) {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const showError = useShowError();
  const { email: targetUserEmail, applyToExit: isExit, displayName } = props.request;
  const [isDeciding, decide] = useRunningFn(async (approve: boolean) => {
    const { mailGroupEmail } = props;
    const decision = { mailGroupEmail, targetUserEmail, isExit, approve };
    const decided = await peopleSDK.auditMailGroupMember(decision);
    if (decided.isErr()) showError(decided.value, 'misctext.sendRequestFailed');
  });
  const shared = { size: 28, disabled: isDeciding, 'aria-description': displayName };
  return (
    <>
      <IconButton
        {...shared}
        title={t('contact.mailgroup.memberAudit.approve')}
        icon={<CheckOutlinedIcon size={16} />}
        onClick={() => decide(true)}
      />
      <IconButton
        {...shared}
        title={t('contact.mailgroup.memberAudit.reject')}
        icon={<CloseIcon size={16} />}
        onClick={() => decide(false)}
      />
    </>
  );
}

export function MailGroupMemberAuditList({
  mailGroupEmail,
  applyList,
}: {
  mailGroupEmail: string;
  applyList: readonly MailGroupApplyEntry[];
}) {
  const { t } = useTranslation();
  const timeZone = useTimeZone();
  const renderKind = ({ applyToExit }: MailGroupApplyEntry) => (
    <Kind $isExit={applyToExit}>
      {t(`contact.mailgroup.memberAudit.${applyToExit ? 'exit' : 'join'}`)}
    </Kind>
  );
  const columns: TableColumn<MailGroupApplyEntry>[] = [
    {
      key: 'name',
      title: t('contact.mailgroup.member.name'),
      render: (request) => (
        <>
          <span title={request.displayEmail}>{request.displayName}</span>
          <div data-narrow-only>{renderKind(request)}</div>
        </>
      ),
    },
    {
      key: 'kind',
      width: 124,
      isWideOnly: true,
      title: t('contact.mailgroup.memberAudit.kind'),
      render: renderKind,
    },
    {
      key: 'time',
      width: 148,
      title: t('contact.mailgroup.memberAudit.time'),
      render: ({ applyTimestamp }) => formatRequestTime(applyTimestamp, timeZone),
    },
    {
      key: 'decision',
      width: 76,
      title: t('contact.mailgroup.memberAudit.decision'),
      render: (request) => (
        <Decision key={request.email} mailGroupEmail={mailGroupEmail} request={request} />
      ),
    },
  ];
  return <PeopleTable rows={applyList} columns={columns} />;
}
