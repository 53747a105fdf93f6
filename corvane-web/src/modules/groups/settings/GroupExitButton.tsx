import { CorVaneButton, useRunningFn } from 'corvane-component';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { Group } from '../groupHooks.ts';

interface ExitRequest extends Group {
  groupAdministratorsEmails: readonly string[];
  isMyAddress: (address: string) => boolean;
}

function useExitGroupWithConfirm() {
  const { t } = useTranslation();
  const { groupSDK } = useCoreSDK();
  const { confirm, message } = useUserAgent();
  const showError = useShowError();

  /** Resolves to whether the user has left. The last administrator cannot. */
  async function exitGroup({ groupAdministratorsEmails, isMyAddress, ...group }: ExitRequest) {
    const others = groupAdministratorsEmails.filter((email) => !isMyAddress(email));
    const isAdministrator = others.length < groupAdministratorsEmails.length;
    if (isAdministrator && others.length === 0) {
      void message.warning(t('group.exit.group.lastAdministrator'));
      return false;
    }
    const { isConfirmed } = await confirm({
      title: t('group.exit.group'),
      content: t('group.exit.group.prompt', { name: group.groupName }),
      okText: t('group.exit.confirm'),
      isFinal: true,
    });
    if (!isConfirmed) return false;
    const left = await (isAdministrator
      ? groupSDK.exitGroupForAdministrator({ ...group, groupNewAdministratorsEmails: others })
      : groupSDK.exitGroupForMember(group));
    if (left.isErr()) showError(left.value, 'group.exit.group.failed');
    else void message.success(t('group.exit.group.success'));
    return left.isOk();
  }
  return { exitGroup };
}

export function GroupExitButton({ onLeft, ...request }: ExitRequest & { onLeft: () => void }) {
  const { t } = useTranslation();
  const [isLeaving, exitGroup] = useRunningFn(useExitGroupWithConfirm().exitGroup);
  return (
    <CorVaneButton loading={isLeaving} onClick={async () => (await exitGroup(request)) && onLeft()}>
      {t('group.exit.group')}
    </CorVaneButton>
  );
}
