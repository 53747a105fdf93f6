import { htmlToPlain } from 'corvane-core-sdk';
import { htmlParser } from 'corvane-core-sdk/dom';
import type { EitherResult } from 'corvane-err-utils';
import { guessCurrentTimeZone } from 'corvane-utils';
import { type LockedDrafts, useAccountManagement, useShowError } from '#web/hooks/index.ts';
import { useCopyText } from '#web/hooks/interaction/useCopyText.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { AbnormalAccountRow } from '#web/modules/accounts/index.ts';
import { DraftList, DraftRow, Note, summarizeEvent, summarizeMail } from './DraftRow.tsx';

async function readMailText({ mailStorage }: LockedDrafts, id: string) {
  const draft = await mailStorage.get(id);
  return draft.applyOnOk(({ sendMailData: { body } }) =>
    body.contentType === 'html' ? htmlToPlain(body.content, htmlParser) : body.content,
  );
}

async function readEventText({ eventStorage }: LockedDrafts, id: string) {
  const draft = await eventStorage.get(id);
  return draft.applyOnOk(({ event }) => htmlToPlain(event.eventData.body, htmlParser));
}

/**
 * The drafts of accounts that can't be used at the moment, such as after an expired sign-in. Opening
 * one takes its account, but its text can be copied.
 */
export function LockedDraftList({ hasAccountRows = false }: { hasAccountRows?: boolean }) {
  const { t } = useTranslation();
  const { lockedDrafts, reloadLockedDrafts, accountActions } = useAccountManagement();
  const showError = useShowError();
  const copyText = useCopyText();
  if (lockedDrafts.length === 0) return null;
  // The user's settings belong to an account.
  const { timeZone: timeZoneId, utcOffsetMinutes } = guessCurrentTimeZone();
  const zone = { timeZoneId, utcOffsetMinutes };

  async function copy(text: Promise<EitherResult<string>>) {
    const read = await text;
    if (read.isOk()) await copyText(read.value.trim());
    else showError(read.value, 'misctext.operate.fail');
  }

  async function remove(storage: LockedDrafts['mailStorage' | 'eventStorage'], id: string) {
    const removed = await storage.delete(id);
    await reloadLockedDrafts();
    return removed;
  }

  const renderAccount = (drafts: LockedDrafts) => {
    const { accountId, email, status } = drafts.account;
    const isOffline = status === 'offline';
    const account = hasAccountRows ? undefined : email;
    return (
      <section key={accountId} aria-label={email} style={{ marginInline: -8 }}>
        {hasAccountRows && (
          <AbnormalAccountRow
            compact
            accountId={accountId}
            email={email}
            reason={isOffline ? 'offline' : 'reauth_required'}
            onAction={isOffline ? accountActions.onRetryAccount : accountActions.onReverifyAccount}
          />
        )}
        <DraftList>
          {drafts.mails.map((mail) => (
            <DraftRow
              key={mail.id}
              draft={summarizeMail(mail)}
              account={account}
              zone={zone}
              onCopy={() => copy(readMailText(drafts, mail.id))}
              remove={() => remove(drafts.mailStorage, mail.id)}
            />
          ))}
          {drafts.events.map((event) => (
            <DraftRow
              key={event.id}
              draft={summarizeEvent(event)}
              account={account}
              zone={zone}
              onCopy={() => copy(readEventText(drafts, event.id))}
              remove={() => remove(drafts.eventStorage, event.id)}
            />
          ))}
        </DraftList>
      </section>
    );
  };
  return (
    <>
      <Note>{t('compose.local.locked')}</Note>
      {lockedDrafts.map(renderAccount)}
    </>
  );
}
