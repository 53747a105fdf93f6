import type { MailDetail } from 'corvane-core-sdk';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { isSameEmail } from 'corvane-spec';
import { useState } from 'react';
import { Banner } from '#web/components/index.ts';
import { useBlackWhiteListModel } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type FolderCommand, useUnblockSenderAction } from '../../commands/index.ts';
import { LinkButton } from '../../shared/LinkButton.ts';
import { isSpam } from '../mailFacts.ts';

interface NoticeProps {
  mail: MailDetail;
  move: FolderCommand;
}

function SpamToggleLink({ mail, move: { action } }: NoticeProps) {
  const { t } = useTranslation();
  const destFolderId = isSpam(mail) ? SystemFolderIds.inbox : SystemFolderIds.spam;
  return (
    action && (
      <LinkButton onClick={() => action({ destFolderId })}>
        {t(isSpam(mail) ? 'mail.notice.notSpam' : 'mail.notice.isSpam')}
      </LinkButton>
    )
  );
}

function SpamNotice({ mail, move }: NoticeProps) {
  const { t } = useTranslation();
  const blocked = useBlackWhiteListModel('black')?.datalist.find((address) =>
    isSameEmail(address, mail.from.displayEmail),
  );
  const unblock = useUnblockSenderAction({ address: blocked });
  const [latestUnblockedMailId, setLatestUnblockedMailId] = useState<string>();
  const isUnblocked = latestUnblockedMailId === mail.mailId;
  const isBlocked = unblock.action && !isUnblocked;

  async function unblockSender() {
    if ((await unblock.action?.())?.isSuccess) setLatestUnblockedMailId(mail.mailId);
  }

  if (isUnblocked) {
    return (
      <Banner
        type="success"
        message={t('mail.notice.unblocked')}
        action={<MoveToInboxLink move={move} />}
      />
    );
  }
  return (
    <Banner
      type="warning"
      message={t(isBlocked ? 'mail.notice.blocked' : 'mail.notice.spam')}
      action={
        <>
          {isBlocked && <LinkButton onClick={unblockSender}>{unblock.title}</LinkButton>}
          <SpamToggleLink mail={mail} move={move} />
        </>
      }
    />
  );
}

function MoveToInboxLink({ move: { action } }: Pick<NoticeProps, 'move'>) {
  const { t } = useTranslation();
  return (
    action && (
      <LinkButton onClick={() => action({ destFolderId: SystemFolderIds.inbox })}>
        {t('mail.notice.moveToInbox')}
      </LinkButton>
    )
  );
}

/** Explains why the service has filed a mail away, and lets the user overrule it. */
export function FolderNotices({ mail, move }: NoticeProps) {
  const { t } = useTranslation();
  if (isSpam(mail)) return <SpamNotice mail={mail} move={move} />;
  if (mail.folderId !== SystemFolderIds.ad) return null;
  return (
    <Banner
      message={t('mail.notice.ad')}
      action={
        <>
          <MoveToInboxLink move={move} />
          <SpamToggleLink mail={mail} move={move} />
        </>
      }
    />
  );
}
