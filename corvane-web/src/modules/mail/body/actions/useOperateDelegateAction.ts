import { GlobalErrCode } from 'corvane-err-utils';
import { parseAddr } from 'corvane-spec';
import { succeeded, useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type BodyLinkAction, useFailAction } from './bodyLinkAction.ts';
import { getDelegationOwner } from './getDelegationOwner.ts';

export function useOperateDelegateAction(): BodyLinkAction {
  const { t } = useTranslation();
  const { globalConfigSDK, settingsSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const fail = useFailAction();
  const refuse = () =>
    fail(GlobalErrCode.MAIL_BODY_INTERNAL_LINK_NOT_AVAILABLE, 'feature.unavailable');

  return {
    async action({ node }) {
      const ownerEmail = getDelegationOwner(node.getAttribute('href'));
      if (!ownerEmail || node.tagName !== 'A' || node.id !== 'delegateConfirmationAccept') {
        return refuse();
      }
      const member = await globalConfigSDK.getLatestUserSetting(['email']);
      if (member.isErr()) return fail(member.value, 'misctext.sendRequestFailed');
      const memberEmail = member.value.email;
      if (!memberEmail || parseAddr(memberEmail).isErr()) return refuse();

      const result = await settingsSDK.acceptDelegation({ ownerEmail, memberEmail });
      if (result.isErr()) return fail(result.value, 'misctext.sendRequestFailed');
      // The owner's address can be chosen as the sender from now on.
      void settingsSDK.getSendersInfoRM().reload();
      message.success(t('common.accept.checked'));
      return succeeded;
    },
  };
}
