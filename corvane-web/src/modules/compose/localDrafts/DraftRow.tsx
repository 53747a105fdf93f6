import {
  CopyLOutlinedIcon,
  DeleteLOutlinedIcon,
  focusRingCss,
  IconButton,
  resetNativeButtonCss,
  textEllipsisCss,
} from 'corvane-component';
import { type EventBackup, getBackupTitle, type MailBackup } from 'corvane-core-sdk';
import type { EitherResult } from 'corvane-err-utils';
import { css, styled } from 'styled-components';
import { DateTimeDisplay } from '#web/components/index.ts';
import { useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { getAllRecipients } from '../composer/sendChecks.ts';

export const Note = styled.p`
  margin: 0 0 12px;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

export const DraftList = styled.ul`
  margin: 0;
  padding: 0;
  list-style: none;
`;

const Row = styled.li`
  display: flex;
  align-items: center;
  gap: 8px;
  padding-right: 8px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

const textsCss = css`
  display: block;
  flex: 1;
  min-width: 0;
  padding: 8px;

  > * {
    ${textEllipsisCss}
    display: block;
  }

  strong {
    color: ${({ theme }) => theme.colorTextPrimary};
    font-size: ${({ theme }) => theme.fontSizeM};
  }
`;

const Texts = styled.div`
  ${textsCss}
`;

const OpenButton = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  ${textsCss}
  border-radius: inherit;
  text-align: start;
`;

/** What a list shows of a mail or event that is only on this computer. */
export interface DraftSummary {
  id: string;
  savedTime: number;
  subject: string;
  people: readonly string[];
}

export const summarizeMail = ({ id, savedTime, sendMailData }: MailBackup): DraftSummary => ({
  id,
  savedTime,
  subject: sendMailData.subject,
  people: getAllRecipients(sendMailData).map(({ name, email }) => name || email),
});

export function summarizeEvent(backup: EventBackup): DraftSummary {
  const { id, savedTime, event } = backup;
  const { requiredParticipants, optionalParticipants } = event.eventData;
  const participants = [...requiredParticipants, ...optionalParticipants];
  const people = participants.map(({ displayName, email }) => displayName || email);
  return { id, savedTime, subject: getBackupTitle(backup), people };
}

export function DraftRow({
  draft: { savedTime, subject, people },
  account,
  zone,
  onOpen,
  onCopy,
  remove,
}: {
  draft: DraftSummary;
  /** Whose draft it is, where that isn't clear. */
  account?: string;
  zone: { timeZoneId: string; utcOffsetMinutes: number };
  onOpen?: () => void;
  onCopy?: () => void;
  remove: () => Promise<EitherResult<undefined>>;
}) {
  const { t } = useTranslation();
  const { confirm } = useUserAgent();
  const showError = useShowError();
  const shownSubject = subject || t('misctext.subject.none');

  async function confirmRemoval() {
    const { isConfirmed } = await confirm({
      title: t('compose.local.delete.title', { subject: shownSubject }),
      content: t('compose.local.delete'),
      okText: t('misctext.delete'),
      isDestructive: true,
    });
    if (!isConfirmed) return;
    const removed = await remove();
    if (removed.isErr()) showError(removed.value, 'misctext.operate.fail');
  }

  const texts = (
    <>
      <strong title={subject}>{shownSubject}</strong>
      <span>{people.join(listSeparator())}</span>
      {account && <span>{account}</span>}
    </>
  );
  return (
    <Row>
      {onOpen ? (
        <OpenButton type="button" onClick={onOpen}>
          {texts}
        </OpenButton>
      ) : (
        <Texts>{texts}</Texts>
      )}
      <DateTimeDisplay timestamp={savedTime} {...zone} />
      {onCopy && (
        <IconButton
          title={t('common.copy')}
          aria-description={shownSubject}
          icon={<CopyLOutlinedIcon size={16} />}
          onClick={onCopy}
        />
      )}
      <IconButton
        title={t('misctext.delete')}
        aria-description={shownSubject}
        icon={<DeleteLOutlinedIcon size={16} />}
        onClick={confirmRemoval}
      />
    </Row>
  );
}
