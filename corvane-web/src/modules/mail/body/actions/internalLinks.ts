import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { WebmailHtmlRendererProps } from '../bodyProps.ts';
import { useLinkAllowlist } from '../links/useLinkAllowlist.ts';
import { useBodyLinkHandlerCollection } from './useBodyLinkHandlerCollection.ts';

interface InternalLinkKind {
  member: keyof ReturnType<typeof useBodyLinkHandlerCollection>;
  /** Set for actions that change something: anyone can put such a button into a mail. */
  question?: ParseKeys;
}

/** The buttons of system mails, by element id. */
const kinds = new Map<string, InternalLinkKind>([
  [
    'bodyGoAddCalFolder',
    { member: 'acceptShareCalendarFolderAction', question: 'mail.body.action.calendarShare' },
  ],
  [
    'bodyGoAddContactGroup',
    { member: 'acceptContactFolderShareAction', question: 'mail.body.action.contactShare' },
  ],
  ['bodyMailAuditPass', { member: 'mailAuditPass', question: 'mail.body.action.auditPass' }],
  ['bodyMailAuditReject', { member: 'mailAuditReject', question: 'mail.body.action.auditReject' }],
  [
    'delegateConfirmationAccept',
    { member: 'operateDelegateAction', question: 'mail.body.action.delegation' },
  ],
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
  const { confirm } = useUserAgent();
  const collection = useBodyLinkHandlerCollection({ decodeMailByPassword });
  const isSystemMail = useLinkAllowlist().systemAccount.includes(from?.email.toLowerCase() ?? '@');

  async function isWanted(question: ParseKeys | undefined) {
    if (!question || isSystemMail) return true;
    const sender = from?.email ?? t('mail.body.action.unknownSender');
    const content = t('mail.body.action.notSystemMail', { sender });
    return (await confirm({ title: t(question), content })).isConfirmed;
  }

  return ({ member, question, node }: InternalLink): EitherResult<undefined> => {
    const { action } = collection[member];
    if (!action) {
      const code = GlobalErrCode.MAIL_BODY_INTERNAL_LINK_NOT_AVAILABLE;
      return err({ code, reason: `${member} is not available in this host.` });
    }
    void isWanted(question).then((wanted) => (wanted ? action({ node }) : undefined));
    return ok();
  };
}
