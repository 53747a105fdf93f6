import { useComponentToImperativeAPI } from 'corvane-component';
import type { PopAccountInfo, PopAccountInput } from 'corvane-core-sdk';
import { GlobalErrCode } from 'corvane-err-utils';
import { PopAccountTypes } from 'corvane-interface';
import {
  type CommandResult,
  failed,
  succeeded,
  useCoreSDK,
  useShowError,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PopAccountEditorModal } from './PopAccountEditorModal.tsx';

type Opened = { edited?: PopAccountInfo; accountType: PopAccountTypes };

const getCancelled = () => failed;

function SavingEditor({
  edited,
  accountType,
  onFinish,
}: Opened & { onFinish: (result: CommandResult) => void }) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowError();

  async function save(popAccount: PopAccountInput): Promise<boolean> {
    const operation = edited ? 'update' : 'add';
    const result = await settingsSDK.getPopAccountsRM()[operation]({ popAccount });
    if (result.isOk()) {
      void message.success(t(`setting.mailSetting.otherPop.${operation}.success`));
      return true;
    }
    const exists =
      result.value.code === GlobalErrCode.POP_ACCOUNT_ADD_FAILED_POP_ACCOUNT_TO_ADD_ALREADY_EXISTS;
    showError(
      result.value,
      exists
        ? 'setting.mailSetting.otherPop.popAccountAlreadyExists'
        : `setting.mailSetting.otherPop.${operation}.failed`,
    );
    return false;
  }

  const addKey =
    accountType === PopAccountTypes.Pallwick
      ? 'setting.otherPop.addPallwick'
      : 'setting.menu.mailSettings.addMailBox';
  return (
    <PopAccountEditorModal
      modalTitle={t(edited ? 'misctext.edit' : addKey)}
      popAccountToEdit={edited}
      accountType={accountType}
      onSave={save}
      onSaved={() => onFinish(succeeded)}
      onCancel={() => onFinish(failed)}
    />
  );
}

export function usePopAccountEditorModal() {
  const { show, ctxHolder } = useComponentToImperativeAPI(SavingEditor, getCancelled);
  return {
    modalPlaceholder: ctxHolder,
    /** Without an account, adds one. */
    showModal: (edited?: PopAccountInfo) =>
      show({ edited, accountType: edited?.accountType ?? PopAccountTypes.Normal }),
    createPallwickMailPop: () => show({ accountType: PopAccountTypes.Pallwick }),
  };
}
