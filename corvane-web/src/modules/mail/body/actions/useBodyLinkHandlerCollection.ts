import { GlobalErrCode } from 'corvane-err-utils';
import { succeeded, useApp } from '#web/hooks/index.ts';
import type { DecodeMailByPassword } from '../bodyProps.ts';
import { type BodyLinkAction, useFailAction } from './bodyLinkAction.ts';
import {
  useAcceptContactFolderShareAction,
  useAcceptShareCalendarFolderAction,
} from './shareActions.ts';
import { useMailAuditBodyAction } from './useMailAuditBodyAction.ts';
import { useOperateDelegateAction } from './useOperateDelegateAction.ts';

function useLoadConfidentialMailWithPasswordAction(decode?: DecodeMailByPassword): BodyLinkAction {
  const fail = useFailAction();
  if (!decode) return {};
  return {
    async action({ node }) {
      const context = node.getAttribute('_confidentialcontext');
      if (!context) {
        return fail(GlobalErrCode.MAIL_GET_CONFIDENTIAL_MAIL_CONTEXT_EMPTY, 'misctext.loadFailed');
      }
      const password = node
        .closest('body')
        ?.querySelector<HTMLInputElement>('input#password')?.value;
      if (!password) {
        const code = GlobalErrCode.MAIL_GET_CONFIDENTIAL_MAIL_PASSWORD_EMPTY;
        return fail(code, 'misctext.input.password');
      }
      const result = await decode({ context, password });
      return result.isOk() ? succeeded : fail(result.value, 'misctext.loadFailed');
    },
  };
}

/** Opens the requests to join or leave the mail group whose address is in `_id`. */
function useGoMailGroupAction(): BodyLinkAction {
  const { showMailGroupRequests } = useApp().people;
  if (!showMailGroupRequests) return {};
  return {
    async action({ node }) {
      showMailGroupRequests({ email: node.getAttribute('_id') ?? '' });
      return succeeded;
    },
  };
}

const opening = (open: () => void): BodyLinkAction => ({
  async action() {
    open();
    return succeeded;
  },
});

/** The actions behind the buttons of the service's system mails. */
export function useBodyLinkHandlerCollection({
  decodeMailByPassword,
}: {
  decodeMailByPassword?: DecodeMailByPassword;
}) {
  const { mail, settings } = useApp();
  const audit = useMailAuditBodyAction();
  return {
    acceptShareCalendarFolderAction: useAcceptShareCalendarFolderAction(),
    acceptContactFolderShareAction: useAcceptContactFolderShareAction(),
    goMailGroupAction: useGoMailGroupAction(),
    mailAuditPass: audit.pass,
    mailAuditReject: audit.reject,
    operateDelegateAction: useOperateDelegateAction(),
    loadConfidentialMailWithPasswordAction:
      useLoadConfidentialMailWithPasswordAction(decodeMailByPassword),
    goMailAuditListAction: mail.showAuditList ? opening(mail.showAuditList) : {},
    goAccountSecurityAction: opening(() => settings.openSetting?.({ menuId: 'account-security' })),
  } satisfies Record<string, BodyLinkAction>;
}
