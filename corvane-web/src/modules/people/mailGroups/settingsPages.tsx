import type { CreationForm, MailGroupSettingsParams } from 'corvane-core-sdk';
import type { EitherResult } from 'corvane-err-utils';
import { participantToPerson, profileToPerson } from 'corvane-spec';
import type { ParseKeys } from 'i18next';
import { SpinLoading } from '#web/components/index.ts';
import { useCoreSDK, useShowError, useUserAgent, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DetailPane, LoadFailure } from '../tab/paneParts.tsx';
import {
  MailGroupBasicSettingsForm,
  type MailGroupFormValues,
  newGroupValues,
} from './MailGroupBasicSettingsForm.tsx';
import {
  useMailGroupAdminsAndApproversInfo,
  useMailGroupInfo,
  useMailGroupWhiteList,
} from './mailGroupHooks.ts';
import { useMailGroupDomain } from './useMailGroupDomain.ts';

function toSettingsParams(values: MailGroupFormValues, domain: string): MailGroupSettingsParams {
  const { localPart, adminList, approverList, mailGroupWhiteList, ...settings } = values;
  const emailsOf = (people: typeof adminList) => people.map(({ email }) => email);
  return {
    ...settings,
    mailGroupEmail: `${localPart.trim()}@${domain}`,
    adminList: emailsOf(adminList),
    approverList: emailsOf(approverList),
    mailGroupWhiteList: emailsOf(mailGroupWhiteList),
  };
}

/** Returns a function that shows how saving went, and returns whether it succeeded. */
function useReportSave() {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  return (saved: EitherResult<unknown>, successKey: ParseKeys) => {
    if (saved.isOk()) void message.success(t(successKey));
    else showError(saved.value, 'misctext.sendRequestFailed');
    return saved.isOk();
  };
}

export function CreateMailGroup({
  onOk,
  onCancel,
}: {
  onOk: (created: { mailGroupEmail: string }) => void;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const report = useReportSave();
  const domain = useMailGroupDomain();
  const creator = useUserSetting('loginEmail');
  if (!domain || !creator) return <SpinLoading />;

  const create = async (values: MailGroupFormValues, creation: CreationForm) => {
    const params = toSettingsParams(values, domain);
    const adminList = [...new Set([...params.adminList, creator])];
    const created = await peopleSDK.createMailGroup({ ...params, adminList }, creation);
    const { mailGroupEmail } = params;
    if (report(created, 'contact.mailgroup.create.success')) onOk({ mailGroupEmail });
  };
  return (
    <DetailPane>
      <h2>{t('contact.mailgroup.create')}</h2>
      <MailGroupBasicSettingsForm domain={domain} onSubmit={create} onCancel={onCancel} />
    </DetailPane>
  );
}

export function EditMailGroupSettings({
  email,
  onOk,
  onCancel,
}: {
  /** Of the group. */
  email: string;
  onOk: () => void;
  onCancel: () => void;
}) {
  const { peopleSDK } = useCoreSDK();
  const report = useReportSave();
  // Saving replaces all settings: a cached copy would undo what has changed since, and a form
  // without one of the lists would empty it.
  const { mailGroupInfo: group, ...info } = useMailGroupInfo(email, { refetch: true });
  const { adminsAndApproversInfo: roles, reload } = useMailGroupAdminsAndApproversInfo(email);
  const { value: whiteList, reload: reloadWhiteList } = useMailGroupWhiteList(email);

  if (info.error && !group) return <LoadFailure error={info.error} reload={info.reload} />;
  if (!group || !roles || !whiteList || roles.isLoading || whiteList.isLoading)
    return <SpinLoading />;
  if (roles.error) return <LoadFailure error={roles.error} reload={reload} />;
  if (whiteList.error) return <LoadFailure error={whiteList.error} reload={reloadWhiteList} />;

  const at = email.lastIndexOf('@');
  const domain = email.slice(at + 1);
  const savedValues: MailGroupFormValues = {
    mailGroupName: group.displayName,
    localPart: email.slice(0, at),
    authority: group.authority ?? newGroupValues.authority,
    needApprove: Boolean(group.needApprove),
    contactShare: Boolean(group.contactShare),
    newMemberNotice: Boolean(group.newMemberNotice),
    memberExitNeedApprove: Boolean(group.memberExitNeedApprove),
    memberOnlyVisibleToAdmin: group.memberOnlyVisibleToAdmin,
    adminList: (roles.admins ?? []).map(participantToPerson),
    approverList: (roles.approvers ?? []).map(participantToPerson),
    mailGroupWhiteList: whiteList.dataList.map(profileToPerson),
  };
  async function save(values: MailGroupFormValues) {
    const saved = await peopleSDK.updateMailGroupSettings(toSettingsParams(values, domain));
    if (report(saved, 'misctext.set.success')) onOk();
  }
  return <MailGroupBasicSettingsForm {...{ domain, savedValues, onCancel }} onSubmit={save} />;
}
