import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { useState } from 'react';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { joinSentences } from '#web/utils/strings.ts';
import type { WebmailHtmlRendererProps } from '../bodyProps.ts';
import type { BodyLinkAction } from './bodyLinkAction.ts';
import { getDelegationOwner } from './getDelegationOwner.ts';
import { useBodyLinkHandlerCollection } from './useBodyLinkHandlerCollection.ts';

type Action = NonNullable<BodyLinkAction['action']>;
type ActionName = 'calendarShare' | 'contactShare' | 'auditPass' | 'auditReject' | 'delegation';

interface InternalLinkKind {
  member: keyof ReturnType<typeof useBodyLinkHandlerCollection>;
  /** Set for actions that change something: anyone can put such a button into a mail. */
  question?: ActionName;
}

/** The buttons of system mails, by element id. */
const kinds = new Map<string, InternalLinkKind>([
  ['bodyGoAddCalFolder', { member: 'acceptShareCalendarFolderAction', question: 'calendarShare' }],
  ['bodyGoAddContactGroup', { member: 'acceptContactFolderShareAction', question: 'contactShare' }],
  ['bodyMailAuditPass', { member: 'mailAuditPass', question: 'auditPass' }],
  ['bodyMailAuditReject', { member: 'mailAuditReject', question: 'auditReject' }],
  ['delegateConfirmationAccept', { member: 'operateDelegateAction', question: 'delegation' }],
  ['bodyLoadConfidentialMail', { member: 'loadConfidentialMailWithPasswordAction' }],
  ['bodyGoMailGroup', { member: 'goMailGroupAction' }],
  ['bodyGoMailAudit', { member: 'goMailAuditListAction' }],
  ['bodyGoAccountSecurity', { member: 'goAccountSecurityAction' }],
]);

const selector = [...kinds.keys()].map((id) => `#${id}`).join();

type InternalLink = InternalLinkKind & { node: Element };

export function findInternalLink(target: Element): InternalLink | undefined {
  const node = target.closest(selector);
  const kind = node && kinds.get(node.id);
  return kind ? { ...kind, node } : undefined;
}

/** Returns a function that starts a button's action, or returns an Err if the host lacks it. */
export function useInternalLinkHandler({ from, decodeMailByPassword }: WebmailHtmlRendererProps) {
  const { t } = useTranslation();
  const { confirm, message } = useUserAgent();
  const [running] = useState(() => new WeakSet<Element>());
  const collection = useBodyLinkHandlerCollection({ decodeMailByPassword });

  /** Also for the service's own mails: a sender's address can be forged. */
  async function isWanted(question: ActionName, node: Element) {
    // The one that the action itself goes by: a mail can name two.
    const owner =
      question === 'delegation'
        ? getDelegationOwner(node.getAttribute('href'))
        : node.getAttribute('_owner');
    const sender = from?.email ?? t('mail.body.action.unknownSender');
    const effect = t(`mail.body.action.${question}.effect`, { owner: owner ?? '' });
    const content = joinSentences(effect, t('mail.body.action.sender', { sender }));
    const title = t(`mail.body.action.${question}`);
    const okText = t('common.continue');
    return (await confirm({ title, content, okText, isFinal: true })).isConfirmed;
  }

  async function change(question: ActionName, node: Element, action: Action) {
    // A link has no disabled state, and the service may be slow.
    if (running.has(node)) return void message.loading(t('drive.working'));
    running.add(node);
    if (await isWanted(question, node)) await action({ node });
    running.delete(node);
  }

  return ({ member, question, node }: InternalLink): EitherResult<undefined> => {
    const { action } = collection[member];
    if (!action) {
      const code = GlobalErrCode.MAIL_BODY_INTERNAL_LINK_NOT_AVAILABLE;
      return err({ code, reason: `${member} is not available in this host.` });
    }
    if (question) void change(question, node, action);
    else void action({ node });
    return ok();
  };
}
