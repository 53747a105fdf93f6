import { err, GlobalErrCode } from 'corvane-err-utils';
import {
  MailGroupAuthorityToGatewayMailGroupAuthorityMap,
  NumericBoolean,
} from 'corvane-interface';
import type { MailGroupSettings } from '../../contracts/groupRequests.ts';
import type { RouteFamily } from './RouteFamily.ts';

type MailGroupKey = 'MailGroupCreateMailGroup' | 'MailGroupUpdateMailGroup';

/** Creating and changing mail groups, over whichever interface the account has. */
export const createMailGroupRoutes: RouteFamily = ({ call, callNewer, getRoutesConfig }) => {
  async function save(key: MailGroupKey, settings: MailGroupSettings) {
    const isCreate = key === 'MailGroupCreateMailGroup';
    const { enableMailGroupInfoOpenApi } = await getRoutesConfig();
    if (enableMailGroupInfoOpenApi) {
      const { email } = settings;
      const own = isCreate ? { email, type: 'STATIC' } : {};
      return callNewer(key, { ...toGatewayGroup(settings), ...own }, { ids: { email } });
    }
    if (settings.memberOnlyVisibleToAdmin) {
      return err({
        code: GlobalErrCode.CONTACT_MAIL_GROUP_NOT_IN_OPEN_API,
        reason: 'memberOnlyVisibleToAdmin is not supported in webmail server api',
      });
    }
    return call(key, {
      ...toWebmailGroup(settings),
      isCreate: isCreate ? NumericBoolean.True : NumericBoolean.False,
    });
  }

  return {
    MailGroupCreateMailGroup: (settings) => save('MailGroupCreateMailGroup', settings),
    MailGroupUpdateMailGroup: (settings) => save('MailGroupUpdateMailGroup', settings),
  };
};

function toGatewayGroup(settings: MailGroupSettings) {
  return {
    name: settings.name,
    allowedSenders: settings.mailGroupWhiteList,
    allowedSenderPolicy: MailGroupAuthorityToGatewayMailGroupAuthorityMap[settings.authority],
    needMessageDeliveryReview: settings.needApprove,
    sendMessageToNewMember: settings.newMemberNotice,
    isHidden: !settings.contactShare,
    requireApprovalWhenMemberLeaves: settings.memberExitNeedApprove,
    messageDeliveryReviewers: settings.approverList,
    admins: settings.adminList,
    memberOnlyVisibleToAdmin: settings.memberOnlyVisibleToAdmin,
  };
}

function toWebmailGroup(settings: MailGroupSettings) {
  const { name, email, authority, needApprove, newMemberNotice, contactShare } = settings;
  const { memberExitNeedApprove, mailGroupWhiteList, approverList, adminList } = settings;
  return {
    requestJson: JSON.stringify({
      name,
      email,
      authority,
      needApprove,
      newMemberNotice,
      contactShare,
      memberExitNeedApprove,
    }),
    // Lists travel as JSON text.
    mailGroupWhiteList,
    approverList,
    adminList,
  };
}
