import { useReactiveValue, useRunningFn } from 'corvane-component';
import { SystemTagIds } from 'corvane-core-sdk/constants';
import { GlobalErrCode } from 'corvane-err-utils';
import type { ImportantMailInfo } from 'corvane-request-routes';
import { useMemo } from 'react';
import {
  CorVaneModal,
  DesignSpecButtonTextProvider,
  ErrorResult,
  SpinLoading,
} from '#web/components/index.ts';
import { useFocusReturn } from '#web/components/useFocusReturn.ts';
import { useApp, useFeatureSet, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { EventShield } from '../../shared/EventShield.tsx';
import { CustomRuleList, type CustomRuleResource } from './CustomRuleList.tsx';
import { ImportantMailForm } from './ImportantMailForm.tsx';
import { useImportantMailInfo } from './useImportantMailInfo.ts';

type ModalProps = { onClose: () => void };

export function ImportantMailRuleModal(props: ModalProps) {
  const { enableMailRuleV2 } = useFeatureSet();
  const Modal = enableMailRuleV2 ? ImportantMailRuleModalV2 : ImportantMailRuleModalV1;
  return <Modal {...props} />;
}

function ImportantMailRuleModalV1({ onClose }: ModalProps) {
  const { t } = useTranslation();
  const host = useApp().settings.filterRules;
  const { value } = useReactiveValue(useMemo(() => host?.getListRM(), [host]));
  const { important } = SystemTagIds;
  const customRules: CustomRuleResource | undefined = host && {
    isLoading: value?.isLoading ?? true,
    actionLabel: t('misctext.viewDetail'),
    rules: (value?.rules ?? [])
      .filter(({ actions }) => actions.setTags?.includes(important))
      .map(({ id, name, actions, conditions }) => ({
        id,
        name,
        onEdit: () => host.showDetail({ actions, conditions }),
      })),
    onAdd: () =>
      host.create({ name: '', enabled: true, actions: { setTags: [important], autoForward: [] } }),
  };
  return <ImportantMailRuleModalContent onClose={onClose} customRules={customRules} />;
}

function ImportantMailRuleModalV2({ onClose }: ModalProps) {
  const { t } = useTranslation();
  const host = useApp().settings.userMessageRules;
  const model = useMemo(() => host?.getListRM(), [host]);
  const { value } = useReactiveValue(model);
  const customRules: CustomRuleResource | undefined = host && {
    isLoading: value?.isLoading ?? true,
    error: value?.error,
    reload: model && (() => model.reload()),
    actionLabel: t('misctext.edit'),
    rules: (value?.rules ?? [])
      .filter(({ actions }) => actions.markAsImportance)
      .map(({ id, displayName }) => ({ id, name: displayName, onEdit: () => host.edit(id) })),
    onAdd: () => host.create({ actions: { markAsImportance: true } }),
  };
  return <ImportantMailRuleModalContent onClose={onClose} customRules={customRules} />;
}

/** Without `customRules`, as in a host without rule editors, that section is left out. */
function ImportantMailRuleModalContent({
  onClose,
  customRules,
}: ModalProps & { customRules?: CustomRuleResource }) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  const { data, reload, updateImportantMailInfo } = useImportantMailInfo();
  useFocusReturn();

  const [isSaving, save] = useRunningFn(async (values: ImportantMailInfo) => {
    const result = await updateImportantMailInfo(values);
    if (result.isErr()) {
      const code = GlobalErrCode.MAIL_UPDATE_IMPORTANT_MAIL_INFO_ALL_FAILED;
      showError({ code, reason: result.value.reason }, 'mail.updateImportantMailInfo.failed');
      return;
    }
    void message.success(t('mail.updateImportantMailInfo.success'));
    onClose();
  });

  function renderModalContent() {
    const { error, value } = data;
    const style = { height: 208 };
    if (error) return <ErrorResult noImage errorCode={error.code} reload={reload} style={style} />;
    if (!value) return <SpinLoading style={style} />;
    return (
      <ImportantMailForm info={value} isSaving={isSaving} onSave={save} onCancel={onClose}>
        {customRules && <CustomRuleList {...customRules} />}
      </ImportantMailForm>
    );
  }

  const titleOption = { title: t('mail.importantMailRules'), closable: true };
  return (
    <EventShield>
      <CorVaneModal open hideFooter size="S" titleOption={titleOption} onCancel={onClose}>
        <DesignSpecButtonTextProvider>{renderModalContent()}</DesignSpecButtonTextProvider>
      </CorVaneModal>
    </EventShield>
  );
}
