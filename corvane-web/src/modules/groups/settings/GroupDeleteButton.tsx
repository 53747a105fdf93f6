import { ArrowWarnIcon, CorVaneButton, useComponentToImperativeAPI } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import { styled } from 'styled-components';
import { CorVaneModal } from '#web/components/index.ts';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { Group } from '../groupHooks.ts';

const Warning = styled.div`
  display: grid;
  justify-items: center;
  gap: 12px;
  text-align: center;

  svg {
    color: ${({ theme }) => theme.colorTextWarn};
  }
`;

type DeleteGroupResultType =
  { type: 'Successful' | 'Cancelled' } | { type: 'Failed'; error: BasicError };

function DeleteGroupConfirmModal({
  groupName: name,
  onFinish,
}: {
  groupName: string;
  onFinish: (isConfirmed: boolean) => void;
}) {
  const { t } = useTranslation();
  return (
    <CorVaneModal
      open
      size="S"
      titleOption={{ title: t('group.delete.group'), closable: true }}
      okText={t('group.delete.group')}
      okButtonProps={{ danger: true }}
      onOk={() => onFinish(true)}
      onCancel={() => onFinish(false)}
    >
      <Warning>
        <ArrowWarnIcon size={50} />
        {t('group.delete.group.prompt', { name })}
      </Warning>
    </CorVaneModal>
  );
}

function useDeleteGroupWithConfirm() {
  const { groupSDK } = useCoreSDK();
  const { show, ctxHolder } = useComponentToImperativeAPI(DeleteGroupConfirmModal);

  async function deleteGroup({ groupName, groupEmail }: Group): Promise<DeleteGroupResultType> {
    if (!(await show({ groupName }))) return { type: 'Cancelled' };
    const deleted = await groupSDK.deleteGroup({ groupEmail });
    return deleted.isOk() ? { type: 'Successful' } : { type: 'Failed', error: deleted.value };
  }

  return { deleteGroup, contextHolder: ctxHolder };
}

export function GroupDeleteButton({
  groupName,
  groupEmail,
  onCloseSettingPage,
}: Group & { onCloseSettingPage: () => void }) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  const { deleteGroup, contextHolder } = useDeleteGroupWithConfirm();

  async function handleClick() {
    const result = await deleteGroup({ groupName, groupEmail });
    if (result.type === 'Failed') {
      showError({ ...result.error, traceId: undefined }, 'group.delete.group.failed');
    } else if (result.type === 'Successful') {
      void message.success(t('group.delete.group.success'));
      onCloseSettingPage();
    }
  }

  return (
    <>
      <CorVaneButton danger type="primary" onClick={handleClick}>
        {t('group.delete.group')}
      </CorVaneButton>
      {contextHolder}
    </>
  );
}
