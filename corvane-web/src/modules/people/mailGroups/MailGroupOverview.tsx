import { CorVaneButton, useRunningFn } from 'corvane-component';
import type { MailGroupInfo } from 'corvane-request-routes';
import { useCoreSDK, useIsMyAddress, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { formatCount } from '#web/utils/index.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { emailRow } from '../detail/infoRows.tsx';
import { InfoFields } from '../detail/profileParts.tsx';
import { ButtonRow, Hint } from '../tab/paneParts.tsx';
import { authorityTitles } from './MailGroupBasicSettingsForm.tsx';
import { useMailGroupMemberListModal } from './MailGroupMemberListModal.tsx';
import { useMailGroupAdminsAndApproversInfo } from './mailGroupHooks.ts';

const listNames = (people: readonly { displayName: string }[] = []) =>
  people.map(({ displayName }) => displayName).join(listSeparator());

export function MailGroupOverview({ group }: { group: MailGroupInfo }) {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const { confirm } = useUserAgent();
  const showError = useShowError();
  const isMyAddress = useIsMyAddress();
  const { displayEmail, displayName, isAdmin, isMember, authority } = group;
  const { adminsAndApproversInfo } = useMailGroupAdminsAndApproversInfo(displayEmail);
  const { showModal, mailGroupMemberListModal } = useMailGroupMemberListModal();
  const actionType = isMember ? 'exit' : 'join';
  const isPending = group.applyList?.some(({ email }) => isMyAddress?.(email));

  const [isApplying, apply] = useRunningFn(async () => {
    if (isMember) {
      const { isConfirmed } = await confirm({
        title: t('misctext.prompt'),
        content: t('contact.mailgroup.exit.prompt', { name: displayName }),
        okText: t('group.exit.confirm'),
        isFinal: true,
      });
      if (!isConfirmed) return;
    }
    const applied = await peopleSDK.applyMailGroupMember({ groupEmail: displayEmail, actionType });
    if (applied.isErr()) showError(applied.value, 'misctext.sendRequestFailed');
  });

  const showMembers = () =>
    showModal({ mailGroupDisplayEmail: displayEmail, mailGroupDisplayName: displayName });
  const { admins = group.admins, approvers } = adminsAndApproversInfo ?? {};
  return (
    <>
      <InfoFields
        rows={[
          emailRow(displayEmail),
          ['members', 'people.card.members', group.memberNumber && formatCount(group.memberNumber)],
          ['admins', 'contact.mailgroup.basic.settings.admins', listNames(admins)],
          [
            'authority',
            'contact.mailgroup.basic.settings.authority',
            authority && t(authorityTitles[authority]),
          ],
          [
            'approvers',
            'contact.mailgroup.basic.settings.approvers',
            group.needApprove && listNames(approvers),
          ],
        ]}
      />
      <ButtonRow>
        {(isAdmin || !group.memberOnlyVisibleToAdmin) && (
          <CorVaneButton onClick={showMembers}>{t('contact.mailgroup.showMembers')}</CorVaneButton>
        )}
        {isPending ? (
          <Hint role="status">{t(`contact.mailgroup.${actionType}.pending`)}</Hint>
        ) : (
          <CorVaneButton loading={isApplying} onClick={() => apply()}>
            {t(`contact.mailgroup.${actionType}`)}
          </CorVaneButton>
        )}
      </ButtonRow>
      {mailGroupMemberListModal}
    </>
  );
}
