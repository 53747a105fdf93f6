import { resolveReplyMailToRecipients } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { type Person, personToProfile, toPeople, toPerson } from 'corvane-spec';
import { removeOneExistingPrefixFromSubject } from 'corvane-utils';
import type { TFunction } from 'i18next';
import type { MailActionMessage } from '#common/bridge/app.ts';
import type { CoreSDK } from '#web/hooks/host/index.ts';
import { type ComposeDefaults, toFileAttachments } from '../tabs/composeDefaults.ts';
import { loadQuoteSettings, type QuoteSettings } from './loadQuoteSettings.ts';
import { getForwardLabels, getReplyLabels } from './quoteLabels.ts';

export type MailDataAction = 'reply' | 'replyAll' | 'forward';

/** Replaces at most one known prefix. */
export function getMailSubjectWithPrefix(
  subject: string,
  { prefix, removePrefixList }: { prefix: string; removePrefixList: readonly string[] },
): string {
  return prefix + removeOneExistingPrefixFromSubject(subject, removePrefixList);
}

const toProfiles = (people: MailActionMessage['replyTo']) => toPeople(people).map(personToProfile);

/** A draft in an imported mailbox may have no sender at all. */
const toRepliedMail = ({ from, sender, toRecipients, replyTo }: MailActionMessage) => ({
  from: personToProfile(toPerson(from ?? sender ?? {})),
  to: toProfiles(toRecipients),
  replyto: toProfiles(replyTo),
});

const withoutNobody = (people: Person[]) => people.filter(({ name, email }) => name || email);

function getReplyAllRecipients(mail: MailActionMessage, mode: QuoteSettings['replyAllMode']) {
  const replyTo = withoutNobody(resolveReplyMailToRecipients(toRepliedMail(mail)));
  const to = toPeople(mail.toRecipients);
  const cc = toPeople(mail.ccRecipients);
  return mode === 'TO2TO' ? { to: [...replyTo, ...to], cc } : { to: replyTo, cc: [...to, ...cc] };
}

/** What a reply to, or a forward of, a mail that was passed by value starts with. */
export async function loadComposeDefaultsFromMailData(
  sdk: CoreSDK,
  action: MailDataAction,
  mail: MailActionMessage,
  t: TFunction,
): Promise<EitherResult<ComposeDefaults>> {
  try {
    // Brings code of the editor, which the window's start should not have to load.
    const { createQuotedMailContent } = await import('./createQuotedMailContent.ts');
    const settings = await loadQuoteSettings(sdk, t);
    const labels = action === 'forward' ? getForwardLabels(settings) : getReplyLabels(settings);
    const prefix = 'forwardPrefix' in labels ? labels.forwardPrefix : labels.replyPrefix;
    const content = {
      subject: mail.subject && getMailSubjectWithPrefix(mail.subject, { ...labels, prefix }),
      body: await createQuotedMailContent(sdk, mail, labels),
    };
    if (action === 'forward') {
      return ok({ ...content, attachments: toFileAttachments(mail.attachments) });
    }
    if (action === 'reply') {
      const to = await sdk.mailSDK.loadReplyRecipients(toRepliedMail(mail));
      return ok({ ...content, to: withoutNobody(to) });
    }
    return ok({ ...content, ...getReplyAllRecipients(mail, settings.replyAllMode) });
  } catch (exception) {
    return err({ code: GlobalErrCode.MAIL_GET_MAIL_DETAIL_UNKNOWN_ERROR, reason: `${exception}` });
  }
}
